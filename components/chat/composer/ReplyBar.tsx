import { Ionicons } from '@expo/vector-icons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { touch } from '@/lib/a11y';
import { useTheme } from '@/lib/theme';
import type { ChatMessage } from '../chatStore';

/** Above the field: the message that is being answered or edited. */
export function ReplyBar(props: { message: ChatMessage; isEdit: boolean; onClose: () => void }) {
  const { message, isEdit, onClose } = props;
  const theme = useTheme();
  const name = message.users?.display_name || message.users?.username || 'message';
  return (
    <View style={[styles.bar, { borderLeftColor: theme.purple }]}>
      <Ionicons name={isEdit ? 'pencil' : 'arrow-undo'} size={17} color={theme.purple} />
      <View style={styles.texts}>
        <Text style={[styles.title, { color: theme.purple }]} numberOfLines={1}>
          {isEdit ? 'Editing message' : `Replying to ${name}`}
        </Text>
        <Text style={[styles.text, { color: theme.textMuted }]} numberOfLines={1}>
          {message.content || 'Photo'}
        </Text>
      </View>
      <Pressable onPress={onClose} hitSlop={touch(10)} accessibilityRole="button" accessibilityLabel="Cancel">
        <Ionicons name="close" size={20} color={theme.textMuted} />
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    borderLeftWidth: 3,
    marginHorizontal: 12,
    marginTop: 8,
    paddingHorizontal: 10,
    paddingVertical: 4,
  },
  texts: { flex: 1 },
  title: { fontSize: 13, fontWeight: '700' },
  text: { fontSize: 13 },
});
