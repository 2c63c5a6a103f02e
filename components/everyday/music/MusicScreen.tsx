import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Card } from '@/components/ui/display/Card';
import { Divider, Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { IconButton } from '@/components/ui/IconButton';
import { ToolHeader, ToolPage } from '@/components/ui/load/ToolPage';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { openLink } from '@/lib/navigation/links';
import { dotted } from '@/lib/text/words';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import {
  clearNowPlaying,
  getMyNowPlaying,
  listFriendsNowPlaying,
  listMyPlaylists,
  type NowPlayingRow,
  setNowPlayingVisible,
} from '@/queries/everyday/music';
import { NewPlaylistSheet } from './PlaylistForms';
import { audienceOf, trackCount } from './tracks';

/**
 * The three requests run side by side, and if one is rejected the whole load fails. The page
 * therefore shows either everything or its error, never a partial result.
 */
async function readMusic(me: string) {
  const [playlists, playing, friends] = await Promise.all([
    listMyPlaylists(me),
    getMyNowPlaying(me),
    listFriendsNowPlaying(me),
  ]);
  return { playlists, playing, friends };
}

/**
 * Derived from the reader, so a field added there reaches the parts below without a second
 * definition.
 */
type Music = Awaited<ReturnType<typeof readMusic>>;

export function MusicScreen() {
  // The id is empty while nobody is signed in. The load is switched off for that time, so no query
  // runs with an empty user id.
  const me = useMyUserId() ?? '';
  const router = useRouter();
  const music = useLoad(['music', me], () => readMusic(me), { enabled: !!me });
  const [creating, setCreating] = useState(false);
  const open = (id: string) => router.push(`/music/${id}`);

  return (
    <Screen>
      <ToolHeader action={{ icon: 'add', label: 'New playlist', onPress: () => setCreating(true) }} />
      <ToolPage load={music} failure="Could not load your music">
        {({ playlists, playing, friends }) => (
          <>
            <NowPlaying me={me} playing={playing} music={music} />
            {friends.length > 0 && <Friends friends={friends} />}
            <SectionLabel>My playlists</SectionLabel>
            {playlists.map((playlist) => (
              <Card key={playlist.id} padded={false}>
                <Row
                  icon="list"
                  oneLine
                  title={playlist.name}
                  subtitle={dotted(trackCount(playlist.track_count), audienceOf(playlist))}
                  onPress={() => open(playlist.id)}
                />
              </Card>
            ))}
            {!playlists.length && (
              <EmptyState
                icon="musical-notes-outline"
                title="No playlists yet"
                body="Collect songs as YouTube, Spotify or SoundCloud links, or upload your own audio files."
                action="New playlist"
                onAction={() => setCreating(true)}
              />
            )}
          </>
        )}
      </ToolPage>
      <NewPlaylistSheet visible={creating} onClose={() => setCreating(false)} onCreated={open} />
    </Screen>
  );
}

/**
 * Both actions here show their result before the server has answered, by way of the show helper.
 */
function NowPlaying({
  me,
  playing,
  music,
}: {
  me: string;
  /**
   * Null when there is no row for me yet. A row can also exist without a track, as after clearing,
   * and then it still carries the visible setting.
   */
  playing: NowPlayingRow | null;
  music: Load<Music>;
}) {
  const router = useRouter();
  const { write } = useWrite();
  // Lists just the track fields, so clearing the track leaves the sharing choice as it was.
  const nothing = { track_url: null, title: null, artist: null };
  // Returns a function, since atOnce is called later by the write. The order of the spreads
  // matters: blank defaults first, then what is held, then the change. With no row yet, switching
  // sharing on gives a row with visible true and no track. With a track held, clearing nulls the
  // three track fields and keeps visible.
  const show = (part: Partial<NowPlayingRow>) => () =>
    music.change((held) => ({
      ...held,
      playing: { user_id: me, updated_at: '', visible: false, ...nothing, ...held.playing, ...part },
    }));
  const clear = () =>
    write('Could not clear', () => clearNowPlaying(me), { key: 'clear', atOnce: show(nothing) });
  // The switch can be flipped again before the first write is done. The last flip has to win, so
  // on followed by off must end as off, which is why these writes go in turn.
  const toggleVisible = (visible: boolean) =>
    write('Could not save', () => setNowPlayingVisible(visible), { inTurn: true, atOnce: show({ visible }) });

  // The card depends on the track link, not on the row: a row without a link shows the idle hint.
  // The switch stays in both cases, so sharing can be set before anything has been played.
  return (
    <Card padded={false}>
      <Words kind="muted" style={styles.caption}>
        Now playing
      </Words>
      {playing?.track_url ? (
        <Row
          icon="musical-notes"
          oneLine
          title={playing.title || 'Untitled'}
          subtitle={dotted(playing.artist, formatInboxTime(playing.updated_at))}
          onPress={() => openLink(playing.track_url!, router)}
          actions={<IconButton icon="close-circle" label="Clear now playing" onPress={clear} />}
        />
      ) : (
        <Line gap="m" style={styles.idle}>
          <Cover icon="musical-notes" size={34} />
          <Words tone="muted" style={styles.hint}>
            Play a track from a playlist and it shows here.
          </Words>
        </Line>
      )}
      <Divider />
      <Row
        title="Show friends what I'm playing"
        accessibilityLabel="Show friends what I'm playing"
        subtitle="Friends means people you follow, have in your contacts or have messaged. Off by default."
        on={!!playing?.visible}
        onChange={toggleVisible}
      />
    </Card>
  );
}

/**
 * The caller renders this only for a non-empty list, so the heading never stands alone. A friend's
 * track without a title reads "Something", and one without a usable name reads "Friend".
 */
function Friends({ friends }: Pick<Music, 'friends'>) {
  const router = useRouter();
  const colors = useSurfaceColors();
  return (
    <>
      <SectionLabel>Friends listening</SectionLabel>
      <Card padded={false}>
        {friends.map(({ user_id, user, title, artist, updated_at, track_url }) => (
          <Row
            key={user_id}
            oneLine
            leading={<Avatar url={user?.avatar_url} name={personName(user, 'Friend')} size={38} />}
            title={personName(user, 'Friend')}
            subtitle={`🎵 ${dotted(title || 'Something', artist, formatInboxTime(updated_at))}`}
            accessory={<Ionicons name="open-outline" size={18} color={colors.faint} />}
            onPress={() => openLink(track_url ?? '', router)}
          />
        ))}
      </Card>
    </>
  );
}

/**
 * The hint takes the width left beside the cover, so that its text wraps inside the card.
 */
const styles = StyleSheet.create({
  caption: { marginHorizontal: space.l, marginTop: space.m },
  idle: { paddingHorizontal: space.l, paddingVertical: space.m },
  hint: { flex: 1 },
});
