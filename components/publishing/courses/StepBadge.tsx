/*
 * Draws a fixed-size circle whose content depends on two optional props: done wins over number,
 * and a missing or zero number falls through to the question mark. The badge is hidden from screen
 * readers, so the row around it has to say in words whatever a listener needs.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, View } from 'react-native';
import { Words } from '@/components/ui/display/Words';
import { radius, useSurfaceColors } from '@/lib/look/theme';

/** A lesson's or question's number, a question mark for the quiz, or the tick for what is done. */
export function StepBadge({ number, done }: { number?: number; done?: boolean }) {
  const colors = useSurfaceColors();
  return (
    <View aria-hidden style={[styles.badge, { backgroundColor: done ? colors.success : colors.tint }]}>
      {done || !number ? (
        <Ionicons name={done ? 'checkmark' : 'help'} size={18} color={done ? colors.bg : colors.accent} />
      ) : (
        <Words kind="muted" tone="accent" allowFontScaling={false} style={styles.number}>
          {number}
        </Words>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  badge: { width: 32, height: 32, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  number: { fontWeight: '700' },
});
