import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useRef, useState } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Avatar } from '@/components/ui/Avatar';
import { Frame } from '@/components/ui/Frame';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { IconButton } from '@/components/ui/IconButton';
import { TopModal } from '@/components/ui/TopModal';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { friendlyError } from '@/lib/backend/friendlyError';
import { supabase } from '@/lib/backend/supabase';
import { holdsWords, messageLine } from '@/lib/chat/messageLine';
import { showAlert } from '@/lib/feedback/alerts';
import { touch } from '@/lib/look/a11y';
import { radius, space, textOn, type, useTheme } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { KeyboardAvoidingView } from '@/platform/keyboard';
import type { MessageRow } from '@/queries/chat/messages';
import {
  listThreadReplies,
  type MessageThread,
  openThread,
  sendThreadReply,
  type ThreadReply,
  watchThread,
} from '@/queries/chat/threads';

const MOST_REPLIES = 200;
const LONGEST = 2000;

interface ThreadViewProps {
  visible: boolean;
  onClose: () => void;
  rootMessage: Pick<
    MessageRow,
    'id' | 'content' | 'media_type' | 'media_url' | 'sender_id' | 'created_at' | 'users'
  > | null;
  conversationId: string;
  currentUserId: string;
}

/** Replies by id, so that what comes live and with the page stands once. */
const joined = (held: ThreadReply[], more: ThreadReply[]) => {
  const known = new Set(held.map(({ id }) => id));
  const added = more.filter(({ id }) => !known.has(id));
  return added.length ? [...held, ...added].sort((a, b) => (a.created_at < b.created_at ? -1 : 1)) : held;
};

function useThread({ visible, rootMessage, conversationId }: ThreadViewProps) {
  const rootId = visible ? (rootMessage?.id ?? null) : null;
  const [thread, setThread] = useState<MessageThread | null>(null);
  const [replies, setReplies] = useState<ThreadReply[]>([]);
  const [loading, setLoading] = useState(true);
  useEffect(() => {
    if (!rootId) return;
    let gone = false;
    let channel: ReturnType<typeof watchThread> | undefined;
    setThread(null);
    setReplies([]);
    setLoading(true);
    const load = async () => {
      const found = await openThread(rootId, conversationId).catch(() => null);
      if (gone) return;
      setThread(found);
      if (!found) return setLoading(false);
      const add = (more: ThreadReply[]) => !gone && setReplies((held) => joined(held, more));
      // Read once the line stands, so that nothing falls between the two.
      const read = async () => {
        const { data } = await listThreadReplies(found.id, MOST_REPLIES);
        add(data ?? []);
        if (!gone) setLoading(false);
      };
      channel = watchThread(found.id, (reply) => add([reply]), read);
      await read();
    };
    load();
    return () => {
      gone = true;
      if (channel) supabase.removeChannel(channel).catch(() => {});
    };
  }, [rootId, conversationId]);
  return { thread, replies, loading };
}

/** The side conversation of one message. */
export function ThreadView(props: ThreadViewProps) {
  const { visible, onClose, rootMessage: root, currentUserId: me } = props;
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const list = useRef<FlatList<ThreadReply>>(null);
  const { thread, replies, loading } = useThread(props);
  if (!root) return null;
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
            data={replies}
            keyExtractor={(reply) => reply.id}
            style={styles.fill}
            contentContainerStyle={styles.column}
            onContentSizeChange={() => replies.length && list.current?.scrollToEnd({ animated: true })}
            ListHeaderComponent={<Root root={root} count={replies.length} />}
            renderItem={({ item }) => <Reply reply={item} isMine={item.sender_id === me} />}
            ListEmptyComponent={loading ? <ZelkoLoader style={styles.empty} /> : <Empty />}
          />
          <ReplyBox key={root.id} thread={thread} me={me} bottom={insets.bottom} />
        </KeyboardAvoidingView>
      </Frame>
    </TopModal>
  );
}

function Root({ root, count }: { root: NonNullable<ThreadViewProps['rootMessage']>; count: number }) {
  const theme = useTheme();
  const name = personName(root.users ?? null, 'You');
  const text = holdsWords(root.media_type) ? root.content : messageLine(root);
  return (
    <View style={[styles.root, { backgroundColor: theme.surfaceMuted, borderColor: theme.divider }]}>
      <View style={styles.author}>
        <Avatar url={root.users?.avatar_url} name={name} size={28} />
        <Text style={[styles.name, { color: theme.text }]}>{name}</Text>
      </View>
      {text?.trim() ? (
        <Text style={[type.body, { color: theme.text }]}>{text}</Text>
      ) : (
        <Text style={[type.body, styles.media, { color: theme.textMuted }]}>(media message)</Text>
      )}
      <Text style={[styles.count, { color: theme.textMuted }]}>
        {`${count} ${count === 1 ? 'reply' : 'replies'}`.toUpperCase()}
      </Text>
    </View>
  );
}

function Reply({ reply, isMine }: { reply: ThreadReply; isMine: boolean }) {
  const theme = useTheme();
  const name = personName(reply.users, '—');
  const fill = isMine ? theme.purple : theme.surfaceMuted;
  return (
    <View style={[styles.line, isMine && styles.mine]}>
      {!isMine && <Avatar url={reply.users?.avatar_url} name={name} size={26} />}
      <View style={[styles.bubble, { backgroundColor: fill }]}>
        {!isMine && <Text style={[styles.name, { color: theme.purple }]}>{name}</Text>}
        <Text selectable style={[type.body, { color: isMine ? textOn(theme.purple) : theme.text }]}>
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

function ReplyBox({ thread, me, bottom }: { thread: MessageThread | null; me: string; bottom: number }) {
  const theme = useTheme();
  const [text, setText] = useState('');
  const [sending, setSending] = useState(false);
  const canSend = !!thread && !!text.trim() && !sending;
  const send = async () => {
    if (!canSend) return;
    setSending(true);
    const { error } = await sendThreadReply(thread, me, text.trim());
    setSending(false);
    if (error) showAlert('Send failed', friendlyError(error.message));
    else setText('');
  };
  return (
    <View style={[styles.box, { borderTopColor: theme.divider, paddingBottom: Math.max(bottom, space.s) }]}>
      <GrowingInput
        value={text}
        onChangeText={setText}
        onSend={send}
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
        onPress={send}
        style={[styles.send, { backgroundColor: theme.purple }, !canSend && styles.dimmed]}
      >
        <Ionicons name="arrow-up" size={21} color={textOn(theme.purple)} />
      </Pressable>
    </View>
  );
}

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
  name: { ...type.small, fontWeight: '700' },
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
