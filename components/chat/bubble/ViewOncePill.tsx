import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text } from 'react-native';
import { useCardColors } from '@/lib/look/cardColors';
import { type } from '@/lib/look/theme';
import type { MessageRow } from '@/queries/chat/messages';

/** In a group the sender learns how many have looked, in a direct message that it was seen. */
function viewOnceText(message: MessageRow, countsOpenings: boolean): string {
  const { media_type, viewed_at, view_once_opens: opens } = message;
  const isVideo = media_type === 'video';
  if (!viewed_at) return isVideo ? 'Tap to view video once' : 'Tap to view once';
  if (countsOpenings && opens != null) return `Opened by ${opens}`;
  return isVideo ? 'Video viewed' : 'Photo viewed';
}

/** In place of a photo or video that can be looked at once. */
export function ViewOncePill(props: {
  message: MessageRow;
  isMine: boolean;
  countsOpenings: boolean;
  onPress: () => void;
  onLongPress: () => void;
  delayLongPress: number;
}) {
  const { message, isMine, countsOpenings, onPress, ...hold } = props;
  const colors = useCardColors(isMine);
  const text = viewOnceText(message, countsOpenings);
  const isOver = !!message.viewed_at;
  return (
    <Pressable
      {...hold}
      // The bubble's own taps react, which is not meant here.
      onPress={isOver ? undefined : onPress}
      accessibilityRole="button"
      accessibilityLabel={text}
      aria-disabled={isOver}
      style={({ pressed }) => [styles.pill, pressed && !isOver && { opacity: 0.6 }]}
    >
      <Ionicons
        name={isOver ? 'eye-off-outline' : 'flame'}
        size={20}
        color={isOver ? colors.muted : colors.accent}
      />
      <Text style={[styles.text, { color: isOver ? colors.muted : colors.text }]}>{text}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    paddingHorizontal: 12,
    paddingTop: 10,
    paddingBottom: 4,
  },
  text: { ...type.body, fontWeight: '600' },
});
