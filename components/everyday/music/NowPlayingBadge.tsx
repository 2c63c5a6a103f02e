/*
 * A small pill for a profile that names the track its person is playing and opens it when pressed.
 * It loads by user id and renders nothing until there is a recent track with a link. Loading and
 * failing look the same as not playing, so the profile around it needs no special case.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { Pressable, StyleSheet, Text } from 'react-native';
import { useLoad } from '@/components/ui/load/useLoad';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { openLink } from '@/lib/navigation/links';
import { dotted } from '@/lib/text/words';
import { getNowPlaying } from '@/queries/everyday/music';

/**
 * Twelve hours in milliseconds, 43,200,000.
 */
const FRESH_MS = 12 * 3_600_000;

/** On a profile: what the person is listening to. Nothing when they don't show it, or it can't be read. */
export function NowPlayingBadge({ userId }: { userId: string }) {
  const colors = useSurfaceColors();
  const router = useRouter();
  const { data: playing } = useLoad(['now-playing', userId], () => getNowPlaying(userId));
  // A track updated 11 hours ago is shown; at exactly 12 hours it is gone. The age is worked out
  // at render and no timer runs, so a pill already on screen stays until something renders it
  // again.
  if (!playing?.track_url || Date.now() - Date.parse(playing.updated_at) >= FRESH_MS) return null;
  // Taken out after the check so that the link is known to be present inside the press handler
  // too. Title and artist may still be missing: with only an artist, the label reads "Listening to
  // music by" and the name.
  const { title, artist, track_url } = playing;

  return (
    <Pressable
      role="link"
      aria-label={`Listening to ${title || 'music'}${artist ? ` by ${artist}` : ''}`}
      onPress={() => openLink(track_url, router)}
      style={[styles.pill, { backgroundColor: colors.tint }]}
    >
      <Ionicons name="musical-notes" size={16} color={colors.accent} />
      <Text numberOfLines={1} style={[styles.text, { color: colors.accent }]}>
        {dotted(title || 'Listening to music', artist)}
      </Text>
    </Pressable>
  );
}

/**
 * The width limit and the shrinking text work together: a long title is cut to one line instead of
 * pushing the pill past the profile's edges.
 */
const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    gap: space.s,
    maxWidth: '90%',
    marginTop: space.m,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.full,
  },
  text: { ...type.small, flexShrink: 1, fontWeight: '600' },
});
