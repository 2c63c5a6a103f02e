/*
 * Places up to two round buttons over the lower right of the list. One scrolls to the newest
 * message and appears when the list is away from its end; the other jumps to an unseen mention and
 * appears while there are some. Both reach the list through the store at the moment of the press,
 * so a press does nothing when no list is registered.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { a11yHint, touch } from '@/lib/look/a11y';
import { theme as palette, textOn, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { useUnseenMentions } from './useUnseenMentions';

const EDGE = 12;
/**
 * How far the mention button moves up when the scroll button is below it. That one spans 12 to 54
 * from the bottom, and the mention button then starts at 66, which leaves a gap of 12. Changing
 * the button height means changing this too.
 */
const STEP = 54;

/** Over the lower end of the list: the way back to the newest message, and to those that call me. */
export function ListButtons() {
  const chat = useChatStore();
  const atBottom = useChat((state) => state.atBottom);
  const newCount = useChat((state) => state.newCount);
  const unseen = useUnseenMentions();
  // Goes to the first entry of the list and does nothing when it is empty.
  const jump = () => unseen[0] && chat.getState().list?.jumpTo(unseen[0]);
  return (
    <>
      {!atBottom && <ScrollButton count={newCount} onPress={() => chat.getState().list?.scrollToNewest()} />}
      <MentionJumpButton count={unseen.length} bottom={atBottom ? EDGE : EDGE + STEP} onPress={jump} />
    </>
  );
}

function ScrollButton({ count, onPress }: { count: number; onPress: () => void }) {
  const theme = useTheme();
  // New messages turn the plain circle into a purple pill with a text; without them it is only an
  // arrow.
  const hasNew = count > 0;
  const label = `${count} new ${count === 1 ? 'message' : 'messages'}`;
  // The text and the icon share this colour, which has to stay readable on the purple background.
  const color = hasNew ? textOn(theme.purple) : theme.textMuted;
  return (
    <Pressable
      onPress={onPress}
      hitSlop={touch(4)}
      accessibilityRole="button"
      accessibilityLabel={hasNew ? label : 'Scroll to the newest message'}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: hasNew ? theme.purple : theme.surfaceElevated, borderColor: theme.divider },
        hasNew && styles.pill,
        pressed && { opacity: 0.8 },
      ]}
    >
      {hasNew && (
        <Text
          style={[styles.label, { color }]}
        >{`${count} new ${count === 1 ? 'message' : 'messages'}`}</Text>
      )}
      <Ionicons name={hasNew ? 'arrow-down' : 'chevron-down'} size={hasNew ? 17 : 22} color={color} />
    </Pressable>
  );
}

/** "@" with the number of messages that call me and that I haven't looked at. */
function MentionJumpButton(props: { count: number; bottom: number; onPress: () => void }) {
  const { count, bottom, onPress } = props;
  const theme = useTheme();
  const colors = useSurfaceColors();
  // From 100 on the badge shows "99+", while the accessibility label still gives the exact number.
  if (count <= 0) return null;
  return (
    <Pressable
      onPress={onPress}
      hitSlop={touch(4)}
      accessibilityRole="button"
      accessibilityLabel={count === 1 ? '1 unread mention' : `${count} unread mentions`}
      accessibilityHint={a11yHint('Shows the next message that mentions you')}
      style={({ pressed }) => [
        styles.button,
        { bottom, backgroundColor: theme.surfaceElevated, borderColor: theme.divider },
        pressed && { opacity: 0.8 },
      ]}
    >
      <Text style={[styles.at, { color: colors.accent }]}>@</Text>
      <View style={[styles.badge, { backgroundColor: theme.purple }]}>
        <Text style={styles.count}>{count > 99 ? '99+' : count}</Text>
      </View>
    </Pressable>
  );
}

/**
 * `button` is shared by both buttons, and the mention button overrides its `bottom` by coming
 * later in the style array. `pill` adds padding at the sides but keeps the height of 42, so the
 * spacing between the buttons holds in either form.
 */
const styles = StyleSheet.create({
  button: {
    position: 'absolute',
    right: EDGE,
    bottom: EDGE,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minWidth: 42,
    height: 42,
    borderRadius: 21,
    borderWidth: StyleSheet.hairlineWidth,
    boxShadow: '0 2px 8px rgba(0,0,0,0.16)',
  },
  pill: { paddingHorizontal: 16, borderWidth: 0 },
  label: { ...type.small, fontWeight: '700' },
  at: { ...type.title, fontWeight: '700' },
  badge: {
    position: 'absolute',
    top: -6,
    right: -4,
    minWidth: 19,
    height: 19,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 5,
  },
  count: { fontSize: 11, lineHeight: 14, fontWeight: '700', color: palette.white },
});
