/*
 * Shows one message with its thread of replies in a modal, and sends new replies to it. The thread
 * is opened first, and its id then lets the replies load and the watch begin; each signal from the
 * watch reloads the whole list. The draft and the sending live in ThreadView, while the input
 * below only displays and reports. Hiding the view turns off both loads and the watch.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Avatar } from '@/components/ui/Avatar';
import { Frame } from '@/components/ui/Frame';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { IconButton } from '@/components/ui/IconButton';
import { Waiting } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TopModal } from '@/components/ui/TopModal';
import { oneAtATime } from '@/lib/async/oneAtATime';
import { holdsWords, messageLine } from '@/lib/chat/messageLine';
import { touch } from '@/lib/look/a11y';
import { radius, space, textOn, type, useTheme } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { KeyboardAvoidingView } from '@/platform/keyboard';
import type { MessageRow } from '@/queries/chat/messages';
import {
  listThreadReplies,
  openThread,
  sendThreadReply,
  type ThreadReply,
  watchThread,
} from '@/queries/chat/threads';

/**
 * Handed to listThreadReplies as its limit.
 */
const MOST_REPLIES = 200;
const LONGEST = 2000;

interface ThreadViewProps {
  visible: boolean;
  onClose: () => void;
  /**
   * Without a root message ThreadView draws nothing, even when visible is true.
   */
  rootMessage: Pick<
    MessageRow,
    'id' | 'content' | 'media_type' | 'media_url' | 'sender_id' | 'created_at' | 'users'
  > | null;
  conversationId: string;
  currentUserId: string;
}

/** The thread of a message with its replies, live while it is shown. */
function useThread({ visible, rootMessage, conversationId }: ThreadViewProps) {
  const rootId = rootMessage?.id;
  // Enabled only with a root id and while shown, which is what makes the assertion on rootId hold.
  const opening = useLoad(['thread', rootId], () => openThread(rootId!, conversationId), {
    enabled: visible && !!rootId,
  });
  const thread = opening.data;
  // Undefined while hidden, which disables the replies and makes the effect below end its watch.
  const threadId = visible ? thread?.id : undefined;
  // The key uses the thread's own id rather than threadId, so hiding the view doesn't change which
  // replies are meant.
  const replies = useLoad(['threadReplies', thread?.id], () => listThreadReplies(thread!.id, MOST_REPLIES), {
    enabled: !!threadId,
  });
  // Gives the effect the newest reload without making it a dependency; otherwise a new reload
  // function could end the watch and start another.
  const reload = useEffectEvent(replies.reload);
  // What watchThread returns becomes the effect's cleanup, so the old watch ends before another
  // thread's begins. The reload is awaited inside oneAtATime, so a run isn't over until its reload
  // is.
  useEffect(
    () =>
      threadId
        ? watchThread(
            threadId,
            oneAtATime(async () => void (await reload())),
          )
        : undefined,
    [threadId],
  );
  // The load whose progress or failure is to be shown: the opening until there is a thread, its
  // replies after that.
  return { thread, replies, waiting: thread ? replies : opening };
}

/** The side conversation of one message. */
export function ThreadView(props: ThreadViewProps) {
  const { visible, onClose, rootMessage: root, currentUserId: me } = props;
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const list = useRef<FlatList<ThreadReply>>(null);
  const { thread, replies, waiting } = useThread(props);
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Outside the window, which goes away behind a call or the chat's PIN.
  const [text, setText] = useState('');

  // Needs an opened thread, some text besides spaces, and no write under way.
  const canSend = !!thread && !!text.trim() && !busy;
  async function send() {
    // Checked here as well as on the button, because the input calls send by itself and knows
    // nothing of canSend.
    if (!canSend) return;
    // Text here is the draft as it was when send was called, however much is typed while the write
    // runs.
    const reply = () => withId(text.trim(), (id) => sendThreadReply(thread, me, text.trim(), id));
    // A failed write returns here with the draft untouched, ready to be sent again. After a
    // success only the sent part is cut off: with 'hi' sent and 'hi there' now in the field,
    // 'there' remains. A draft that no longer starts with the sent text is left whole.
    if (!(await write('Send failed', reply))) return;
    // What was typed meanwhile belongs to the next one.
    setText((now) => (now.startsWith(text) ? now.slice(text.length).trimStart() : now));
    // Brings in the new reply without waiting for the watch to report it.
    replies.reload();
  }

  // Stands below all hooks, since React needs the same hooks on each render, with or without a
  // root message.
  if (!root) return null;
  // The list scrolls to its end whenever its content changes size, on the first load as on a new
  // reply, but not while there are no replies. Missing data shows the waiting state; an empty
  // array shows the invitation to reply.
  return (
    <TopModal visible={visible} onClose={onClose}>
      <Frame>
        <KeyboardAvoidingView
          behavior="padding"
          style={[styles.ground, { backgroundColor: theme.surface, paddingTop: insets.top }]}
        >
          <View style={[styles.header, { borderBottomColor: theme.divider }]}>
            <IconButton icon="close" label="Close" size={26} color={theme.text} onPress={onClose} />
            <Text accessibilityRole="header" style={[styles.title, { color: theme.text }]}>
              Thread
            </Text>
          </View>
          <FlatList
            ref={list}
            data={replies.data}
            keyExtractor={(reply) => reply.id}
            style={styles.fill}
            contentContainerStyle={styles.column}
            onContentSizeChange={() => replies.data?.length && list.current?.scrollToEnd({ animated: true })}
            ListHeaderComponent={<Root root={root} count={replies.data?.length} />}
            renderItem={({ item }) => <Reply reply={item} isMine={item.sender_id === me} />}
            ListEmptyComponent={
              replies.data ? <Empty /> : <Waiting load={waiting} failure="Could not load the thread" />
            }
          />
          <ReplyBox text={text} onChange={setText} canSend={canSend} onSend={send} bottom={insets.bottom} />
        </KeyboardAvoidingView>
      </Frame>
    </TopModal>
  );
}

