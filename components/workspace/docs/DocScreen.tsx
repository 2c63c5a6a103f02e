/*
 * Loads one document by its id and shows it with a status line and, by role, input fields or plain
 * text. The editor from useDocEditor is the shared state: the fields put typing into it, the
 * status line reads it and saves through it, and a restore from the history sheet goes back into
 * it. A newer version by someone else is announced and loaded only on request, so typing isn't
 * replaced unasked. When the document is deleted or left, the guard against losing typing is
 * lifted before the screen is.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useRouter } from 'expo-router';
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { HeaderIcon, HeaderIcons } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { type Load, useLoadOnce } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { useUnsavedGuard } from '@/components/ui/useUnsavedGuard';
import { usePeople } from '@/components/workspace/common/usePeople';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { type DocRevisionRow, type DocVersion, getLiveDoc, type LiveDocRow } from '@/queries/workspace/docs';
import { DocHistory } from './DocHistory';
import { DocPeople } from './DocPeople';
import { type DocEditor, useDocEditor } from './useDocEditor';

/**
 * With `as const` the icon stays a literal name and doesn't widen to string.
 */
const NOT_FOUND = {
  icon: 'document-text-outline',
  title: 'Document not found',
  body: "It was deleted, or it isn't shared with you any more.",
} as const;

/** One document, to read or to write in while others do. */
export function DocScreen({ id }: { id: string }) {
  const me = useMyUserId()!;
  const load = useLoadOnce(['doc', id], () => getLiveDoc(id, me));
  // The plain title serves until there is a document, whose own title then takes over. The key
  // gives another document a freshly mounted editor, so typing in one can't carry over into the
  // next.
  return (
    <Screen>
      {!load.data && <Stack.Screen options={{ title: 'Document' }} />}
      <Loaded load={load} failure="Could not open the document" missing={NOT_FOUND}>
        {(doc) => <OpenDoc key={doc.id} doc={doc} load={load} me={me} />}
      </Loaded>
    </Screen>
  );
}

function OpenDoc({ doc, load, me }: { doc: LiveDocRow; load: Load<LiveDocRow | null>; me: string }) {
  const router = useRouter();
  const editor = useDocEditor(doc, me);
  const { saved, newer } = editor;
  // Without a newer version its editor is undefined, which usePeople leaves out of the ids.
  const { nameOf } = usePeople([saved.last_edited_by, newer?.last_edited_by], 'Someone');
  const [sheet, setSheet] = useState<'history' | 'people' | null>(null);
  const allowLeaving = useUnsavedGuard(editor.isUnsaved);
  // Anything but "view" may write, so this covers the owner as well as editors.
  const canEdit = doc.role !== 'view';
  const close = () => setSheet(null);

  // Closes the sheet first, so the text and its status are in view while the editor takes the
  // revision over.
  function restore(revision: DocRevisionRow) {
    close();
    editor.restore(revision);
  }
  // Runs once the document is gone for this reader, when unsaved typing has nowhere left to be
  // saved. The guard must be lifted before leave, or it would stop the exit and ask about that
  // typing.
  function leaveDoc() {
    close();
    allowLeaving();
    leave('/docs');
  }

  // The whiteboard is a route of its own and is pushed over this screen, while the other two open
  // as sheets within it.
  const tools = (
    <HeaderIcons>
      <HeaderIcon
        icon="brush-outline"
        label="Whiteboard"
        onPress={() => router.push(`/docs/board/${doc.id}`)}
      />
      <HeaderIcon icon="time-outline" label="Version history" onPress={() => setSheet('history')} />
      <HeaderIcon icon="people-outline" label="People" onPress={() => setSheet('people')} />
    </HeaderIcons>
  );
  // The header takes the saved title, so it doesn't change while a new one is being typed. Who may
  // only read gets no onRestore, which hides the button in the history.
  return (
    <>
      <Stack.Screen options={{ title: saved.title, headerRight: () => tools }} />
      <Status editor={editor} canEdit={canEdit} by={saved.last_edited_by && nameOf(saved.last_edited_by)} />
      {newer && (
        <Notice
          tone="warning"
          text={`${nameOf(newer.last_edited_by)} saved a newer version while you were typing.`}
          action="Load it"
          onAction={editor.loadNewer}
          style={styles.notice}
        />
      )}
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
        {canEdit ? <Fields editor={editor} /> : <Reading version={saved} />}
      </ScrollView>
      <Sheet visible={sheet === 'history'} onClose={close}>
        <DocHistory docId={doc.id} onRestore={canEdit ? restore : undefined} onClose={close} />
      </Sheet>
      <Sheet visible={sheet === 'people'} onClose={close}>
        <DocPeople doc={doc} title={saved.title} load={load} onGone={leaveDoc} onClose={close} />
      </Sheet>
    </>
  );
}

