/*
 * Keeps the text of one open document in step with the backend while its user types. Versions
 * arrive from the subscription and from the answers to saves, and both go through the pure
 * functions of `editing`, which decide whether a version is shown at once or waits. A save names
 * the version it began from, so that the backend can answer with a conflict. Saves without an
 * answer are remembered, so that a version which turns up later can be known as one's own.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useWrite } from '@/components/ui/load/useWrite';
import { showAlert } from '@/lib/feedback/alerts';
import { personName } from '@/lib/user/personName';
import { getUsersByIds } from '@/queries/people/people';
import {
  type DocRevisionRow,
  type DocSave,
  type DocVersion,
  getLiveDoc,
  type LiveDocRow,
  saveLiveDoc,
  subscribeToDoc,
} from '@/queries/workspace/docs';
import { type DocText, hasUnsaved, holds, received, stored, takeOver } from './editing';

const FLASH_MS = 4000;

/** A short message that clears itself. */
function useFlash() {
  // An object and not a bare string: showing the same text again makes a new object, which reruns
  // the effect and starts the time afresh.
  const [flash, setFlash] = useState<{ text: string } | null>(null);
  useEffect(() => {
    const timer = flash && setTimeout(() => setFlash(null), FLASH_MS);
    return () => clearTimeout(timer ?? undefined);
  }, [flash]);
  return [flash?.text, (text: string) => setFlash({ text })] as const;
}

async function askAboutConflict(by: string | null, me: string, onLoad: () => void, onForce: () => void) {
  // The name is looked up only when the editor is somebody else; it can also be me, on another
  // device.
  const name = by === me ? 'You' : personName(by ? (await getUsersByIds([by]))[by] : null);
  showAlert('Someone else saved first', `${name} saved a newer version while you were editing.`, [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Load their version', onPress: onLoad },
    { text: 'Save mine anyway', style: 'destructive', onPress: onForce },
  ]);
}

/** The text of an open document: typed, saved, and saved by others meanwhile. */
export function useDocEditor(doc: LiveDocRow, me: string) {
  // Only the first `doc` is read here. Later versions come in through `onVersion`, so a new render
  // can't wipe the typing.
  const [state, setState] = useState(() => takeOver(doc));
  const [flash, showFlash] = useFlash();
  const { write, busy } = useWrite();
  /** Saves that seemed to fail, each with what the fields held then. Only their answer may have been lost. */
  const unanswered = useRef<{ save: DocSave; before: DocText }[]>([]);

  /** Takes a version as saved here if it is one of those, and says whether it was. */
  function recognise(version: DocVersion) {
    // The text must match in the form the backend gives it, with the title trimmed, or else a
    // different save of mine would pass for this one.
    const own = unanswered.current.find(({ save }) => version.last_edited_by === me && holds(version, save));
    if (own) setState((now) => stored(now, version, own.before));
    return !!own;
  }

  // As an effect event it sees the current `state` and `busy`, without the effect having to
  // subscribe again at each key press.
  const onVersion = useEffectEvent((version: DocVersion) => {
    const isMine = version.last_edited_by === me;
    // The echo of my own save, whose answer is about to come.
    if (busy && isMine) return;
    if (recognise(version)) return;
    // `received` puts the version into `saved` only if nothing unsaved was typed. So the message
    // shows when the text is really replaced, not when the version waits.
    if (!isMine && received(state, version).saved === version) showFlash('Updated just now');
    setState((now) => received(now, version));
  });
  useEffect(() => {
    const catchUp = () =>
      getLiveDoc(doc.id, me).then(
        (newest) => newest && onVersion(newest),
        // What was missed shows as a conflict at the next save.
        () => {},
      );
    return subscribeToDoc(doc.id, (version) => onVersion(version), catchUp);
  }, [doc.id, me]);

  // `before` is passed on when a save is sent again, so that typing done since the first attempt
  // still counts as newer.
  async function send(save: DocSave, before = state.typed): Promise<void> {
    const answer = await write('Could not save', () => saveLiveDoc(doc.id, save));
    if (!answer) return void unanswered.current.push({ save, before });
    const { status, stored: version } = answer.value;
    // A conflict with my own unanswered save means that it was stored after all. This has to run
    // before the list is emptied.
    const wasOwn = status === 'conflict' && recognise(version);
    unanswered.current = [];
    // The text has changed since that earlier save, so it goes out again on top of it. With the
    // list now empty, another conflict leads to the question below.
    if (wasOwn && !holds(version, save)) return send({ ...save, base: version.updated_at }, before);
    if (status === 'conflict' && !wasOwn) {
      setState((now) => received(now, version));
      // Shows their version unless a still later one has come meanwhile: with theirs from second 2
      // and one from second 4 waiting, the latter is shown.
      const load = () => setState((now) => received(takeOver(version), now.newer ?? now.saved));
      return askAboutConflict(version.last_edited_by, me, load, () => send({ ...save, force: true }));
    }
    setState((now) => stored(now, version, before));
    showFlash(save.restoredFrom ? 'Version restored' : 'Saved');
  }

  // Stays at the older version while a newer one waits, so saving then can't pass as an edit of
  // the newer one.
  const base = state.saved.updated_at;
  return {
    ...state,
    isUnsaved: hasUnsaved(state),
    flash,
    busy,
    type: (text: Partial<DocText>) => setState((now) => ({ ...now, typed: { ...now.typed, ...text } })),
    // With nothing waiting, this goes back to the saved text and drops what was typed.
    loadNewer: () => setState((now) => takeOver(now.newer ?? now.saved)),
    save: () => send({ ...state.typed, base }),
    // The fields as they are now serve as `before`, so the restored text replaces them, unsaved
    // typing included, except where they change during the save.
    restore: ({ id, patch: { title, body } }: DocRevisionRow) =>
      send({ title, body, base, restoredFrom: id }),
  };
}

export type DocEditor = ReturnType<typeof useDocEditor>;
