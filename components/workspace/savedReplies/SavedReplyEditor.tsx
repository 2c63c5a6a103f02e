/*
 * Edits one saved reply in a sheet, an existing one or, when `reply` is null, a new one. Both
 * fields are copied into local state at mount, so typing changes nothing outside until Save.
 * Saving cleans the shortcut, checks both fields and then writes; the sheet closes only when the
 * write reports success, so a failure leaves the typed text in place. Deletion is left to the
 * parent through `onDelete`.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { FieldLabel, TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { useMyUserId } from '@/lib/user/session';
import { createSavedReply, type SavedReply, updateSavedReply } from '@/queries/chat/savedReplies';

/**
 * Anchored at both ends, so a single space or accented letter anywhere rejects the whole name.
 */
const VALID = /^[A-Za-z0-9_-]{1,30}$/;

interface SavedReplyEditorProps {
  /** None for a new one. */
  reply: SavedReply | null;
  replies: Load<SavedReply[]>;
  onDelete: (reply: SavedReply) => void;
  onClose: () => void;
}

/** A saved reply with its shortcut. */
export function SavedReplyEditor({ reply, replies, onDelete, onClose }: SavedReplyEditorProps) {
  const me = useMyUserId()!;
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [shortcut, setShortcut] = useState(reply?.shortcut ?? '');
  const [text, setText] = useState(reply?.content ?? '');

  async function handleSave() {
    // The slash is already drawn beside the field, so typed ones are dropped: " //brb " becomes
    // "brb", and "/" alone becomes empty and fails the next check. A slash further in stays and
    // fails VALID.
    const name = shortcut.trim().replace(/^\/+/, '');
    // The text is trimmed for this check only; it is stored with its blanks and line breaks as
    // typed.
    if (!name || !text.trim()) return showAlert('Missing', 'Both shortcut and reply text are required.');
    if (!VALID.test(name))
      return showAlert('Invalid shortcut', 'Use 1–30 letters, numbers, hyphens, or underscores. No spaces.');
    // Only a new reply needs an id from here; an update goes by the id the reply already has.
    const store = () =>
      reply
        ? updateSavedReply(reply.id, name, text)
        : withId([name, text], (id) => createSavedReply(me, name, text, id));
    if (await write('Error', store, { reload: replies })) onClose();
  }

  return (
    <SheetBody
      title={reply ? 'Edit saved reply' : 'New saved reply'}
      saveLabel={busy ? 'Saving…' : 'Save'}
      canSave={!busy}
      onSave={handleSave}
      onClose={onClose}
    >
      <View>
        <FieldLabel text="Shortcut" />
        <Line>
          <Words kind="heading" tone="accent">
            /
          </Words>
          <TextField
            accessibilityLabel="Shortcut"
            placeholder="brb"
            autoCapitalize="none"
            autoCorrect={false}
            maxLength={30}
            value={shortcut}
            onChangeText={setShortcut}
            style={styles.grow}
          />
        </Line>
      </View>
      <TextField
        multiline
        label="Reply text"
        placeholder="Be right back!"
        maxLength={1000}
        value={text}
        onChangeText={setText}
      />
      {reply && (
        <Button
          label="Delete this reply"
          kind="danger"
          icon="trash-outline"
          onPress={() => onDelete(reply)}
        />
      )}
    </SheetBody>
  );
}

const styles = StyleSheet.create({ grow: { flex: 1 } });
