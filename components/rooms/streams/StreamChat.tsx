/*
 * Shows the chat of a stream, sends lines and reactions, and lets reactions float up over the
 * picture. Lines are loaded as a list, which the open chatter connection has reloaded. Reactions
 * are never stored in that list: one's own and those handed over by the connection both pass
 * through show, which puts them in a short-lived array until their animation ends. The typed text
 * belongs to the parent, so it outlives this component.
 */
import { type Dispatch, type SetStateAction, useEffect, useRef, useState } from 'react';
import { Animated, FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { RoundButton } from '@/components/calls/RoundButton';
import { useRunning } from '@/components/calls/useRunning';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { oneAtATime } from '@/lib/async/oneAtATime';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { radius, space, theme, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import {
  listStreamMessages,
  openChatter,
  type StreamMessage,
  sendStreamMessage,
} from '@/queries/rooms/streams';

/**
 * The keys are both the buttons offered and the only reactions show accepts; the values are spoken
 * by a screen reader.
 */
const REACTIONS: Record<string, string> = { '❤️': 'love', '👏': 'applause', '😂': 'laughter', '🔥': 'fire' };
/** However many are sent, no more than this are in the air. */
const MOST_RISING = 20;
const RISE_MS = 2200;

interface StreamChatProps {
  id: string;
  /** What is being typed. It is kept outside, since the chat is gone while the stream is minimised. */
  draft: [string, Dispatch<SetStateAction<string>>];
  onPerson: (person: { id: string; name: string }) => void;
  /**
   * Left out for the host, which hides the gift button.
   */
  onTip?: () => void;
}

/** What the audience writes and how it reacts, over the lower part of the picture. */
export function StreamChat({ id, draft: [text, setText], onPerson, onTip }: StreamChatProps) {
  const lines = useLoad(['stream-messages', id], () => listStreamMessages(id));
  const [rising, setRising] = useState<{ key: number; emoji: string }[]>([]);
  // Gives every accepted reaction its own key, so the same emoji sent twice makes two separate
  // elements. A ref keeps the number across renders without causing one.
  const count = useRef(0);
  const { write } = useWrite();
  const withId = useNewId();

  const show = (emoji: unknown) => {
    // What comes from the connection has no known type. hasOwn also turns away inherited names
    // such as 'toString', which a plain lookup would find.
    if (typeof emoji !== 'string' || !Object.hasOwn(REACTIONS, emoji)) return;
    const key = count.current++;
    // With 20 already rising, the same array is returned and the new reaction is dropped, not
    // queued.
    setRising((now) => (now.length < MOST_RISING ? [...now, { key, emoji }] : now));
  };
  const chatter = useRunning(
    // A reload drops the read before it: in a lively chat none would ever arrive.
    () => openChatter(id, oneAtATime(lines.reload), show),
    (running) => running.close(),
  );
  // Shown at once without waiting for the connection. While there is no chatter yet, the reaction
  // is seen only here.
  const react = (emoji: string) => {
    show(emoji);
    chatter?.react(emoji);
  };
  // The send button is disabled for blank text, but the keyboard's send key is not, so the check
  // is needed here too.
  const send = async () => {
    const sent = text;
    const deliver = () => withId(sent, (lineId) => sendStreamMessage(id, sent.trim(), lineId));
    if (!sent.trim() || !(await write('Could not send', deliver))) return;
    // The field stays editable while sending, so only what was sent is cut off. If 'Hi' was sent
    // and the field now reads 'Hi there', ' there' remains; if it was changed to 'Hey', all of it
    // stays. A failed write never gets this far.
    setText((now) => (now.startsWith(sent) ? now.slice(sent.length) : now));
  };

  // The list is inverted, so the first item of the data sits at the bottom, next to the field.
  return (
    <View style={styles.chat}>
      {lines.error && <Words kind="muted">Could not load the chat.</Words>}
      <FlatList
        inverted
        data={lines.data}
        style={styles.lines}
        renderItem={({ item }) => <ChatLine line={item} onPerson={onPerson} />}
      />
      <Line gap="xs" style={styles.reactions}>
        {Object.entries(REACTIONS).map(([emoji, name]) => (
          <Pressable
            key={emoji}
            accessibilityRole="button"
            accessibilityLabel={`React with ${name}`}
            onPress={() => react(emoji)}
          >
            <Text style={styles.emoji}>{emoji}</Text>
          </Pressable>
        ))}
      </Line>
      <Line>
        <TextField
          accessibilityLabel="Message"
          placeholder="Say something…"
          maxLength={300}
          returnKeyType="send"
          submitBehavior="submit"
          blurOnSubmit={false}
          value={text}
          onChangeText={setText}
          onSubmitEditing={send}
          style={styles.field}
        />
        <RoundButton small icon="send" label="Send" disabled={!text.trim()} onPress={send} />
        {onTip && <RoundButton small icon="gift" label="Send a tip or gift" look="on" onPress={onTip} />}
      </Line>
      {rising.map(({ key, emoji }) => (
        <Rising
          key={key}
          emoji={emoji}
          lane={key % 4}
          onGone={() => setRising((now) => now.filter((one) => one.key !== key))}
        />
      ))}
    </View>
  );
}

function ChatLine({ line, onPerson }: { line: StreamMessage } & Pick<StreamChatProps, 'onPerson'>) {
  const { warningTint } = useSurfaceColors();
  const name = personName(line.sender);
  // Every kind other than 'text' is highlighted as paid, including any kind added later.
  const isPaid = line.kind !== 'text';
  return (
    <Pressable
      accessibilityRole="button"
      onPress={() => onPerson({ id: line.sender_id, name })}
      style={[styles.line, isPaid && { backgroundColor: warningTint }]}
    >
      <Words tone={isPaid ? 'warning' : undefined}>
        <Words tone={isPaid ? 'warning' : 'accent'} style={styles.name}>
          {name}
        </Words>{' '}
        {line.content}
      </Words>
    </Pressable>
  );
}

function Rising({ emoji, lane, onGone }: { emoji: string; lane: number; onGone: () => void }) {
  const { reduceMotion } = useTheme();
  // One value running from 0 to 1 drives both the fade and the climb, so they cannot drift apart.
  const way = useRef(new Animated.Value(0)).current;
  // Runs once on mounting. The onGone of the first render stays good, because it filters by a
  // fixed key on the current array; it takes the emoji out and frees a place under the limit.
  useEffect(
    () =>
      Animated.timing(way, { toValue: 1, duration: RISE_MS, useNativeDriver: NATIVE_DRIVER }).start(onGone),
    [],
  );
  // The lanes lie 14 apart: key 6 gives lane 2, which is 28 further from the right edge. The emoji
  // stays opaque for 70% of the time, about 1540 of 2200 ms, and then fades. With reduced motion
  // it fades on the spot.
  const look = {
    right: space.l + lane * 14,
    opacity: way.interpolate({ inputRange: [0, 0.7, 1], outputRange: [1, 1, 0] }),
    transform: [
      { translateY: way.interpolate({ inputRange: [0, 1], outputRange: [0, reduceMotion ? 0 : -280] }) },
    ],
  };
  return (
    <Animated.Text aria-hidden style={[styles.emoji, styles.rising, look]}>
      {emoji}
    </Animated.Text>
  );
}

/**
 * The CC added to darkCard is an alpha of 80%, which works only while that colour is a six-digit
 * hex value. Rising emojis take no touches, so the buttons beneath them can still be pressed.
 */
const styles = StyleSheet.create({
  chat: { paddingHorizontal: space.l, paddingBottom: space.m, gap: space.xs },
  lines: { flexGrow: 0, maxHeight: 200, maxWidth: '82%' },
  line: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    marginTop: space.xs,
    paddingHorizontal: space.m,
    paddingVertical: space.xs,
    borderRadius: radius.m,
    backgroundColor: `${theme.darkCard}CC`,
  },
  name: { fontWeight: '700' },
  reactions: { justifyContent: 'flex-end' },
  emoji: { fontSize: 24, lineHeight: 32, padding: 6 },
  field: { flex: 1 },
  rising: { position: 'absolute', bottom: 110, pointerEvents: 'none' },
});
