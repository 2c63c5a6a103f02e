import { memo } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { useTheme } from '@/lib/theme';
import { MessageBubble, type MessageBubbleProps } from './MessageBubble';

/** The full-width row around a bubble; in selection mode a tap anywhere on it selects. */
export const ChatMessageRow = memo(function ChatMessageRow(
  props: MessageBubbleProps & { selecting: boolean; isSelected: boolean; onSelect: (id: string) => void },
) {
  const { selecting, isSelected, onSelect, ...bubble } = props;
  const theme = useTheme();
  return (
    <Pressable
      disabled={!selecting}
      onPress={() => onSelect(bubble.message.id)}
      style={isSelected && [styles.selected, { backgroundColor: `${theme.purple}22` }]}
      accessibilityState={selecting ? { selected: isSelected } : undefined}
    >
      <MessageBubble {...bubble} />
    </Pressable>
  );
});

const styles = StyleSheet.create({ selected: { borderRadius: 8 } });
