import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useLocalSearchParams } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { ForwardPreview } from '@/components/inbox/forward/ForwardPreview';
import {
  createForward,
  type ForwardItem,
  type ForwardTarget,
  forwardTargets,
  hasCaption,
  loadForwardItems,
} from '@/components/inbox/forward/forward';
import { ChatAvatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { useBusy } from '@/components/ui/useBusy';
import { useLatest } from '@/lib/async/latest';
import { showAlert } from '@/lib/feedback/alerts';
import { touch } from '@/lib/look/a11y';
import { radius, space, useTheme } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { getCurrentUser } from '@/lib/user/session';
import { getInbox, type InboxItem } from '@/queries/chat/conversations';

type Params = Partial<
  Record<
    | 'messageIds'
    | 'source_message_id'
    | 'source_forward_count'
    | 'content'
    | 'media_url'
    | 'media_type'
    | 'original_sender',
    string
  >
>;

/** One item handed over by its fields. */
function itemFrom(params: Params): ForwardItem[] {
  const { content = '', media_url: mediaUrl } = params;
  if (!content.trim() && !mediaUrl) return [];
  return [
    {
      sourceId: params.source_message_id || undefined,
      forwardCount: Number(params.source_forward_count) || 0,
      content,
      mediaUrl: mediaUrl || null,
      mediaType: params.media_type || null,
      mediaName: null,
      altText: null,
      originalSender: params.original_sender ?? '',
    },
  ];
}

export function ForwardScreen() {
  const theme = useTheme();
  const params = useLocalSearchParams<Params>();
  const [me, setMe] = useState('');
  const [items, setItems] = useState<ForwardItem[] | null>(null);
  const [refused, setRefused] = useState(0);
  const [inbox, setInbox] = useState<InboxItem[]>([]);
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set());
  const [hideSender, setHideSender] = useState(false);
  const [hideCaptions, setHideCaptions] = useState(false);
  const [comment, setComment] = useState('');
  const [search, setSearch] = useState('');
  const [sending, run] = useBusy();
  const visit = useLatest();
  const forward = useRef<ReturnType<typeof createForward>>(undefined);

  useEffect(() => {
    let gone = false;
    const load = async () => {
      const { data } = await getCurrentUser();
      const user = data.user?.id;
      if (!user || gone) return;
      setMe(user);
      forward.current = createForward(user);
      getInbox(user).then((chats) => !gone && setInbox(chats));
      const ids = (params.messageIds ?? '').split(',').flatMap((id) => id.trim() || []);
      const found = ids.length ? await loadForwardItems(ids, user).catch(() => null) : itemFrom(params);
      if (gone) return;
      setItems(found ?? []);
      if (found && ids.length) setRefused(ids.length - found.length);
    };
    load();
    return () => {
      gone = true;
    };
  }, []);

  const toggle = (key: string) =>
    setChosen((held) => {
      const next = new Set(held);
      if (!next.delete(key)) next.add(key);
      return next;
    });

  const close = () => leave('/');

  const handleForward = async () => {
    if (!items?.length || !forward.current) return;
    const isHere = visit.start();
    const { served, errors } = await forward.current(chosen, items, { comment, hideSender, hideCaptions });
    // Whoever has left already stays where they are.
    if (!errors.length) return isHere() ? close() : undefined;
    // Those who have everything are done; the others can be tried again.
    setChosen((held) => new Set([...held].filter((key) => !served.includes(key))));
    showAlert('Some messages were not forwarded', errors.join('\n'));
  };

  const cancel = (
    <Pressable onPress={close} hitSlop={touch(10)} accessibilityRole="button">
      <Text style={styles.cancel}>Cancel</Text>
    </Pressable>
  );
  const canSend = chosen.size > 0 && !!items?.length;
  return (
    <Screen>
      <Stack.Screen options={{ title: 'Forward to…', headerLeft: () => cancel }} />
      <TextField
        icon="search"
        value={search}
        onChangeText={setSearch}
        placeholder="Search…"
        accessibilityLabel="Search chats"
        autoCapitalize="none"
        clearable
        style={styles.search}
      />
      {items ? (
        <FlatList
          data={items.length ? forwardTargets(inbox, me, search) : []}
          keyExtractor={(target) => target.key}
          keyboardShouldPersistTaps="handled"
          extraData={chosen}
          ListHeaderComponent={
            items.length ? (
              <View style={styles.head}>
                <ForwardPreview {...{ items, refused, comment, hideSender, hideCaptions }} />
                <View>
                  <Toggle
                    label="Hide sender name"
                    on={hideSender}
                    onPress={() => setHideSender(!hideSender)}
                  />
                  {items.some(hasCaption) && (
                    <Toggle
                      label="Hide captions"
                      on={hideCaptions}
                      onPress={() => setHideCaptions(!hideCaptions)}
                    />
                  )}
                </View>
                <Text style={[styles.label, { color: theme.textMuted }]}>Send to</Text>
              </View>
            ) : undefined
          }
          ListEmptyComponent={
            items.length ? undefined : (
              <EmptyState
                icon="arrow-redo-outline"
                title={refused ? 'These messages can’t be forwarded.' : 'Nothing to forward.'}
              />
            )
          }
          renderItem={({ item }) => (
            <Target target={item} me={me} on={chosen.has(item.key)} onPress={() => toggle(item.key)} />
          )}
        />
      ) : (
        <ActivityIndicator color={theme.purple} style={styles.loading} />
      )}
      {canSend && (
        <View style={[styles.foot, { borderTopColor: theme.divider }]}>
          <View style={[styles.box, { backgroundColor: theme.surfaceMuted, borderColor: theme.border }]}>
            <GrowingInput
              value={comment}
              onChangeText={setComment}
              placeholder="Add a comment (optional)"
              placeholderTextColor={theme.textMuted}
              accessibilityLabel="Comment"
              maxLength={1000}
              style={[styles.comment, { color: theme.text }]}
            />
          </View>
          <Button
            label={sending ? 'Sending…' : chosen.size === 1 ? 'Forward' : `Forward to ${chosen.size} chats`}
            icon="arrow-redo"
            disabled={sending}
            onPress={() => run(handleForward)}
          />
        </View>
      )}
    </Screen>
  );
}

