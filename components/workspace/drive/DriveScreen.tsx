/*
 * Shows the user's drive: their own files by folder on one tab, files shared by others on the
 * second. `useDrive` loads all of it at once, so opening a folder only changes an id, and the rows
 * are filtered from what is already here. Uploads, the folder editor and the details of a file
 * write to the backend and then reload that same load, which brings every part of the screen up to
 * date. Which sheet is open is held here as well, as an id, a folder or a flag.
 */
import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Arrow } from '@/components/ui/Arrow';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { Tabs } from '@/components/ui/display/Tabs';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { AddHeader } from '@/components/workspace/common/AddHeader';
import { usePeople } from '@/components/workspace/common/usePeople';
import { showAlert } from '@/lib/feedback/alerts';
import { showError } from '@/lib/feedback/dialogs';
import { touch } from '@/lib/look/a11y';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { formatBytes } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import {
  DRIVE_MAX_FILE,
  DRIVE_QUOTA,
  type DriveFileRow,
  type DriveFolderRow,
  type DrivePick,
  uploadDriveFile,
} from '@/queries/workspace/drive';
import { FileDetails } from './FileDetails';
import { FolderEditor, FolderRow } from './Folders';
import { iconOfType, trailTo } from './files';
import { isTooBig, pickFile, pickFromGallery } from './picks';
import { useDrive } from './useDrive';

/**
 * Has no title, since that depends on whether a folder is open; the screen adds it along with the
 * action.
 */
const NO_FILES = {
  icon: 'cloud-outline',
  body: 'Upload documents and photos to keep them here and share them with people.',
  action: 'Upload a file',
} as const;

const NOTHING_SHARED = {
  icon: 'people-outline',
  title: 'Nothing shared with you yet',
  body: 'When someone shares a file with you, it shows up here.',
} as const;

/**
 * Told apart by `url`, which only files have. A folder row that gained such a field would be drawn
 * as a file.
 */
type Entry = DriveFolderRow | DriveFileRow;

