/*
 * One playlist with its tracks, its player and, for the owner, the means to change it. The screen
 * holds the load and the player and gives both to a head, for actions on the whole playlist, and
 * to a track list, for actions on single tracks. Changes go through write, and the load is then
 * reloaded or, when reordering, altered on the spot. Owner checks here decide which buttons and
 * menu entries appear.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import { EmptyState } from '@/components/ui/EmptyState';
import { ToolHeader, ToolPage } from '@/components/ui/load/ToolPage';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { ShareToChatSheet } from '@/components/ui/pickers/ChatPicker';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { confirmAction, confirmDestructive } from '@/lib/feedback/dialogs';
import { leave } from '@/lib/navigation/leave';
import { dotted } from '@/lib/text/words';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { sendText } from '@/queries/chat/messageUser';
import {
  deletePlaylist,
  deleteTrack,
  getPlaylist,
  listPlaylistTracks,
  type PlaylistTrackRow,
  reorderTracks,
  updatePlaylist,
} from '@/queries/everyday/music';
import { PlayerBar } from './PlayerBar';
import { PlaylistForm } from './PlaylistForms';
import { AddTrackForm, EditTrackForm } from './TrackForms';
import { TrackRow } from './TrackRow';
import { audienceOf, moved, nextPosition, playlistShareText, trackCount } from './tracks';
import { type PlaylistPlayer, usePlaylistPlayer } from './usePlaylistPlayer';

/**
 * Playlist and tracks are requested together to save a round trip. If there is no playlist the
 * result is that empty value, whatever the tracks query gave, and the page shows its missing
 * state.
 */
async function readPlaylist(id: string) {
  const [playlist, tracks] = await Promise.all([getPlaylist(id), listPlaylistTracks(id)]);
  return playlist && { playlist, tracks };
}

/**
 * The loaded case only. The load itself may also hold null, which is why it is typed separately
 * below.
 */
type Playlist = NonNullable<Awaited<ReturnType<typeof readPlaylist>>>;

const MISSING = {
  icon: 'lock-closed-outline',
  title: 'Playlist not available',
  body: "It was deleted, or the owner hasn't shared it.",
} as const;

export function PlaylistScreen({ id }: { id: string }) {
  const load = useLoad(['playlist', id], () => readPlaylist(id));
  // Created here rather than in the track list, because the rows, the bar and the delete action
  // all need the same player. Until the load is done it gets an empty list.
  const player = usePlaylistPlayer(load.data?.tracks ?? []);
  // The plain header stands in until there is data; after that Head brings its own with the name
  // and menu, so there is one header at a time. The player bar sits outside the page area, below
  // the content.
  return (
    <Screen>
      {!load.data && <ToolHeader title="Playlist" />}
      <ToolPage load={load} failure="Could not load the playlist" missing={MISSING}>
        {(data) => (
          <>
            <Head {...data} load={load} player={player} />
            <Tracks {...data} load={load} player={player} />
          </>
        )}
      </ToolPage>
      <PlayerBar player={player} />
    </Screen>
  );
}

type PartProps = Playlist & { load: Load<Playlist | null>; player: PlaylistPlayer };

/** What the playlist is, and what can be done with it as a whole. */
function Head({ playlist, tracks, load, player }: PartProps) {
  const me = useMyUserId() ?? '';
  const menu = useActionSheet();
  const { write } = useWrite();
  // A single value for three sheets, so two of them can't be open at once.
  const [sheet, setSheet] = useState<'add' | 'edit' | 'share' | null>(null);
  const close = () => setSheet(null);
  const isOwner = playlist.owner_id === me;
  const count = trackCount(tracks.length);

  async function share() {
    // Others who can see the playlist, and owners of one that is already public, go straight to
    // the chat picker. Only the owner of a private playlist is asked, since recipients couldn't
    // open the link otherwise.
    if (isOwner && !playlist.is_public) {
      const allowed = await confirmAction({
        title: 'Let people open it?',
        message:
          'To share this playlist, anyone with the link needs to be able to view it. They can listen but not change it.',
        action: 'Allow and share',
      });
      const publish = () => updatePlaylist(playlist.id, { is_public: true });
      // Declining or a failed update stops here, so a link to a private playlist isn't offered.
      // The reload brings in the new public state, and sharing again then skips the question.
      if (!allowed || !(await write('Could not update', publish, { reload: load }))) return;
    }
    setSheet('share');
  }

  async function remove() {
    if (!(await confirmDestructive('Delete this playlist?', 'The tracks are removed too.'))) return;
    // Playback stops after the confirmation but before the delete, so a track doesn't go on
    // playing from a playlist that is being removed. If the delete fails, the screen stays but the
    // music remains stopped.
    player.stop();
    if (await write('Could not delete', () => deletePlaylist(playlist.id))) leave('/music');
  }

  function showMenu() {
    const owners = [
      { label: 'Edit playlist', icon: 'create-outline', onPress: () => setSheet('edit') },
      { label: 'Delete playlist', icon: 'trash-outline', destructive: true, onPress: remove },
    ] as const;
    // Sharing is offered to everyone who can open the screen; editing and deleting are added for
    // the owner.
    menu.show({
      title: playlist.name,
      actions: [
        { label: 'Share to a chat', icon: 'share-outline', onPress: share },
        ...(isOwner ? owners : []),
      ],
    });
  }

  // The add form gets its position from the tracks loaded now, so it depends on the reload after
  // each change. The share sheet and the message that is sent build their text with the same call,
  // so they agree.
  return (
    <>
      <ToolHeader
        title={playlist.name}
        action={{ icon: 'ellipsis-vertical', label: 'Playlist options', onPress: showMenu }}
      />
      <Card
        footer={
          <>
            {isOwner && (
              <Button icon="add" label="Add track" onPress={() => setSheet('add')} style={styles.button} />
            )}
            <Button
              icon="share-outline"
              label="Share"
              kind="secondary"
              onPress={share}
              style={styles.button}
            />
          </>
        }
      >
        <Words kind="large">{playlist.name}</Words>
        {!!playlist.description && <Words tone="muted">{playlist.description}</Words>}
        <Words kind="muted">
          {isOwner
            ? dotted('Your playlist', count, audienceOf(playlist))
            : dotted(`By ${personName(playlist.owner, 'someone')}`, count)}
        </Words>
      </Card>
      <Sheet visible={sheet === 'add'} onClose={close}>
        <AddTrackForm
          playlistId={playlist.id}
          position={nextPosition(tracks)}
          reload={load}
          onClose={close}
        />
      </Sheet>
      <Sheet visible={sheet === 'edit'} onClose={close}>
        <PlaylistForm playlist={playlist} reload={load} onClose={close} />
      </Sheet>
      <ShareToChatSheet
        visible={sheet === 'share'}
        onClose={close}
        title="Share playlist"
        preview={dotted(playlist.name, count)}
        subject={playlistShareText(playlist, tracks)}
        onSend={(chat, id) => sendText(chat, me, playlistShareText(playlist, tracks), id)}
      />
    </>
  );
}