function Toggle({ label, on, onPress }: { label: string; on: boolean; onPress: () => void }) {
  const theme = useTheme();
  return (
    <Pressable
      onPress={onPress}
      hitSlop={touch(4)}
      accessibilityRole="switch"
      aria-checked={on}
      style={styles.toggle}
    >
      <Ionicons
        name={on ? 'checkbox' : 'square-outline'}
        size={22}
        color={on ? theme.purple : theme.textMuted}
      />
      <Text style={{ color: theme.text, fontSize: 15 }}>{label}</Text>
    </Pressable>
  );
}

function Target(props: { target: ForwardTarget; me: string; on: boolean; onPress: () => void }) {
  const { target, me, on, onPress } = props;
  const theme = useTheme();
  const chat = target.item?.conversation;
  const partner = chat?.type === 'dm' ? chat.conv_members.find(({ user_id }) => user_id !== me) : null;
  return (
    <Row
      title={target.name}
      oneLine
      ticked={on}
      onPress={onPress}
      leading={
        <ChatAvatar
          type={chat?.type ?? 'saved'}
          url={partner?.users?.avatar_url ?? chat?.avatar_url}
          name={target.name}
          size={46}
        />
      }
      accessory={
        <Ionicons
          name={on ? 'checkmark-circle' : 'ellipse-outline'}
          size={24}
          color={on ? theme.purple : theme.textMuted}
        />
      }
    />
  );
}

const styles = StyleSheet.create({
  cancel: { color: '#FFFFFF', fontSize: 16, paddingHorizontal: space.m },
  search: { marginHorizontal: space.l, marginVertical: space.m },
  head: { paddingHorizontal: space.l, gap: space.m },
  label: { fontSize: 13, fontWeight: '600' },
  loading: { marginTop: space.xxl },
  toggle: { flexDirection: 'row', alignItems: 'center', gap: space.s, paddingVertical: 6 },
  box: {
    flexDirection: 'row',
    borderRadius: radius.m,
    borderWidth: 1,
  },
  comment: {
    flex: 1,
    maxHeight: 110,
    fontSize: 16,
    lineHeight: 21,
    paddingHorizontal: 14,
    paddingVertical: 11,
  },
  foot: { borderTopWidth: StyleSheet.hairlineWidth, padding: space.l, gap: space.m },
});