/** My files in their folders, and those that others shared with me. */
export function DriveScreen() {
  const me = useMyUserId()!;
  const drive = useDrive(me);
  // The defaults stand in until the first load is done, so the code below can filter and count
  // without checks.
  const { folders = [], files = [], shared = [], used = 0 } = drive.data ?? {};
  // Only shared files need an owner's name; the user's own rows show none.
  const owners = usePeople(
    shared.map((file) => file.user_id),
    'someone',
  );
  const { write } = useWrite();
  const withId = useNewId();
  const [tab, setTab] = useState<'mine' | 'shared'>('mine');
  const [openId, setOpenId] = useState<string | null>(null);
  const [isAdding, setAdding] = useState(false);
  // Picks whose upload is under way. There can be several, as the add sheet stays usable
  // meanwhile.
  const [uploading, setUploading] = useState<DrivePick[]>([]);
  const [editedFolder, setEditedFolder] = useState<DriveFolderRow | 'new' | null>(null);
  const [selectedId, setSelectedId] = useState<string | null>(null);

  // Runs from the top level down to the open folder, so its last item is the current one. It is
  // empty at the top.
  const trail = trailTo(openId, folders);
  const folder = trail.at(-1);
  // Taken from the trail and not from `openId`: if the open folder is no longer among the loaded
  // ones and the trail comes out empty, the screen falls back to the top level.
  const folderId = folder?.id ?? null;
  const isMine = tab === 'mine';
  // Looked up anew on each render, so the open sheet shows the reloaded row after a rename. When
  // the file is in neither list any more, the sheet closes by itself.
  const selected = [...files, ...shared].find(({ id }) => id === selectedId);
  const add = () => setAdding(true);

  // Runs one upload from choice to finish. The sheet closes first, then the size is checked before
  // anything is sent, so a file that is too big never shows as uploading.
  async function upload(choose: () => Promise<DrivePick | undefined>) {
    setAdding(false);
    const pick = await choose().catch((error) => showError('Upload failed', error));
    // Ends quietly when nothing was chosen; a failed choice has already been reported above.
    if (!pick) return;
    if (isTooBig(pick))
      return showAlert('File too big', `Files can be up to ${formatBytes(DRIVE_MAX_FILE)}.`);
    // Adds to the current list through an updater, because other uploads may have started or ended
    // while the picker was open.
    setUploading((all) => [...all, pick]);
    // The folder is the one that was open when the upload was started, even if the user moves on
    // before it ends. From the shared tab, a file goes to the top level.
    const into = isMine ? folderId : null;
    const stored = await write(
      'Upload failed',
      () => withId([pick.name, pick.size, into], (id) => uploadDriveFile(me, pick, into, used, id)),
      { key: pick.uri, reload: drive },
    );
    // Runs after a failed upload too, or its notice would stay. Comparing the objects themselves
    // removes just this pick, even when another has the same name.
    setUploading((all) => all.filter((other) => other !== pick));
    // Only a stored file changes the tab, so that it can be seen among the user's own.
    if (stored) setTab('mine');
  }

  function newFolder() {
    setAdding(false);
    // Folders are listed only on this tab, so the new one would not be visible from the other.
    setTab('mine');
    setEditedFolder('new');
  }

  // Folders come before files, and only those directly inside the open folder are taken. At the
  // top level `folderId` is null, which matches the rows without a parent. The shared tab is one
  // flat list.
  const entries = (): Entry[] =>
    isMine
      ? [
          ...folders.filter((one) => one.parent_id === folderId),
          ...files.filter((one) => one.folder_id === folderId),
        ]
      : shared;
  const row = (entry: Entry) =>
    'url' in entry ? (
      <FileRow
        file={entry}
        from={isMine ? null : owners.nameOf(entry.user_id)}
        onPress={() => setSelectedId(entry.id)}
      />
    ) : (
      <FolderRow
        folder={entry}
        drive={drive}
        onOpen={() => setOpenId(entry.id)}
        onRename={() => setEditedFolder(entry)}
      />
    );
  // The usage card waits for the data, so that it doesn't claim zero bytes while loading. On the
  // shared tab this header is passed on only during an upload, as its padding would otherwise
  // leave a gap.
  const header = (
    <Column style={styles.header}>
      {isMine && drive.data && <Usage used={used} />}
      {isMine && folder && <Trail trail={trail} onOpen={setOpenId} />}
      {uploading.map(({ uri, name }) => (
        <Notice key={uri} icon="cloud-upload-outline" numberOfLines={1} text={`Uploading ${name}…`} />
      ))}
    </Column>
  );

  // `FileDetails` is keyed by the file's id, so a half-typed name can't carry over to another
  // file. Its `from` depends on who owns the file, not on the tab, and decides whether the owner's
  // controls appear.
  return (
    <Screen>
      <AddHeader title="Drive" label="Add files or a folder" onAdd={add} />
      <Tabs
        tabs={[
          { key: 'mine', label: 'My files' },
          { key: 'shared', label: shared.length ? `Shared with me (${shared.length})` : 'Shared with me' },
        ]}
        value={tab}
        onChange={setTab}
      />
      <LoadedList
        load={drive}
        rows={entries}
        row={row}
        header={isMine || uploading.length ? header : null}
        failure="Could not load your files"
        empty={
          isMine
            ? { ...NO_FILES, title: folder ? 'This folder is empty' : 'No files yet', onAction: add }
            : NOTHING_SHARED
        }
      />
      <FormSheet
        visible={isAdding}
        title={`Add to ${isMine && folder ? folder.name : 'My files'}`}
        padded={false}
        onClose={() => setAdding(false)}
      >
        <Row
          icon="document-outline"
          title="Upload a file"
          subtitle={`Any file up to ${formatBytes(DRIVE_MAX_FILE)}`}
          onPress={() => upload(pickFile)}
        />
        <Row
          icon="image-outline"
          title="Upload a photo or video"
          subtitle="From your gallery"
          onPress={() => upload(pickFromGallery)}
        />
        <Row icon="folder-outline" title="New folder" onPress={newFolder} />
      </FormSheet>
      <Sheet visible={!!editedFolder} onClose={() => setEditedFolder(null)}>
        <FolderEditor
          folder={editedFolder === 'new' ? null : editedFolder}
          parentId={folderId}
          drive={drive}
          onClose={() => setEditedFolder(null)}
        />
      </Sheet>
      <Sheet visible={!!selected} onClose={() => setSelectedId(null)}>
        {selected && (
          <FileDetails
            key={selected.id}
            file={selected}
            from={selected.user_id === me ? null : owners.nameOf(selected.user_id)}
            drive={drive}
            onClose={() => setSelectedId(null)}
          />
        )}
      </Sheet>
    </Screen>
  );
}