/**
 * A null `by` means that no last editor is recorded, and the status then gives the time alone.
 */
function Status({ editor, canEdit, by }: { editor: DocEditor; canEdit: boolean; by: string | null }) {
  const colors = useSurfaceColors();
  const { flash, busy, isUnsaved, saved } = editor;
  // With "You" as the editor this reads "Saved", the time, then "by You".
  const lastSave = `Saved ${formatInboxTime(saved.updated_at)}${by ? ` by ${by}` : ''}`;
  // "Saved" must not stand beside typing that isn't.
  const status = busy ? 'Saving…' : isUnsaved ? 'Unsaved changes' : (flash ?? lastSave);
  // The icon goes by isUnsaved alone, so the warning dot can stand beside "Saving…" until the save
  // has ended. The live region is polite: a screen reader tells a new status without breaking off
  // what it is saying.
  return (
    <Line style={[styles.status, { borderBottomColor: colors.border }]}>
      <Ionicons
        name={isUnsaved ? 'ellipse' : 'checkmark-circle'}
        size={14}
        color={isUnsaved ? colors.warning : colors.success}
      />
      <Words kind="muted" numberOfLines={1} accessibilityLiveRegion="polite" style={styles.grow}>
        {canEdit ? status : `${status} · view only`}
      </Words>
      {canEdit && (
        <Button
          small
          label="Save"
          icon="save-outline"
          disabled={!isUnsaved}
          busy={busy}
          onPress={editor.save}
        />
      )}
    </Line>
  );
}

/**
 * Both inputs show editor.typed, and each change passes on just its own part, the title or the
 * body.
 */
function Fields({ editor }: { editor: DocEditor }) {
  const colors = useSurfaceColors();
  const look = { placeholderTextColor: colors.muted, selectionColor: colors.accent };
  // The title may wrap, but holds no line breaks: Enter leaves the field, and a pasted "a\nb"
  // becomes "a b". Scrolling is off in both inputs, so they grow with their text and the page
  // around them scrolls.
  return (
    <>
      {/* In a box of its own, or a browser gives it half of the text's height. */}
      <View>
        <GrowingInput
          {...look}
          accessibilityLabel="Title"
          placeholder="Title"
          maxLength={200}
          scrollEnabled={false}
          submitBehavior="blurAndSubmit"
          value={editor.typed.title}
          onChangeText={(title) => editor.type({ title: title.replaceAll('\n', ' ') })}
          style={[styles.title, styles.field, { color: colors.text }]}
        />
      </View>
      <GrowingInput
        {...look}
        accessibilityLabel="Document text"
        placeholder="Start writing…"
        scrollEnabled={false}
        value={editor.typed.body}
        onChangeText={(body) => editor.type({ body })}
        style={[styles.body, styles.field, { color: colors.text }]}
      />
    </>
  );
}

/**
 * Gets the saved version, since a reader has nothing typed. The text is selectable, so it can
 * still be copied.
 */
function Reading({ version }: { version: DocVersion }) {
  return (
    <>
      <Words selectable style={styles.title}>
        {version.title}
      </Words>
      <Words selectable tone={version.body_md ? undefined : 'muted'} style={styles.body}>
        {version.body_md || 'Nothing written yet.'}
      </Words>
    </>
  );
}

/**
 * The title and body styles serve both the fields and the reading view, so the text looks alike in
 * each. The field style takes away the browser's focus outline and the input's padding, and the
 * body's minHeight leaves a large area to tap in an empty document.
 */
const styles = StyleSheet.create({
  status: { minHeight: 52, paddingHorizontal: space.l, borderBottomWidth: StyleSheet.hairlineWidth },
  grow: { flex: 1 },
  notice: { margin: space.l, marginBottom: 0 },
  page: { padding: space.l, gap: space.m },
  field: { padding: 0, outlineWidth: 0, outlineStyle: 'solid' },
  title: { ...type.large, fontWeight: '700' },
  body: { ...type.row, lineHeight: 24, minHeight: 360, textAlignVertical: 'top' },
});
