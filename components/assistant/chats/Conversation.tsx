/*
 * Draws the messages of an assistant chat, or a welcome with suggestions while there is nothing to
 * show. Both views get the same `talk` and `canSend`: they read the state of the current turn from
 * `talk` and hand taps back to its `send`. The list stands upside down, so the turn on its way and
 * any notice sit in its header, next to the newest message. A long press on a bubble copies its
 * text.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { FlatList, Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { copy } from '@/components/assistant/copy';
import { Chip } from '@/components/ui/Chip';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { formatClock } from '@/lib/time/time';
import type { AiMessageRow } from '@/queries/assistant/chats';
import type { AssistantTalk } from './useAssistantChat';

/**
 * Each text is the label of its chip, its React key and the question that is sent, so no two may
 * be alike.
 */
const SUGGESTIONS = [
  'Plan a fun weekend with friends',
  'Help me write a birthday message',
  'Explain something simply',
  'Give me dinner ideas with what I have',
];

interface Props {
  talk: AssistantTalk;
  canSend: boolean;
}

export function Conversation({ messages, ...props }: Props & { messages: AiMessageRow[] }) {
  // `pending` counts as content, so the first question of an empty chat appears in the list at
  // once, before `messages` holds it.
  if (!messages.length && !props.talk.pending) return <Welcome {...props} />;
  // `inverted` puts the first item lowest, so the order is turned: [a, b, c] becomes [c, b, a] and
  // c stands at the bottom. The spread makes a copy first, because `reverse` works in place and
  // would reorder the caller's array.
  return (
    <FlatList
      inverted
      data={[...messages].reverse()}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.list}
      renderItem={({ item }) => (
        <Bubble text={item.content} isMine={item.role === 'user'} time={item.created_at} />
      )}
      // Upside down, the header is what stands below the newest message.
      ListHeaderComponent={<Latest {...props} />}
    />
  );
}

/**
 * It shows the notice itself: when a first question fails and nothing was stored, the list with
 * its `Latest` isn't there to tell why.
 */
function Welcome({ talk, canSend }: Props) {
  const colors = useSurfaceColors();
  return (
    <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.welcome}>
      <Ionicons name="sparkles" size={48} color={colors.accent} />
      <Words kind="heading">What can I help with?</Words>
      <Words tone="muted" center>
        Vantiro AI uses your AI settings (style, things to remember, topics to avoid). This chat is private to
        you.
      </Words>
      {canSend && SUGGESTIONS.map((text) => <Chip key={text} label={text} onPress={() => talk.send(text)} />)}
      {!!talk.notice && (
        <Words tone="danger" center accessibilityRole="alert">
          {talk.notice}
        </Words>
      )}
    </ScrollView>
  );
}

/** The turn that is on its way, or why the last one has no answer. */
function Latest({ talk: { pending, busy, notice, isUnanswered, send }, canSend }: Props) {
  const colors = useSurfaceColors();
  // This comes before the notice, because while a missing answer is asked for again the last
  // stored message is still mine, and "No answer yet." would stand beside the loader.
  if (busy) {
    // `pending` is empty when a turn was sent without text; then the question already has its
    // stored bubble, and only the loader is added.
    return (
      <Column gap="s">
        {!!pending && <Bubble text={pending} isMine />}
        <View
          style={[styles.bubble, styles.typing, { backgroundColor: colors.card, borderColor: colors.border }]}
        >
          <ZelkoLoader dotSize={7} />
        </View>
      </Column>
    );
  }
  if (!notice) return null;
  return (
    <Column gap="s" style={styles.notice}>
      <Words kind="muted" center accessibilityRole="alert">
        {notice}
      </Words>
      {canSend && isUnanswered && <Chip icon="refresh" label="Try again" onPress={() => send()} />}
    </Column>
  );
}

/**
 * A pending text has no `time` yet, so its bubble goes without the caption.
 */
function Bubble({ text, isMine, time }: { text: string; isMine: boolean; time?: string }) {
  const colors = useSurfaceColors();
  const ink = isMine && { color: colors.onButton };
  return (
    <Pressable
      delayLongPress={350}
      onLongPress={() => copy(text, 'Copied')}
      style={[
        styles.bubble,
        isMine
          ? { alignSelf: 'flex-end', backgroundColor: colors.button, borderColor: colors.button }
          : { backgroundColor: colors.card, borderColor: colors.border },
      ]}
    >
      <Words selectable style={ink}>
        {text}
      </Words>
      {!!time && (
        <Words kind="caption" style={[styles.time, ink]}>
          {formatClock(new Date(time))}
        </Words>
      )}
    </Pressable>
  );
}

/**
 * `bubble` sits at the left by default, and `Bubble` overrides that for my own. `typing` must
 * follow `bubble` in the style array for its padding to win.
 */
const styles = StyleSheet.create({
  list: { padding: space.m, gap: space.s },
  welcome: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.m, padding: space.xl },
  notice: { alignItems: 'center', padding: space.s },
  bubble: {
    alignSelf: 'flex-start',
    maxWidth: '86%',
    paddingHorizontal: 14,
    paddingVertical: space.s,
    borderRadius: radius.l,
    borderWidth: 1,
  },
  typing: { paddingVertical: 14 },
  time: { alignSelf: 'flex-end', marginTop: 2 },
});
