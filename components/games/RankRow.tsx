/*
 * Draws one leaderboard entry as a row: rank and avatar in front, name as the title, the win
 * record at the end. The rank comes from the caller and is not worked out here, so the list must
 * already be in order. A press hands the entry's `user_id` to `openPerson`.
 */
import { StyleSheet, View } from 'react-native';
import { openPerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { Row } from '@/components/ui/Row';
import { useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import type { LeaderboardEntry } from '@/queries/games/matches';
import { recordOf } from './words';

/**
 * Last rank shown in the accent tone: 1, 2 and 3 stand out, 4 and below are muted.
 */
const PODIUM = 3;

/** A player on a leaderboard. `detailed` adds their handle and best score. */
export function RankRow(props: {
  entry: LeaderboardEntry;
  rank: number;
  isMine?: boolean;
  /**
   * Each extra also needs its data. An empty handle leaves the subtitle null, while the best score
   * is tested against null, so a best of 0 still reads “Best 0”.
   */
  detailed?: boolean;
}) {
  const { entry, rank, isMine, detailed } = props;
  const colors = useSurfaceColors();
  const name = personName(entry, 'Player');
  // The marked title serves both the screen and the accessibility label, so a screen reader hears
  // “2. Ana (you), …” as well.
  const title = isMine ? `${name} (you)` : name;
  return (
    <Row
      title={title}
      subtitle={detailed && entry.handle ? `@${entry.handle}` : null}
      accessibilityLabel={`${rank}. ${title}, ${recordOf(entry)}`}
      titleLines={isMine ? 2 : 1}
      subtitleLines={1}
      leading={
        <Line>
          <Words kind="title" tone={rank <= PODIUM ? 'accent' : 'muted'} style={styles.rank}>
            {rank}
          </Words>
          <Avatar url={entry.avatar_url} name={name} size={36} />
        </Line>
      }
      accessory={
        <View style={styles.figures}>
          <Words style={styles.record}>{recordOf(entry)}</Words>
          {detailed && entry.best_score !== null && <Words kind="caption">Best {entry.best_score}</Words>}
        </View>
      }
      onPress={() => openPerson(entry.user_id)}
      style={isMine && { backgroundColor: colors.tint }}
    />
  );
}

/**
 * Tabular figures give all digits the same width, so the records of neighbouring rows line up.
 */
const styles = StyleSheet.create({
  rank: { minWidth: 20 },
  figures: { alignItems: 'flex-end' },
  record: { fontWeight: '600', fontVariant: ['tabular-nums'] },
});
