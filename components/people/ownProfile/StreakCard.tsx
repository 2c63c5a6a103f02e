/*
 * Draws a card with the current and the best message streak. The stored row first decides whether
 * there is anything to show; `streakNow` then turns it into the numbers for display, from which
 * colour, title and advice follow.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, View } from 'react-native';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { useLoad } from '@/components/ui/load/useLoad';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { getStreak } from '@/queries/people/streaks';
import { streakNow } from './streakNow';

/** On how many days in a row I have written. Nothing for who never has, or while it can't be read. */
export function StreakCard({ me }: { me: string }) {
  // Both hooks stand above the early return, since React needs the same hooks on every render.
  const colors = useSurfaceColors();
  const row = useLoad(['streak', me], () => getStreak(me)).data;
  // One of the two numbers is enough. A row with 0 current and 12 longest days still gets its
  // card.
  if (!row?.current_days && !row?.longest_days) return null;
  const { days, best, doneToday } = streakNow(row);
  // The card is read out as one image with one label, so the numbers have to be repeated there.
  return (
    <View
      accessible
      role="img"
      accessibilityLabel={`Message streak: ${countOf(days, 'day')}. Best ${best}.`}
      style={[styles.card, { backgroundColor: colors.warningTint }]}
    >
      <Ionicons name="flame" size={30} color={days ? colors.warning : colors.muted} />
      <Column gap="xs" grow>
        <Words kind="title">
          {days ? `${days}-day streak` : 'Streak ended'}
          <Words kind="muted" style={styles.best}>{`  ·  Best ${countOf(best, 'day')}`}</Words>
        </Words>
        <Words kind="muted">
          {!days
            ? 'Send a message today to start a new streak.'
            : doneToday
              ? 'You messaged today. Come back tomorrow to keep it going.'
              : 'Send a message today to keep your streak going.'}
        </Words>
      </Column>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    marginTop: space.l,
    padding: 14,
    borderRadius: radius.m,
  },
  best: { fontWeight: '400' },
});
