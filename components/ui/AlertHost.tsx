/*
 * Draws the first entry of the alert queue as a dialog. The queue lives outside React: the host
 * subscribes to it, and presses on buttons or a dismissal of the layer are handed back to the
 * queue's functions with the alert they concern. Each alert gets a card of its own, which springs
 * in unless motion is reduced.
 */
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { Animated, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { DialogButton, DialogCard, DialogLayer } from '@/components/ui/Dialog';
import {
  alertQueue,
  arrangeButtons,
  closeAlert,
  dismissAlert,
  labelOf,
  type QueuedAlert,
} from '@/lib/feedback/alerts';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { space, type, useSurfaceColors, useTheme } from '@/lib/look/theme';

/** Shows the queued alerts one at a time. Mounted once, around the whole app. */
export function WebAlertHost() {
  // React compares snapshots by identity, so current must return the same array until the queue
  // changes. An empty queue gives undefined here.
  const current = useSyncExternalStore(alertQueue.subscribe, alertQueue.current, alertQueue.current)[0];
  // The dialog keeps its text while it fades out.
  const last = useRef<QueuedAlert>(undefined);
  if (current) last.current = current;
  // When A closes with nothing behind it, current is undefined and shown is still A; with B behind
  // it, shown is B at once.
  const shown = current ?? last.current;

  // The effect only returns clear as its cleanup, so the queue is emptied when the host unmounts,
  // not when it mounts.
  useEffect(() => alertQueue.clear, []);

  // The id as key gives the next alert a fresh card, whose entry value starts over. While the last
  // one fades out, current is undefined and a dismissal does nothing.
  return (
    <DialogLayer visible={!!current} onDismiss={() => current && dismissAlert(current)}>
      {shown && <AlertCard key={shown.id} alert={shown} />}
    </DialogLayer>
  );
}

function AlertCard({ alert }: { alert: QueuedAlert }) {
  const colors = useSurfaceColors();
  const { reduceMotion } = useTheme();
  const { height } = useWindowDimensions();
  // Starting at 1 shows the card at full size and opacity from its first frame.
  const [entry] = useState(() => new Animated.Value(reduceMotion ? 1 : 0));
  const { stacked, buttons } = arrangeButtons(alert.buttons);

  useEffect(() => {
    if (reduceMotion) return;
    const spring = Animated.spring(entry, {
      toValue: 1,
      friction: 8,
      tension: 140,
      useNativeDriver: NATIVE_DRIVER,
    });
    spring.start();
    return () => spring.stop();
  }, [entry, reduceMotion]);

  // One value drives opacity and scale: at 0.5 the scale is 0.96. The range is not clamped, so an
  // overshoot to 1.05 gives 1.004.
  const scale = entry.interpolate({ inputRange: [0, 1], outputRange: [0.92, 1] });
  const row = buttons.map(({ button, kind }, index) => (
    <DialogButton
      key={index}
      label={labelOf(button)}
      kind={kind}
      onPress={() => closeAlert(alert, button.onPress)}
      style={!stacked && styles.share}
    />
  ));

  // Long content scrolls within a share of the window, with a floor for low windows. At a height
  // of 800 the message gets up to 360, or 240 above stacked buttons; at 300 the stacked case would
  // give 90, so 120 applies.
  return (
    <Animated.View style={[styles.entry, { opacity: entry, transform: [{ scale }] }]}>
      <DialogCard>
        <View accessibilityRole="alert" style={styles.text}>
          {alert.title !== '' && (
            <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
              {alert.title}
            </Text>
          )}
          {alert.message && (
            <ScrollView
              style={{ maxHeight: Math.max(120, height * (stacked ? 0.3 : 0.45)), flexGrow: 0 }}
              showsVerticalScrollIndicator={false}
            >
              <Text
                selectable={false}
                style={[type.body, { color: alert.title ? colors.subtle : colors.text }]}
              >
                {alert.message}
              </Text>
            </ScrollView>
          )}
        </View>
        {stacked ? (
          <ScrollView
            style={{ maxHeight: Math.max(200, height * 0.45), flexGrow: 0 }}
            contentContainerStyle={styles.stack}
          >
            {row}
          </ScrollView>
        ) : (
          <View style={styles.row}>{row}</View>
        )}
      </DialogCard>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  entry: { width: '100%', alignItems: 'center' },
  text: { gap: space.s, marginBottom: space.l + 2 },
  title: { ...type.title, fontWeight: '700' },
  stack: { gap: space.s },
  row: { flexDirection: 'row', gap: 10 },
  share: { flex: 1 },
});
