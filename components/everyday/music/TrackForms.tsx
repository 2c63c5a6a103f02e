/*
 * Two sheets write playlist tracks: one adds a track from a pasted link or an uploaded audio file,
 * the other changes the title and artist of a track that exists. Adding runs in a fixed order: the
 * title is checked, the address is found, which for a file can mean an upload, and only then is
 * the row saved. Each write goes through `useWrite`, and a save closes the sheet only on a truthy
 * result, so a failed one leaves what was typed in place.
 */
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { orNull } from '@/lib/text/words';
import { useMyUserId } from '@/lib/user/session';
import { pickDocuments } from '@/platform/documentPicker';
import { addTrack, type PlaylistTrackRow, updateTrack } from '@/queries/everyday/music';
import { uploadChatMedia } from '@/queries/upload';
import { completeLink, titleOfFile } from './tracks';

/**
 * Counted in units of 1,048,576 bytes, so 20 lets through files of up to 20,971,520 bytes. The
 * check, its alert and the hint below the button all read this one value.
 */
const LARGEST_MB = 20;

/**
 * `as const` keeps the values as the literals 'link' and 'file', the same two that the `kind`
 * state allows.
 */
const MODES = [
  { value: 'link', label: 'Paste a link', icon: 'link' },
  { value: 'file', label: 'Upload a file', icon: 'cloud-upload-outline' },
] as const;

interface FormProps {
  /**
   * Only the way to load again is needed, so a load of anything fits.
   */
  reload: Pick<Load<unknown>, 'reload'>;
  onClose: () => void;
}

export function AddTrackForm({
  playlistId,
  position,
  reload,
  onClose,
}: FormProps & { playlistId: string; position: number }) {
  const me = useMyUserId() ?? '';
  const [kind, setKind] = useState<'link' | 'file'>('link');
  const [link, setLink] = useState('');
  // `url` is filled in once the file is uploaded. Until then it is missing, and `findAddress`
  // takes that as the sign to upload.
  const [file, setFile] = useState<{ uri: string; name: string; mimeType: string; url?: string | null }>();
  const [title, setTitle] = useState('');
  const [artist, setArtist] = useState('');
  const { write, busy } = useWrite();
  const withId = useNewId();

  async function pickFile() {
    const [picked] = await pickDocuments({ types: ['audio/*'] });
    // With nothing picked, the earlier file and title stay as they are.
    if (!picked) return;
    // A size the picker doesn't give counts as 0 and passes.
    if ((picked.size ?? 0) > LARGEST_MB * 1_048_576)
      return showAlert('File too big', `Pick an audio file under ${LARGEST_MB} MB.`);
    // A type that the picker doesn't know would be stored as a plain file, which no player takes.
    const mimeType = picked.mimeType.startsWith('audio/') ? picked.mimeType : 'audio/mpeg';
    // A new object without `url`, so a second choice is uploaded on its own and never saved under
    // the first one's address.
    setFile({ uri: picked.uri, name: picked.name || 'audio', mimeType });
    // A title that is already there wins, even one taken from an earlier file. Otherwise
    // 'my_song.mp3' gives 'my song', cut to the 200 characters that the field allows.
    setTitle((typed) => typed || titleOfFile(picked.name || 'Audio').slice(0, 200));
  }

  /** Where the track is to be found, uploaded if need be. What is missing is told. */
  async function findAddress() {
    // The failing branches end in `showAlert`, whose result becomes the address. `saveTrack` stops
    // on a falsy one, so this relies on the alert handing nothing back.
    if (kind === 'link')
      return completeLink(link) ?? showAlert('Check the link', 'Paste a full link, like https://youtu.be/…');
    if (!file) return showAlert('Pick a file', 'Choose an audio file to upload.');
    if (file.url) return file.url;
    // No `reload` here, since the playlist has no new row until `addTrack` has run.
    const uploaded = await write(
      (message) => showAlert('Upload failed', message || 'Could not upload the file.'),
      () => uploadChatMedia(me, file.uri, file.mimeType),
    );
    const url = uploaded?.value.url;
    // Kept, so that another try after a failed save doesn't send the file again.
    setFile((chosen) => (chosen === file ? { ...file, url } : chosen));
    // Taken from the local value, because the state set above is not visible before the next
    // render.
    return url;
  }

  async function saveTrack() {
    // Checked before the address, so that a missing title doesn't cost an upload first.
    if (!title.trim()) return showAlert('Add a title', 'Give the track a name.');
    const track_url = await findAddress();
    if (!track_url) return;
    const track = { track_url, title: title.trim(), artist: orNull(artist), kind };
    if (
      await write(
        'Could not add the track',
        () => withId(track, (id) => addTrack(playlistId, position, track, id)),
        { reload },
      )
    )
      onClose();
  }

  // The link and the file both live in this component, so switching the chips back and forth loses
  // neither. Saving looks only at the chosen kind.
  return (
    <SheetBody
      title="Add a track"
      onClose={onClose}
      onSave={saveTrack}
      saveLabel="Add to playlist"
      busy={busy}
    >
      <ChipChoice options={MODES} value={kind} onChange={setKind} />
      {kind === 'link' ? (
        <TextField
          label="Link"
          placeholder="youtu.be/… or open.spotify.com/…"
          autoCapitalize="none"
          autoCorrect={false}
          keyboardType="url"
          maxLength={500}
          value={link}
          onChangeText={setLink}
        />
      ) : (
        <Column gap="s">
          <Button
            kind="secondary"
            icon="document-outline"
            label={file?.name ?? 'Choose an audio file'}
            onPress={pickFile}
          />
          <Words kind="muted">
            MP3, M4A and similar, up to {LARGEST_MB} MB. Only upload music you have the right to share.
          </Words>
        </Column>
      )}
      <TextField
        label="Title"
        placeholder="Song name"
        maxLength={200}
        value={title}
        onChangeText={setTitle}
      />
      <TextField
        label="Artist"
        placeholder="Optional"
        maxLength={200}
        value={artist}
        onChangeText={setArtist}
      />
    </SheetBody>
  );
}

/**
 * The fields start from the track and then go their own way: a reload behind the sheet doesn't
 * overwrite what is being typed.
 */
export function EditTrackForm({ track, reload, onClose }: FormProps & { track: PlaylistTrackRow }) {
  const [title, setTitle] = useState(track.title);
  const [artist, setArtist] = useState(track.artist ?? '');
  const { write, busy } = useWrite();

  async function save() {
    // Address and kind are not part of the patch. A blank title can't get here from the save
    // button, as `canSave` depends on it.
    const patch = { title: title.trim(), artist: orNull(artist) };
    if (await write('Could not save', () => updateTrack(track.id, patch), { reload })) onClose();
  }

  return (
    <SheetBody title="Edit track" onClose={onClose} onSave={save} canSave={!!title.trim()} busy={busy}>
      <TextField label="Title" maxLength={200} value={title} onChangeText={setTitle} />
      <TextField label="Artist" maxLength={200} value={artist} onChangeText={setArtist} />
    </SheetBody>
  );
}