function Tracks({ playlist, tracks, load, player }: PartProps) {
  const isOwner = playlist.owner_id === useMyUserId();
  const menu = useActionSheet();
  const { write } = useWrite();
  // Holds the track itself, not its id; null means the editor is closed.
  const [editing, setEditing] = useState<PlaylistTrackRow | null>(null);

  // Sends the ids of the whole list in their new order, not just the pair that moved. Moving c up
  // in a, b, c sends a, c, b.
  function move(track: PlaylistTrackRow, step: -1 | 1) {
    const order = moved(tracks, track.id, step);
    // Several quick moves each send a complete order, so they must arrive in sequence: an older
    // order landing last would undo the newer one. The list on screen changes at once, and the
    // check on held is there because the load may contain null.
    return write('Could not reorder', () => reorderTracks(order.map(({ id }) => id)), {
      inTurn: true,
      atOnce: () => load.change((held) => held && { ...held, tracks: order }),
    });
  }

  async function remove(track: PlaylistTrackRow) {
    // The key is the track's id, which ties the write to that one track rather than to the list.
    if (await confirmDestructive(`Remove “${track.title}”?`, undefined, 'Remove'))
      await write('Could not remove', () => deleteTrack(track.id), { key: track.id, reload: load });
  }

  function trackMenu(track: PlaylistTrackRow, index: number) {
    const isFile = track.kind === 'file';
    // Entries that don't apply come out as false and are filtered away before the menu is shown.
    // For an owner with three tracks, the first has no "Move up", the last no "Move down", and the
    // middle one has both. A single track has neither.
    const actions: (ActionSheetAction | false)[] = [
      {
        label: isFile ? 'Play' : 'Open link',
        icon: isFile ? 'play' : 'open-outline',
        // Links and files both go through the player; only the label and icon differ here.
        onPress: () => player.play(track),
      },
      isOwner && index > 0 && { label: 'Move up', icon: 'arrow-up', onPress: () => move(track, -1) },
      isOwner &&
        index < tracks.length - 1 && {
          label: 'Move down',
          icon: 'arrow-down',
          onPress: () => move(track, 1),
        },
      isOwner && { label: 'Edit title / artist', icon: 'create-outline', onPress: () => setEditing(track) },
      isOwner && {
        label: 'Remove from playlist',
        icon: 'trash-outline',
        destructive: true,
        onPress: () => remove(track),
      },
    ];
    menu.show({ title: track.title, actions: actions.filter((action) => action !== false) });
  }

  // Comes after the hooks, which have to run even for an empty playlist. Only the owner is told
  // how to add tracks, since no one else has the button.
  if (!tracks.length) {
    const body = isOwner
      ? 'Paste a YouTube, Spotify or SoundCloud link, or upload an audio file.'
      : undefined;
    return <EmptyState icon="musical-notes-outline" title="No tracks yet" body={body} />;
  }
  // Rows are numbered from 1 by their place in the list, so the numbers follow a move at once. The
  // editor sits outside the rows and opens for whichever track was picked from a menu.
  return (
    <>
      <Card padded={false}>
        {tracks.map((track, index) => (
          <TrackRow
            key={track.id}
            track={track}
            number={index + 1}
            player={player}
            onMenu={() => trackMenu(track, index)}
          />
        ))}
      </Card>
      <Words kind="caption" center>
        Links open in their own app. Uploaded files play here.
      </Words>
      <EditorSheet subject={editing} onClose={() => setEditing(null)}>
        {(track) => <EditTrackForm track={track} reload={load} onClose={() => setEditing(null)} />}
      </EditorSheet>
    </>
  );
}

/**
 * Shared by both footer buttons, which split the width evenly; without "Add track", Share fills it
 * alone.
 */
const styles = StyleSheet.create({ button: { flex: 1 } });
