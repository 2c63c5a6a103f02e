/*
 * Loads the signed-in person's unseen warnings once, on mount, and shows them together in one
 * dialog. The dialog needs a turn from useTurn, which it shares with other overlays, and it stays
 * hidden during a call. Confirming reports the warnings as seen and empties the list, which also
 * ends the request for a turn.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { LegalOverlay } from '@/components/account/legal/LegalOverlay';
import { DialogButton, DialogCard, DialogLayer } from '@/components/ui/Dialog';
import { useDockSession } from '@/lib/calls/callDock';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { useTurn } from '@/lib/tips/pageTips';
import { myUserId } from '@/lib/user/session';
import { acknowledgeWarnings, listUnseenWarnings, type Warning } from '@/queries/settings/safety';

/** Warnings from the team. They stay until the person has confirmed them. */
export function ModerationNotice() {
  const colors = useSurfaceColors();
  const { session } = useDockSession();
  const [warnings, setWarnings] = useState<Warning[]>([]);
  // While the guidelines are open the dialog steps aside. The warnings stay in state, so closing
  // the guidelines brings it back.
  const [reading, setReading] = useState(false);
  // Remembers that the dialog has been on screen at least once.
  const [shown, setShown] = useState(false);
  // A call that is already running keeps the dialog from asking for a turn. Once it has been
  // shown, the request stands in spite of a call: with one warning, shown true and a session, this
  // still asks, but visible is false until the call ends.
  const myTurn = useTurn('warning', warnings.length > 0 && (shown || !session));
  const visible = myTurn && !session;

  useEffect(() => {
    let gone = false;
    const load = async () => {
      // With nobody signed in there is nothing to ask for, and the list stays empty.
      const me = await myUserId();
      const unseen = me ? await listUnseenWarnings(me) : [];
      // The answer may come after the component has gone; the flag set in the cleanup drops it.
      if (!gone) setWarnings(unseen);
    };
    // A warning that was not read, or not confirmed, comes at the next start.
    load().catch(() => {});
    return () => {
      gone = true;
    };
  }, []);
  useEffect(() => {
    if (visible) setShown(true); // a call that comes now hides it without giving up its turn
  }, [visible]);

  // Handles the button and the dismissal alike. It doesn't wait for the server, so the dialog
  // closes at once even when offline.
  const close = () => {
    // When this does not arrive, they are shown again at the next start.
    acknowledgeWarnings(warnings.map(({ id }) => id)).then(undefined, () => {});
    // The ids were collected above, before the list is emptied.
    setWarnings([]);
  };

  return (
    <>
      <DialogLayer visible={visible && !reading} onDismiss={close} sticky>
        <DialogCard style={styles.card}>
          <View style={styles.badge}>
            <Ionicons name="warning" size={30} color={theme.white} />
          </View>
          <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
            A warning from the Vantiro team
          </Text>
          <ScrollView style={styles.reasons}>
            {warnings.map(({ id, reason }) => (
              <Text key={id} style={[styles.reason, { color: colors.subtle }]}>
                {reason?.trim() || 'Something on your account broke our Community Guidelines.'}
              </Text>
            ))}
            <Text style={[type.small, { color: colors.muted }]}>
              Please keep to the Community Guidelines. If it happens again, your account may be suspended or
              closed.
            </Text>
          </ScrollView>
          <DialogButton label="Read the Community Guidelines" onPress={() => setReading(true)} />
          <DialogButton kind="primary" label="I understand" onPress={close} />
        </DialogCard>
      </DialogLayer>
      {reading && <LegalOverlay slug="guidelines" onClose={() => setReading(false)} />}
    </>
  );
}

const styles = StyleSheet.create({
  card: { gap: space.m },
  badge: {
    width: 56,
    height: 56,
    borderRadius: radius.full,
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#F59E0B',
  },
  title: { ...type.title, fontWeight: '700', textAlign: 'center' },
  reasons: { maxHeight: 260, flexGrow: 0 },
  reason: { ...type.body, marginBottom: space.s },
});
