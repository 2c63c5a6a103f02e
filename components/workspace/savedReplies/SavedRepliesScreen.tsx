/*
 * Lists my saved replies, filters them by a search and opens an editor in a sheet. A single state
 * says whether the sheet is open and for what, and the header button, the empty list and the rows
 * all set it. The editor gets the same load as the list, along with this screen's deletion, so a
 * reply can be deleted from the sheet or by holding its row.
 */
import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Arrow } from '@/components/ui/Arrow';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { SearchBox } from '@/components/ui/TextField';
import { AddHeader } from '@/components/workspace/common/AddHeader';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { deleteSavedReply, listSavedReplies, type SavedReply } from '@/queries/chat/savedReplies';
import { SavedReplyEditor } from './SavedReplyEditor';

/**
 * How long a row must be held. React Native does not call onPress for a touch that became a long
 * press, so holding asks about deletion without opening the editor as well.
 */
const HOLD_MS = 400;

/**
 * The action's handler is added at render, as it sets state of the component.
 */
const NO_REPLIES = {
  icon: 'flash-outline',
  title: 'No saved replies yet',
  body: 'Create canned messages and type / followed by the shortcut in any chat to insert them instantly.',
  action: 'Create one',
} as const;

/** Texts that I send often, each under a shortcut. */
export function SavedRepliesScreen() {
  // Asserted, not checked: the screen needs a user id to load the replies.
  const me = useMyUserId()!;
  const colors = useSurfaceColors();
  const replies = useLoad(['saved-replies'], () => listSavedReplies(me));
  const { write } = useWrite();
  const [search, setSearch] = useState('');
  // Null means closed, 'new' an empty editor, and a reply the editing of that one. The editor does
  // not see the word 'new': it gets null instead, as it also does while the sheet is closed.
  const [edited, setEdited] = useState<SavedReply | 'new' | null>(null);
  // Lowercased once here and compared with lowercased text below, so case does not matter.
  // Shortcut and content are joined by a line break, so that a match cannot run from one into the
  // other: with "hi" and "there", a search for "hit" finds nothing.
  const query = search.trim().toLowerCase();
  const openComposerNew = () => setEdited('new');
  const close = () => setEdited(null);

  // Serves both the long press and the editor's delete button.
  async function confirmDelete({ id, shortcut }: SavedReply) {
    // The sheet closes before the question is asked, so the two do not stand over each other.
    // Answering no leaves the reply in place but does not open the sheet again.
    close();
    if (await confirmDestructive(`Delete /${shortcut}?`))
      write('Error', () => deleteSavedReply(id), { key: id, reload: replies });
  }

  // The pressed reply itself becomes the state, so the editor is handed the object that the row
  // was drawn from.
  const row = (reply: SavedReply) => (
    <Pressable
      accessibilityRole="button"
      delayLongPress={HOLD_MS}
      onPress={() => setEdited(reply)}
      onLongPress={() => confirmDelete(reply)}
      style={[styles.row, { borderBottomColor: colors.border }]}
    >
      <Pill label={`/${reply.shortcut}`} style={styles.shortcut} />
      <Words numberOfLines={2} style={styles.text}>
        {reply.content}
      </Words>
      <Arrow name="chevron-forward" size={18} color={colors.muted} />
    </Pressable>
  );
  // The search box waits for at least one loaded reply. It asks for the loaded list and not the
  // filtered one, so a search without results does not take away the field it was typed in.
  return (
    <Screen>
      <AddHeader title="Saved replies" label="New saved reply" onAdd={openComposerNew} />
      {!!replies.data?.length && (
        <SearchBox
          placeholder="Search shortcuts or text…"
          value={search}
          onChangeText={setSearch}
          style={styles.search}
        />
      )}
      <LoadedList
        load={replies}
        rows={(all: SavedReply[]) =>
          all.filter(({ shortcut, content }) => `${shortcut}\n${content}`.toLowerCase().includes(query))
        }
        row={row}
        failure="Could not load your saved replies"
        empty={{ ...NO_REPLIES, onAction: openComposerNew }}
      />
      <Sheet visible={!!edited} onClose={close}>
        <SavedReplyEditor
          reply={edited === 'new' ? null : edited}
          replies={replies}
          onDelete={confirmDelete}
          onClose={close}
        />
      </Sheet>
    </Screen>
  );
}

/**
 * A long shortcut takes at most 40% of the row, which keeps room for the text beside it.
 */
const styles = StyleSheet.create({
  search: { margin: space.l, marginBottom: space.s },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 60,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  shortcut: { maxWidth: '40%' },
  text: { flex: 1 },
});
