/*
 * Draws a chat folder list under a row that makes new folders, with an icon sheet and a rename
 * prompt on top. The list comes from a single load, and changes to it go through write with a text
 * for failures. Moving and decorating alter the held list at once through atOnce, while making,
 * renaming and deleting rely on a reload. The state iconFor opens the sheet and also decides
 * whether a picked emoji goes to the draft of a new folder or to an existing one; renaming opens
 * the prompt and holds the folder it is about.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { FolderIconSheet } from '@/components/inbox/folders/FolderIconSheet';
import { FolderRow } from '@/components/inbox/folders/FolderRow';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { orFail, unwrap } from '@/lib/backend/result';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { theme as palette, radius, space, useTheme } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import {
  type ChatFolder,
  createFolder,
  deleteFolder,
  getMyFoldersOrNull,
  renameFolder,
  setFolderColor,
  setFolderEmoji,
  setFolderPosition,
} from '@/queries/inbox/folders';

/**
 * Caps the name in both places where it can be typed: the field for a new folder and the rename
 * prompt.
 */
const LONGEST = 30;

/** Makes, orders, renames, decorates and deletes chat folders. */
export function FoldersScreen() {
  const theme = useTheme();
  const me = useMyUserId()!;
  const load = useLoad(['folders'], () => orFail(getMyFoldersOrNull(me)));
  // Until there is data this is empty, so the lookups and moves below find no folder instead of
  // failing.
  const folders = load.data ?? [];
  const { write, isBusy } = useWrite();
  const withId = useNewId();
  const [name, setName] = useState('');
  const [emoji, setEmoji] = useState<string | null>(null);
  const [renaming, setRenaming] = useState<ChatFolder | null>(null);
  /** The id of the folder whose icon is being chosen, or "new". */
  const [iconFor, setIconFor] = useState<string | null>(null);

  // Null while the sheet is closed, while it serves the new folder, and when the chosen folder is
  // no longer in the list. The sheet then shows the draft emoji.
  const target = folders.find(({ id }) => id === iconFor) ?? null;

  const handleCreate = async () => {
    // The keyboard's done key calls this too, and canCreate only disables the button, so a blank
    // name has to be stopped here as well.
    if (!name.trim()) return;
    const create = () => withId([name.trim(), emoji], (id) => createFolder(me, id, name, emoji));
    // A failed write returns before the draft is cleared, so the typed name and the emoji are
    // still there for another try.
    if (!(await write('Could not create the folder', create, { key: 'new' }))) return;
    setName('');
    setEmoji(null);
    load.reload();
  };

  // Swaps a folder with its neighbour: step -1 moves it up, 1 moves it down. Past either end there
  // is no neighbour and nothing happens.
  const moveFolder = async (index: number, step: 1 | -1) => {
    const folder = folders[index];
    const other = folders[index + step];
    if (!folder || !other) return;
    // Equal positions would never change places: then each row gets the number of its own.
    const isTie = folder.position === other.position;
    // Rows trade places while the position numbers stay put. With A at 3 and B at 7, moving B up
    // gives B 3 and A 7. With A, B and C all at 0, moving C up numbers the places afresh: A 0, C
    // 1, B 2.
    const moved = folders.map((row, place) => ({
      ...(row === folder ? other : row === other ? folder : row),
      position: isTie ? place : row.position,
    }));
    // Only rows whose number differs from the held one are written: two for a plain swap, perhaps
    // more after a tie. In the tie above A keeps its 0 and is left out.
    const changed = moved.filter(
      (row) => !folders.some((was) => was.id === row.id && was.position === row.position),
    );
    const save = () =>
      Promise.all(changed.map(({ id, position }) => unwrap(setFolderPosition(id, position))));
    // A further tap goes on from what shows now.
    const done = await write('Could not move the folder', save, {
      key: moved.map(({ id }) => id).join(),
      atOnce: () => load.change(() => moved),
    });
    // The positions are separate writes, and one can fail after another has landed. Only a reload
    // tells which order is really stored.
    if (!done) load.reload();
  };

  // The write starts only after the question was answered with yes. The name here is the folder's
  // own and hides the draft name of the component.
  const askDelete = async ({ id, name }: ChatFolder) =>
    (await confirmDestructive(`Delete "${name}"?`, "Chats in this folder won't be deleted.")) &&
    write('Could not delete the folder', () => deleteFolder(id), { key: id, reload: load });

  /** Shows a new look at once and writes it after. */
  const decorate = (
    patch: Partial<ChatFolder>,
    save: (id: string) => PromiseLike<unknown>,
    failure: string,
  ) => {
    // A colour picked for a new folder ends here, since only an existing folder has an id to save
    // it under.
    if (!target) return;
    const { id } = target;
    write(failure, () => save(id), {
      key: JSON.stringify([id, patch]),
      atOnce: () =>
        load.change((held) => held.map((folder) => (folder.id === id ? { ...folder, ...patch } : folder))),
    });
  };

  // For a new folder the choice is only remembered until handleCreate sends it, and the sheet
  // closes. For an existing one it is saved right away and iconFor stays as it is. Null takes the
  // icon away.
  const pickEmoji = (choice: string | null) => {
    if (iconFor === 'new') {
      setEmoji(choice);
      setIconFor(null);
    } else decorate({ emoji: choice }, (id) => setFolderEmoji(id, choice), 'Could not change the icon');
  };

  // Asks about the key that handleCreate writes under, so a move or a deletion under its own key
  // doesn't block the button.
  const canCreate = !!name.trim() && !isBusy('new');

  return (
    <Screen>
      <View style={styles.create}>
        <Pressable
          onPress={() => setIconFor('new')}
          accessibilityRole="button"
          accessibilityLabel={emoji ? `Folder icon ${emoji}. Change` : 'Pick a folder icon'}
          style={[styles.square, { backgroundColor: theme.surfaceMuted, borderColor: theme.border }]}
        >
          {emoji ? (
            <Text style={styles.emoji}>{emoji}</Text>
          ) : (
            <Ionicons name="happy-outline" size={22} color={theme.textMuted} />
          )}
        </Pressable>
        <TextField
          value={name}
          onChangeText={setName}
          placeholder="New folder name…"
          maxLength={LONGEST}
          returnKeyType="done"
          onSubmitEditing={handleCreate}
          style={styles.field}
        />
        <Pressable
          onPress={handleCreate}
          disabled={!canCreate}
          accessibilityRole="button"
          accessibilityLabel="Create folder"
          style={[
            styles.square,
            { backgroundColor: theme.purple, borderColor: theme.purple },
            !canCreate && styles.off,
          ]}
        >
          <Ionicons name="add" size={24} color={palette.white} />
        </Pressable>
      </View>
      <LoadedList
        load={load}
        failure="Could not load your folders"
        empty={{
          icon: 'folder-outline',
          title: 'No folders yet',
          body: 'Create folders to organize your chats by topic, group, or context.',
        }}
        row={(item: ChatFolder, index) => (
          <FolderRow
            folder={item}
            isFirst={index === 0}
            isLast={index === folders.length - 1}
            onDecorate={() => setIconFor(item.id)}
            onMove={(step) => moveFolder(index, step)}
            onRename={() => setRenaming(item)}
            onDelete={() => askDelete(item)}
          />
        )}
      />
      <FolderIconSheet
        visible={!!iconFor}
        folder={target}
        emoji={target ? (target.emoji ?? null) : emoji}
        onEmoji={pickEmoji}
        onColor={(color) =>
          decorate({ color }, (id) => setFolderColor(id, color), 'Could not change the colour')
        }
        onClose={() => setIconFor(null)}
      />
      <TextPromptModal
        visible={!!renaming}
        title="Rename folder"
        initialValue={renaming?.name}
        maxLength={LONGEST}
        onSubmit={async (text) => {
          // An empty name counts as giving up: the prompt closes and nothing is written.
          if (!renaming || !text) return setRenaming(null);
          const rename = () => renameFolder(renaming.id, text);
          // The prompt closes only after success, so a failed rename leaves it open for another
          // try.
          if (await write('Could not rename the folder', rename, { reload: load })) setRenaming(null);
        }}
        onClose={() => setRenaming(null)}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  create: { flexDirection: 'row', alignItems: 'center', gap: space.s, padding: space.l },
  field: { flex: 1 },
  square: {
    width: 46,
    height: 46,
    borderRadius: radius.m,
    borderWidth: StyleSheet.hairlineWidth,
    alignItems: 'center',
    justifyContent: 'center',
  },
  off: { opacity: 0.5 },
  emoji: { fontSize: 20 },
});
