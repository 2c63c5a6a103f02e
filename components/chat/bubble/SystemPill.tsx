/*
 * Draws a small centred pill with an icon and a line of text, coloured from the current theme. The
 * component keeps no state: the caller supplies the wording, says whether it concerns a call, and
 * handles the long press.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text } from 'react-native';
import { a11yHint } from '@/lib/look/a11y';
import { useTheme } from '@/lib/look/theme';

/** What the app itself says in a chat: who joined, a call that was missed. */
export function SystemPill(props: {
  text: string;
  isCall: boolean;
  onLongPress: () => void;
  delayLongPress: number;
}) {
  // What is left in `hold` is exactly `onLongPress` and `delayLongPress`, which go straight to the
  // Pressable. No `onPress` is set, so a plain tap does nothing.
  const { text, isCall, ...hold } = props;
  const theme = useTheme();
  return (
    <Pressable
      {...hold}
      accessibilityHint={a11yHint('Hold to react')}
      style={[styles.pill, { backgroundColor: theme.surfaceElevated, borderColor: theme.divider }]}
    >
      <Ionicons
        name={isCall ? 'call-outline' : 'information-circle-outline'}
        size={13}
        color={theme.textMuted}
      />
      <Text style={[styles.text, { color: theme.textMuted }]}>{text}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  pill: {
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    maxWidth: '86%',
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 14,
    paddingHorizontal: 12,
    paddingVertical: 5,
    marginVertical: 6,
  },
  text: { fontSize: 12.5, lineHeight: 17, flexShrink: 1, textAlign: 'center' },
});