function Usage({ used }: { used: number }) {
  const colors = useSurfaceColors();
  // A share of the whole, with 1 for a full drive. At 0.95 the bar takes the danger colour; at
  // exactly 0.9 it doesn't yet.
  const part = used / DRIVE_QUOTA;
  return (
    <Card>
      <Line wrap style={styles.apart}>
        <Words kind="title">{`${formatBytes(used)} of ${formatBytes(DRIVE_QUOTA)} used`}</Words>
        <Words kind="caption">{`Up to ${formatBytes(DRIVE_MAX_FILE)} a file`}</Words>
      </Line>
      <ProgressBar label="Space in use" value={part} color={part > 0.9 ? colors.danger : colors.button} />
    </Card>
  );
}

/**
 * Must be given at least one folder: the back button reads the parent of the last one. The screen
 * draws it only while a folder is open.
 */
function Trail({ trail, onOpen }: { trail: DriveFolderRow[]; onOpen: (folderId: string | null) => void }) {
  const colors = useSurfaceColors();
  // Has one item more than `trail`. With two folders open there are three places: indexes 0 and 1
  // are below 2 and get the accent colour, while index 2, the open folder, stays plain.
  const places = [{ id: null, name: 'My files' }, ...trail];
  return (
    <Line wrap>
      <IconButton
        icon="arrow-back"
        label="Up one folder"
        color={colors.accent}
        onPress={() => onOpen(trail.at(-1)!.parent_id)}
      />
      {places.map(({ id, name }, index) => (
        <Line key={id ?? 'top'} style={styles.shrink}>
          {index > 0 && <Arrow name="chevron-forward" size={14} color={colors.muted} />}
          <Pressable
            accessibilityRole="button"
            hitSlop={touch(8)}
            onPress={() => onOpen(id)}
            style={styles.shrink}
          >
            <Words kind="title" numberOfLines={1} tone={index < trail.length ? 'accent' : undefined}>
              {name}
            </Words>
          </Pressable>
        </Line>
      ))}
    </Line>
  );
}

function FileRow({ file, from, onPress }: { file: DriveFileRow; from: string | null; onPress: () => void }) {
  // An owner's name wins over the shared mark, so a file from Ann reads "· from Ann" whatever its
  // visibility. My own file gets "· shared" or nothing.
  const whose = from ? ` · from ${from}` : file.visibility === 'shared' ? ' · shared' : '';
  return (
    <Row
      oneLine
      icon={iconOfType(file.mime_type)}
      title={file.name}
      subtitle={`${formatBytes(file.size_bytes)} · ${formatInboxTime(file.updated_at)}${whose}`}
      accessibilityLabel={`File ${file.name}`}
      onPress={onPress}
    />
  );
}

/**
 * `shrink` is needed on both the line and the pressable inside it, so that a long folder name is
 * cut short instead of pushing past the edge.
 */
const styles = StyleSheet.create({
  header: { padding: space.l, paddingBottom: space.s },
  apart: { justifyContent: 'space-between' },
  shrink: { flexShrink: 1 },
});