/**
 * The count is the length of the loaded list and not a total of its own. It is undefined until the
 * replies are in, and the line is then left out; 0 gives '0 REPLIES' and 1 gives '1 REPLY'.
 */
function Root({ root, count }: { root: NonNullable<ThreadViewProps['rootMessage']>; count?: number }) {
  const theme = useTheme();
  const name = personName(root.users ?? null, 'You');
  // Where the media type holds words, the content itself is shown, otherwise the line that
  // messageLine makes. If that comes out blank, the placeholder for media takes its place.
  const text = holdsWords(root.media_type) ? root.content : messageLine(root);
  return (
    <View style={[styles.root, { backgroundColor: theme.surfaceMuted, borderColor: theme.divider }]}>
      <View style={styles.author}>
        <Avatar url={root.users?.avatar_url} name={name} size={28} />
        <Text numberOfLines={1} style={[styles.name, { color: theme.text }]}>
          {name}
        </Text>
      </View>
      {text?.trim() ? (
        <Text style={[type.body, { color: theme.text }]}>{text}</Text>
      ) : (
        <Text style={[type.body, styles.media, { color: theme.textMuted }]}>(media message)</Text>
      )}
      {count !== undefined && (
        <Text style={[styles.count, { color: theme.textMuted }]}>
          {`${count} ${count === 1 ? 'reply' : 'replies'}`.toUpperCase()}
        </Text>
      )}
    </View>
  );
}

/**
 * My own replies stand on the right without avatar or name; their text colour is derived from the
 * purple fill.
 */
function Reply({ reply, isMine }: { reply: ThreadReply; isMine: boolean }) {
  const theme = useTheme();
  const name = personName(reply.users, '—');
  const fill = isMine ? theme.purple : theme.surfaceMuted;
  return (
    <View style={[styles.line, isMine && styles.mine]}>
      {!isMine && <Avatar url={reply.users?.avatar_url} name={name} size={26} />}
      <View style={[styles.bubble, { backgroundColor: fill }]}>
        {!isMine && <Text style={[styles.name, { color: theme.ink }]}>{name}</Text>}
        <Text style={[type.body, { color: isMine ? textOn(theme.purple) : theme.text }]}>
          {reply.content}
        </Text>
      </View>
    </View>
  );
}

function Empty() {
  const { textMuted } = useTheme();
  return (
    <View style={styles.empty}>
      <Ionicons name="chatbubbles-outline" size={40} color={textMuted} />
      <Text style={[type.body, { color: textMuted }]}>No replies yet. Be the first.</Text>
    </View>
  );
}

/**
 * Keeps no text of its own. The draft belongs to ThreadView, so it outlasts this box.
 */
function ReplyBox(props: {
  text: string;
  onChange: (text: string) => void;
  canSend: boolean;
  onSend: () => void;
  bottom: number;
}) {
  const { text, onChange, canSend, onSend, bottom } = props;
  const theme = useTheme();
  // The larger of the two paddings, so that the box clears the bottom inset and still has room on
  // a screen without one.
  return (
    <View style={[styles.box, { borderTopColor: theme.divider, paddingBottom: Math.max(bottom, space.s) }]}>
      <GrowingInput
        value={text}
        onChangeText={onChange}
        onSend={onSend}
        maxLength={LONGEST}
        placeholder="Reply in thread…"
        placeholderTextColor={theme.textMuted}
        accessibilityLabel="Reply in thread"
        style={[styles.field, { color: theme.text, backgroundColor: theme.surfaceMuted }]}
      />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Send reply"
        disabled={!canSend}
        hitSlop={touch(6)}
        onPress={onSend}
        style={[styles.send, { backgroundColor: theme.purple }, !canSend && styles.dimmed]}
      >
        <Ionicons name="arrow-up" size={21} color={textOn(theme.purple)} />
      </Pressable>
    </View>
  );
}

/**
 * The field's least height and the send button are both 42, so they line up on one line of text;
 * the radius of 21 rounds their ends fully. Aligned to the end, the button stays at the bottom as
 * the field grows to 120.
 */
const styles = StyleSheet.create({
  ground: { flex: 1 },
  fill: { flex: 1 },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 52,
    paddingHorizontal: space.l,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  title: { ...type.title, fontWeight: '700' },
  column: {
    padding: space.l,
    gap: space.s,
  },
  root: { borderRadius: radius.m, borderWidth: 1, padding: space.m, gap: space.s, marginBottom: space.s },
  author: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  name: { ...type.small, flexShrink: 1, fontWeight: '700' },
  media: { fontStyle: 'italic' },
  count: { ...type.caption, fontWeight: '700', letterSpacing: 0.5 },
  line: { flexDirection: 'row', alignItems: 'flex-end', gap: space.s },
  mine: { justifyContent: 'flex-end' },
  bubble: { maxWidth: '80%', borderRadius: 16, paddingHorizontal: 12, paddingVertical: 8 },
  empty: { alignItems: 'center', gap: space.s, paddingVertical: space.xxl },
  box: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: space.s,
    paddingHorizontal: space.m,
    paddingTop: space.s,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  field: {
    ...type.row,
    flex: 1,
    maxHeight: 120,
    minHeight: 42,
    borderRadius: 21,
    paddingHorizontal: space.l,
    paddingVertical: 10,
  },
  send: { width: 42, height: 42, borderRadius: 21, alignItems: 'center', justifyContent: 'center' },
  dimmed: { opacity: 0.4 },
});
