/*
 * Draws the strip above the message field that says what is being written about. `ReplyBar` reads
 * `replyTo` from the chat store, shows that message in one line and ends the reply by setting it
 * back to null. `ComposerBar` holds the shared layout and no state, so other bars can fill it with
 * their own texts and buttons.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { IconButton } from '@/components/ui/IconButton';
import { useEscape } from '@/components/ui/useEscape';
import { messageLine } from '@/lib/chat/messageLine';
import type { IconName } from '@/lib/look/icons';
import { type, useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';

/** Above the field: the message that is being answered. */
export function ReplyBar() {
  const chat = useChatStore();
  const me = useChat((state) => state.me);
  const message = useChat((state) => state.replyTo);
  const cancel = () => chat.setState({ replyTo: null });
  // Called before the early return to keep the hook order the same on every render; the flag tells
  // whether there is a reply to cancel.
  useEscape(cancel, !!message);
  if (!message) return null;
  const { users, sender_id } = message;
  // The sender's id decides, so an answer to one's own message reads "Replying to You".
  const name = sender_id === me ? 'You' : personName(users);
  return (
    <ComposerBar icon="arrow-undo" title={`Replying to ${name}`} text={messageLine(message)}>
      <IconButton icon="close" label="Cancel reply" onPress={cancel} />
    </ComposerBar>
  );
}

/** What the next message or edit is about, with its buttons. */
export function ComposerBar(props: {
  icon: IconName;
  /** In place of the icon. */
  picture?: ReactNode;
  title: string;
  text: string;
  children: ReactNode;
}) {
  const { accent, muted } = useSurfaceColors();
  // `??` falls back to the icon for null or undefined alone. A caller without a picture must
  // therefore pass undefined, as `false` would leave the place empty. The texts take the free
  // width, which pushes the buttons to the end.
  return (
    <View style={[styles.bar, { borderLeftColor: accent }]}>
      {props.picture ?? <Ionicons name={props.icon} size={17} color={accent} />}
      <View style={styles.texts}>
        <Text style={[styles.title, { color: accent }]} numberOfLines={1}>
          {props.title}
        </Text>
        <Text style={[type.small, { color: muted }]} numberOfLines={1}>
          {props.text}
        </Text>
      </View>
      {props.children}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    borderLeftWidth: 3,
    marginHorizontal: 14,
    marginTop: 8,
    paddingHorizontal: 10,
    paddingVertical: 3,
  },
  texts: { flex: 1 },
  title: { ...type.small, fontWeight: '700' },
});
