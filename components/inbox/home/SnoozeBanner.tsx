/*
 * Shows until when notifications are snoozed, and offers to end that after a tap and a choice in
 * an alert. The end time comes from the prefs. Ending it goes to the server first and to the prefs
 * second, and the changed prefs then take the banner away.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text } from 'react-native';
import { toast } from '@/components/ui/Toast';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { space, type, useTheme } from '@/lib/look/theme';
import { applyPrefs, usePrefs } from '@/lib/settings/prefs';
import { formatCalendarDate, formatClock } from '@/lib/time/time';
import { snoozeNotifications } from '@/queries/people/users';

/** Reminds of a snooze and ends it. Nothing without one. */
export function SnoozeBanner({ me }: { me: string }) {
  const { scheme } = useTheme();
  const { snooze_until } = usePrefs();
  const until = snooze_until ? new Date(snooze_until) : null;
  // The clock is read on each render, so a date that has passed counts as no snooze even while the
  // prefs still hold it. The hooks stand above this return because they must run on every render.
  if (!until || until.getTime() <= Date.now()) return null;

  const unsnooze = async () => {
    // A null end time is what ends the snooze.
    const { error } = await snoozeNotifications(me, null);
    // After an error the prefs stay untouched, so the banner remains and can be tapped again.
    if (error) toast(friendlyError(error.message), 'error');
    else applyPrefs({ snooze_until: null });
  };
  const [background, color] = scheme === 'dark' ? ['#3A2E12', '#FCD34D'] : ['#FEF3C7', '#92400E'];
  return (
    <Pressable
      accessibilityRole="button"
      onPress={() =>
        showAlert('Snoozed', `Until ${formatCalendarDate(until)} ${formatClock(until)}`, [
          { text: 'Keep', style: 'cancel' },
          { text: 'Unsnooze', onPress: unsnooze },
        ])
      }
      style={[styles.banner, { backgroundColor: background }]}
    >
      <Ionicons name="moon" size={16} color={color} />
      <Text style={[styles.text, { color }]}>Notifications snoozed until {formatClock(until)}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.l,
    paddingVertical: 10,
  },
  text: { ...type.body, flex: 1, fontWeight: '500' },
});
