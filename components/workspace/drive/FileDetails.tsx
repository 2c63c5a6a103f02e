/*
 * Shows one file in a sheet, with different controls for its owner and for somebody it was shared
 * with. Opening and downloading both ask for a link and hand it to the device. An owner can also
 * rename, move, share and delete; the other person can only take the file off their list. Changes
 * go through `write` and then reload the drive, the list of shares or both, and the sheet closes
 * where the file has left its place.
 */
import { useState } from 'react';
import { Linking, StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { FormSheet, SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { type Load, useLoad, useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { PeoplePicker } from '@/components/ui/pickers/PeoplePicker';
import { Picture } from '@/components/ui/pictures/Picture';
import { TextField } from '@/components/ui/TextField';
import { Face } from '@/components/workspace/common/Face';
import { usePeople } from '@/components/workspace/common/usePeople';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius } from '@/lib/look/theme';
import { formatBytes } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import type { UserBrief } from '@/queries/people/people';
import {
  type DriveFileRow,
  deleteFile,
  fileLink,
  listFileShares,
  moveFile,
  renameFile,
  shareFileWith,
  unshareFile,
} from '@/queries/workspace/drive';
import { folderPath } from './files';
import type { Drive } from './useDrive';

/**
 * What the owner's parts need as well; `FileDetails` hands these props on to them unchanged.
 */
interface FileProps {
  file: DriveFileRow;
  drive: Load<Drive>;
  onClose: () => void;
}

/** One file: to open, and for its owner to rename, move, share and delete. `from` names an owner who isn't me. */
export function FileDetails({ from, ...props }: FileProps & { from: string | null }) {
  const { file, drive, onClose } = props;
  const me = useMyUserId()!;
  const { write } = useWrite();
  // The type may be missing, in which case the file simply gets no preview.
  const isPicture = !!file.mime_type?.startsWith('image/');
  // Asks for a link only for pictures. The file's id is part of the key, so each file has a
  // preview of its own.
  const preview = useLoadOnce(['drive-preview', file.id], () => fileLink(file), { enabled: isPicture });

  // The link is fetched at each press and not taken from the preview, which exists only for
  // pictures and isn't made for downloading.
  const open = (download: boolean) =>
    write('Could not open the file', async () => {
      const link = await fileLink(file, download);
      // Throwing inside `write` makes a missing link count as a failure, under the same heading as
      // the others.
      if (!link) throw new Error('It may have been deleted.');
      // Replaces the system's own error with a sentence that the user can understand, and still
      // rejects so that `write` sees it.
      await Linking.openURL(link).catch(() =>
        Promise.reject(new Error('No app on this device could open it.')),
      );
    });

  async function confirmDelete() {
    if (
      !(await confirmDestructive(
        `Delete "${file.name}"?`,
        'It is removed for you and everyone you shared it with.',
      ))
    )
      return;
    // Closes only after success; if the deletion fails, the sheet stays open for another try.
    if (await write('Could not delete the file', () => deleteFile(file), { reload: drive })) onClose();
  }

  // Leaving is the same call that the owner uses to stop sharing, here with my own id. The file
  // itself is not touched.
  async function confirmLeave() {
    if (
      !(await confirmDestructive(
        'Remove from your list?',
        'The owner keeps the file. You can ask them to share it again.',
        'Remove',
      ))
    )
      return;
    await write('Could not remove it', () => unshareFile(file.id, me));
    onClose();
    drive.reload();
  }

  // `from` alone chooses the controls: with a name there is just the button to leave, and without
  // one the file counts as mine.
  return (
    <SheetBody title={file.name} onClose={onClose}>
      {isPicture && (
        <Picture url={preview.data} alt={file.name} contentFit="contain" style={styles.preview} />
      )}
      <Words kind="muted">
        {`${formatBytes(file.size_bytes)} · added ${formatInboxTime(file.created_at)}${from ? ` · shared by ${from}` : ''}`}
      </Words>
      <Line>
        <Button label="Open" icon="open-outline" onPress={() => open(false)} style={styles.half} />
        <Button
          label="Download"
          kind="secondary"
          icon="download-outline"
          onPress={() => open(true)}
          style={styles.half}
        />
      </Line>
      {from ? (
        <Button
          label="Remove from my list"
          kind="danger"
          icon="close-circle-outline"
          onPress={confirmLeave}
        />
      ) : (
        <>
          <RenameAndMove {...props} />
          <Shares {...props} />
          <Button label="Delete file" kind="danger" icon="trash-outline" onPress={confirmDelete} />
        </>
      )}
    </SheetBody>
  );
}

/**
 * Shows either two buttons or, while renaming, a text field in their place. Renaming leaves the
 * sheet open, whereas a move closes it.
 */
function RenameAndMove({ file, drive, onClose }: FileProps) {
  const { write, busy } = useWrite();
  // Null means that no renaming is going on. An emptied field is '', which still counts as
  // renaming, so the check below compares with null and not for falsiness.
  const [name, setName] = useState<string | null>(null);
  const [isMoving, setMoving] = useState(false);
  const folders = drive.data?.folders ?? [];

  async function rename(to: string) {
    // Returns to the buttons only once the name is stored; after a failure the typed name is still
    // there.
    if (await write('Could not rename', () => renameFile(file.id, to), { reload: drive })) setName(null);
  }
  // Null stands for the top level. The folder sheet closes at once, but the details stay until the
  // move has succeeded.
  async function move(folderId: string | null) {
    setMoving(false);
    if (await write('Could not move the file', () => moveFile(file.id, folderId), { reload: drive }))
      onClose();
  }

  if (name !== null) {
    return (
      <>
        <TextField autoFocus label="New name" maxLength={200} value={name} onChangeText={setName} />
        <Line>
          <Button label="Cancel" kind="cancel" onPress={() => setName(null)} style={styles.half} />
          <Button
            label="Save name"
            disabled={!name.trim()}
            busy={busy}
            onPress={() => rename(name)}
            style={styles.half}
          />
        </Line>
      </>
    );
  }
  // Folders are offered as one flat list, each labelled with its path, so that two of the same
  // name in different places can be told apart.
  return (
    <Line>
      <Button
        label="Rename"
        kind="secondary"
        icon="create-outline"
        onPress={() => setName(file.name)}
        style={styles.half}
      />
      <Button
        label="Move"
        kind="secondary"
        icon="folder-open-outline"
        onPress={() => setMoving(true)}
        style={styles.half}
      />
      <FormSheet visible={isMoving} title="Move to…" onClose={() => setMoving(false)}>
        <ChipRow>
          <Chip label="My files" icon="home-outline" chosen={!file.folder_id} onPress={() => move(null)} />
          {folders.map(({ id }) => (
            <Chip
              key={id}
              label={folderPath(id, folders)}
              icon="folder-outline"
              chosen={file.folder_id === id}
              onPress={() => move(id)}
            />
          ))}
        </ChipRow>
        {!folders.length && <Words kind="muted">Make a folder first with + → New folder.</Words>}
      </FormSheet>
    </Line>
  );
}

/**
 * Loads who has access by itself, since the drive's rows don't carry those ids. The same list
 * names the people, fills the rows and keeps them out of the picker.
 */
function Shares({ file, drive }: FileProps) {
  const shares = useLoad(['drive-shares', file.id], () => listFileShares(file.id));
  const people = usePeople(shares.data ?? []);
  const { write } = useWrite();
  const [isPicking, setPicking] = useState(false);

  // The picker closes before the request, and the message appears only if sharing succeeded. A
  // failure leaves both lists as they were.
  async function shareWith(person: UserBrief) {
    setPicking(false);
    if (
      !(await write('Could not share', () => shareFileWith(file.id, person.id), {
        key: person.id,
        reload: shares,
      }))
    )
      return;
    // `write` has reloaded the shares; the drive needs it too, because its rows read the file's
    // visibility for their "shared" mark.
    drive.reload();
    showAlert(
      'Shared',
      `${personName(person, 'Member')} can now open "${file.name}" from Drive → Shared with me.`,
    );
  }
  // Nothing is sent unless the question is confirmed. The user's id serves as the key of the
  // write, as it does when sharing.
  async function stopSharing(userId: string) {
    if (await confirmDestructive(`Stop sharing with ${people.nameOf(userId)}?`, undefined, 'Stop sharing'))
      write('Could not stop sharing', () => unshareFile(file.id, userId), { key: userId, reload: shares });
  }

  // People are looked up by id, so a row can be drawn before their details have arrived.
  const row = (id: string) => (
    <Line key={id} gap="m">
      <Face person={people.get(id)} size={30} />
      <Words numberOfLines={1} style={styles.half}>
        {people.nameOf(id)}
      </Words>
      <IconButton icon="close-circle-outline" label="Stop sharing" onPress={() => stopSharing(id)} />
    </Line>
  );
  // The picker leaves out the owner and everyone who already has the file. Until the shares have
  // loaded, only the owner is left out.
  return (
    <>
      <SectionLabel>Shared with</SectionLabel>
      <Loaded load={shares} failure="Could not load who has this file">
        {(ids) => (ids.length ? ids.map(row) : <Words kind="muted">Only you can see this file.</Words>)}
      </Loaded>
      <Button
        label="Share with a person"
        kind="secondary"
        icon="person-add-outline"
        onPress={() => setPicking(true)}
      />
      <PeoplePicker
        visible={isPicking}
        title="Share with…"
        excludeIds={[file.user_id, ...(shares.data ?? [])]}
        onPick={shareWith}
        onClose={() => setPicking(false)}
      />
    </>
  );
}

/**
 * `half` lets two buttons side by side take equal widths; in a row of the shares it gives the name
 * all the room between the face and the button.
 */
const styles = StyleSheet.create({ half: { flex: 1 }, preview: { height: 220, borderRadius: radius.m } });
