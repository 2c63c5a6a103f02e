/*
 * Asks the assistant for replies to the newest message from someone else and slides them in as
 * chips while the field is blank. `SmartReplies` decides when to ask, remembers the result for
 * that message and passes it on; `SmartReplyTray` only draws and animates. A tapped chip becomes
 * the text in the chat store, which makes the field non-blank and closes the tray. The user still
 * has to send it.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import Animated, { Easing, useAnimatedStyle, withTiming } from 'react-native-reanimated';
import { type ChatMessage, mayWrite, useChat, useChatStore } from '@/components/chat/open/chatStore';
import { type, useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { getSmartReplies } from '@/queries/assistant/ai';

/**
 * Counts messages before filtering, so fewer than six lines may reach the assistant.
 */
const CONTEXT = 6;
const SLIDE = { duration: 200, easing: Easing.out(Easing.quad) };

/** The last lines of the talk, as the assistant reads them. */
const talkFor = (messages: ChatMessage[], me: string) =>
  messages.slice(-CONTEXT).flatMap(({ sender_id, content, media_type }) => {
    // Photos and videos count by their caption; messages with any other attachment are left out,
    // whatever their text.
    const text = media_type && media_type !== 'image' && media_type !== 'video' ? '' : content?.trim();
    return text ? [{ role: sender_id === me ? ('user' as const) : ('assistant' as const), text }] : [];
  });

/** Answers to the newest message, asked for once and offered while nothing is being written. */
export function SmartReplies() {
  const chat = useChatStore();
  const prefs = usePrefs();
  const isOn = prefs.ai_features_enabled && prefs.ai_smart_replies;
  // The last request and its result, kept in a ref because storing them must not cause a render.
  // It prevents a second request when the user types something and clears it again.
  const asked = useRef<{ id: string; replies: string[] } | null>(null);
  const [replies, setReplies] = useState<string[]>([]);
  const isBlank = useChat((state) => !state.text.trim());
  // The snapshot's last message may be long answered: only the first page tells the newest.
  const mayAnswer = useChat((state) => state.firstPageIn && !!state.me && mayWrite(state));
  // Null when the newest message is one's own or a system line, as neither calls for an answer.
  // Returning the id rather than the message keeps the effect below from running again when other
  // fields of that message change.
  const newest = useChat((state) => {
    const last = state.messages.at(-1);
    return last && last.sender_id !== state.me && !last.is_system ? last.id : null;
  });

  useEffect(() => {
    if (!newest) asked.current = null;
    if (!isOn || !mayAnswer || !newest || !isBlank) return setReplies([]);
    // Also met while the first request is still running or after it failed; the stored list is
    // then empty and no new request starts.
    if (asked.current?.id === newest) return setReplies(asked.current.replies);
    // Stored before the request starts, so that a further run of the effect finds it and does not
    // ask twice.
    const entry = { id: newest, replies: [] as string[] };
    asked.current = entry;
    const { messages, me } = chat.getState();
    // Nobody asked for them, so a failure only leaves the tray empty.
    getSmartReplies(talkFor(messages, me)).then(
      (found) => {
        // Kept even if the field has been filled meanwhile: once it is blank again, the effect
        // offers these without asking.
        entry.replies = found;
        // The entry is compared by identity, so a late answer to an older message cannot replace
        // the replies to a newer one. The text is read afresh because it may have changed during
        // the wait.
        if (asked.current === entry && !chat.getState().text.trim()) setReplies(found);
      },
      () => {},
    );
  }, [chat, isOn, mayAnswer, newest, isBlank]);

  if (!isOn || !mayAnswer) return null;
  return (
    <SmartReplyTray
      replies={replies}
      visible={replies.length > 0 && isBlank}
      onPick={(text) => {
        chat.setState({ text });
        setReplies([]);
      }}
    />
  );
}

export function SmartReplyTray(props: {
  replies: string[];
  visible: boolean;
  onPick: (text: string) => void;
}) {
  const { replies, visible, onPick } = props;
  const theme = useTheme();
  // Stays 0 until the chips have been laid out, and the tray stays closed until then.
  const [height, setHeight] = useState(0);
  // The chips leave together with the tray.
  const [shown, setShown] = useState(replies);
  // Setting state during render is allowed here because the condition turns false once both are
  // the same array. An empty list is not copied, so the old chips remain visible while the tray
  // slides shut.
  if (replies.length && replies !== shown) setShown(replies);
  const slide = useAnimatedStyle(() => {
    const open = visible && height > 0;
    const options = theme.reduceMotion ? { duration: 0 } : SLIDE;
    return { height: withTiming(open ? height : 0, options), opacity: withTiming(open ? 1 : 0, options) };
  });
  if (!shown.length) return null;
  // A closing tray still shows its chips, so `pointerEvents` stops them from taking taps.
  return (
    <Animated.View style={[styles.tray, { pointerEvents: visible ? 'auto' : 'none' }, slide]}>
      <View style={styles.place} onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          keyboardShouldPersistTaps="always"
          contentContainerStyle={styles.chips}
        >
          {shown.map((text) => (
            <Pressable
              key={text}
              onPress={() => onPick(text)}
              accessibilityRole="button"
              accessibilityLabel={`Suggested reply: ${text}`}
              style={({ pressed }) => [
                styles.chip,
                { backgroundColor: theme.surfaceElevated, borderColor: theme.divider },
                pressed && { opacity: 0.6 },
              ]}
            >
              <Ionicons name="sparkles-outline" size={14} color={theme.ink} />
              <Text style={[styles.text, { color: theme.text }]} numberOfLines={2}>
                {text}
              </Text>
            </Pressable>
          ))}
        </ScrollView>
      </View>
    </Animated.View>
  );
}

/**
 * `place` is positioned absolutely so that it is measured at its natural height even while the
 * tray around it is 0 high; in the normal flow the animated height could affect the measurement.
 * `overflow: 'hidden'` clips the chips during the slide.
 */
const styles = StyleSheet.create({
  tray: { overflow: 'hidden' },
  place: { position: 'absolute', left: 0, right: 0, top: 0 },
  chips: { gap: 8, paddingHorizontal: 10, paddingVertical: 6 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: 240,
    borderWidth: 1,
    borderRadius: 18,
    paddingHorizontal: 12,
    paddingVertical: 7,
  },
  text: { ...type.small, flexShrink: 1 },
});
