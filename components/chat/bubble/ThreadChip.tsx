/*
 * Draws a small button that shows how many replies a thread has and passes a tap to the caller.
 * Its colours come from the card palette for the sender's side, so it matches the bubble it
 * belongs to.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text } from 'react-native';
import { useCardColors } from '@/lib/look/cardColors';
import { type } from '@/lib/look/theme';

/** The way into the thread that began with a message. */
export function ThreadChip({
  count,
  isMine,
  onPress,
}: {
  count: number;
  isMine: boolean;
  onPress: () => void;
}) {
  const { accent, fill } = useCardColors(isMine);
  // One string is both shown and read aloud, so the two cannot drift apart. 1 gives "1 reply", 4
  // gives "4 replies"; 0 would give "0 replies", so hiding an empty chip is up to the caller.
  const label = `${count} ${count === 1 ? 'reply' : 'replies'}`;
  return (
    <Pressable
      onPress={onPress}
      accessibilityRole="button"
      accessibilityLabel={label}
      style={[styles.chip, { backgroundColor: fill }]}
    >
      <Ionicons name="chatbubbles-outline" size={14} color={accent} />
      <Text style={[styles.label, { color: accent }]}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 5,
    borderRadius: 12,
    marginHorizontal: 8,
    marginBottom: 8,
    paddingHorizontal: 10,
    paddingVertical: 4,
  },
  label: { ...type.caption, fontWeight: '600' },
});
