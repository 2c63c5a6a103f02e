/*
 * Shows a suspended person why and until when the account is closed to them, and what they can
 * still do: appeal by email, read the rules or sign out. Reason and end come from the parent, and
 * nothing here lifts the suspension. The only state is whether the rules are open and whether a
 * sign-out is under way.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { LegalOverlay } from '@/components/account/legal/LegalOverlay';
import { GateWindow } from '@/components/shell/gates/GateWindow';
import { Button } from '@/components/ui/Button';
import { Words } from '@/components/ui/display/Words';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { SUPPORT_EMAIL } from '@/lib/backend/config';
import { touch } from '@/lib/look/a11y';
import { space, theme, type } from '@/lib/look/theme';
import { openOutside } from '@/lib/navigation/links';
import { signOut } from '@/services/account/account';

/**
 * Both may be missing. A reason that is absent or only spaces gives way to a general sentence.
 */
type Props = { reason?: string | null; until?: string | null };

/** When the suspension ends, in words. An end that cannot be read counts as none. */
function suspensionEnd(until?: string | null): string {
  // NaN stands in for a missing end because new Date(null) is a valid date, the Unix epoch, and
  // would be shown as the end. With NaN the date is invalid and the check below catches it, as it
  // does text that cannot be parsed.
  const end = new Date(until ?? Number.NaN);
  if (Number.isNaN(end.getTime())) return 'This suspension has no end date.';
  // An undefined locale means the device's own, and the time is given in the device's zone: an end
  // at 22:00 UTC reads as midnight of the next day in UTC+2.
  const date = end.toLocaleString(undefined, {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });
  return `The suspension ends on ${date}.`;
}

/**
 * The subject has to be encoded, as a space or colon in it doesn't belong raw in a query; "Appeal:
 * suspended" becomes "Appeal%3A%20suspended".
 */
const writeAppeal = () =>
  openOutside(`mailto:${SUPPORT_EMAIL}?subject=${encodeURIComponent('Appeal: suspended account')}`);

/** Stands in front of everything while the signed-in account is suspended. */
export default function SuspendedScreen({ reason, until }: Props) {
  // The overlay this opens is rendered inside GateWindow. That is a native modal, so an overlay
  // placed outside it would lie underneath and stay out of sight.
  const [reading, setReading] = useState(false);
  // The button shows busy while the sign-out runs; if it fails, write has the message to go with
  // it.
  const { write, busy } = useWrite();
  return (
    <GateWindow>
      <Screen scroll top width={480} style={styles.page}>
        <Ionicons name="ban" size={64} color={theme.danger} />
        <Text accessibilityRole="header" style={styles.title}>
          Account suspended
        </Text>
        <Text style={styles.reason}>
          {reason?.trim() ? reason : 'Your account has been suspended for breaking our Community Guidelines.'}
        </Text>
        <Words kind="muted" style={styles.text}>
          {suspensionEnd(until)}
        </Words>
        <Words kind="muted" style={styles.text}>
          If you think this is a mistake, you can appeal within 30 days by emailing{' '}
          <Text accessibilityRole="link" style={styles.link} onPress={writeAppeal}>
            {SUPPORT_EMAIL}
          </Text>{' '}
          from the email address on your account. To get a copy of your data or to delete your account while
          it is suspended, email us the same way.
        </Words>
        <Pressable accessibilityRole="link" hitSlop={touch(8)} onPress={() => setReading(true)}>
          <Text style={[styles.text, styles.link]}>How suspensions and appeals work</Text>
        </Pressable>
        <Button
          kind="secondary"
          label="Sign out"
          busy={busy}
          onPress={() => write('Could not sign out', () => signOut())}
          style={styles.button}
        />
      </Screen>
      {reading && <LegalOverlay slug="enforcement" onClose={() => setReading(false)} />}
    </GateWindow>
  );
}

/**
 * The link style sets no size of its own: in the appeal it inherits from the surrounding text, and
 * below it is combined with the text style.
 */
const styles = StyleSheet.create({
  page: { alignItems: 'center', justifyContent: 'center', gap: space.l, padding: space.xl },
  title: { ...type.large, fontWeight: '700', color: theme.white, textAlign: 'center' },
  reason: { ...type.row, color: theme.white, textAlign: 'center' },
  text: { ...type.body, textAlign: 'center' },
  link: { color: theme.teal, fontWeight: '600' },
  button: { minWidth: 200, marginTop: space.s },
});
