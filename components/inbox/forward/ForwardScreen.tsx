/*
 * Lets someone choose chats and forward messages to them. The route's parameters are first turned
 * into items, either loaded by id or built from single fields, and the choosing part is drawn only
 * if at least one item came out. That part holds the ticked chats, the comment and the two
 * switches, and passes them to a forwarder that is made once and remembers what each chat has got.
 * A full success leaves the screen; after a failure only the chats still waiting stay ticked, so
 * the same button tries again.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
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
import { Loaded, Waiting } from '@/components/ui/load/Loaded';
import { useLoad, useLoadOnce } from '@/components/ui/load/useLoad';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { useBusy } from '@/components/ui/useBusy';
import { useLatest } from '@/lib/async/latest';
import { orFail } from '@/lib/backend/result';
import { showAlert } from '@/lib/feedback/alerts';
import { touch } from '@/lib/look/a11y';
import { theme as palette, radius, space, useTheme } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { useMyUserId } from '@/lib/user/session';
import { getInboxOrNull } from '@/queries/chat/conversations';

/**
 * Any of these can be absent. messageIds is a list separated by commas; the others together
 * describe one item.
 */
type Params = Partial<
  Record<
    'messageIds' | 'source_message_id' | 'content' | 'media_url' | 'media_type' | 'original_sender',
    string
  >
>;

/** One item handed over by its fields. */
function itemFrom(params: Params): ForwardItem[] {
  const { content = '', media_url: mediaUrl } = params;
  // Without words and without media there is nothing to send, and the empty list leads to the
  // "Nothing to forward" state.
  if (!content.trim() && !mediaUrl) return [];
  return [
    {
      sourceId: params.source_message_id || undefined,
      content,
      mediaUrl: mediaUrl || null,
      mediaType: params.media_type || null,
      mediaName: null,
      altText: null,
      originalSender: params.original_sender ?? '',
    },
  ];
}

/** What is to be sent, and how many of the messages that were asked for may not leave their chat. */
async function readParcel(params: Params, me: string) {
  // Blank parts drop out, because flatMap flattens an empty array to nothing: "a, ,b" gives a and
  // b, and a missing parameter gives no ids.
  const ids = (params.messageIds ?? '').split(',').flatMap((id) => id.trim() || []);
  // Ids win: the single fields are read only when there are none.
  if (!ids.length) return { items: itemFrom(params), refused: 0 };
  const items = await loadForwardItems(ids, me);
  // With 5 ids and 3 items, 2 are refused. An id for which no message was found counts as well,
  // not only a message that is bound to its chat.
  return { items, refused: ids.length - items.length };
}

const close = () => leave('/');

/**
 * Reads styles only when it is drawn, so it may stand above their declaration.
 */
const cancel = () => (
  <Pressable onPress={close} hitSlop={touch(10)} accessibilityRole="button">
    <Text style={styles.cancel}>Cancel</Text>
  </Pressable>
);

/**
 * Used both when the load has no data and when it yields no items; in the second case the title
 * changes if messages were refused.
 */
const NOTHING = { icon: 'arrow-redo-outline', title: 'Nothing to forward.' } as const;

export function ForwardScreen() {
  const params = useLocalSearchParams<Params>();
  const me = useMyUserId()!;
  // The items should stay the same objects during a visit: the forwarder remembers progress by
  // object, so freshly loaded copies would count as unsent and go out again.
  const parcel = useLoadOnce(['forward'], () => readParcel(params, me));
  return (
    <Screen>
      <Stack.Screen options={{ title: 'Forward to…', headerLeft: cancel }} />
      <Loaded load={parcel} failure="Could not load the messages" missing={NOTHING}>
        {({ items, refused }) =>
          items.length ? (
            <Forwarding me={me} items={items} refused={refused} />
          ) : (
            <EmptyState {...NOTHING} {...(refused > 0 && { title: 'These messages can’t be forwarded.' })} />
          )
        }
      </Loaded>
    </Screen>
  );
}

function Forwarding({ me, items, refused }: { me: string; items: ForwardItem[]; refused: number }) {
  const theme = useTheme();
  const chats = useLoad(['forward-targets'], () => orFail(getInboxOrNull(me)));
  // Holds keys, not rows, so a ticked chat stays ticked when the search hides it, and it still
  // gets the forward.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set());
  const [hideSender, setHideSender] = useState(false);
  const [hideCaptions, setHideCaptions] = useState(false);
  // Lives here and not in the input, so the text is kept when the last chat is unticked and the
  // foot disappears.
  const [comment, setComment] = useState('');
  const [search, setSearch] = useState('');
  const [sending, run] = useBusy();
  const visit = useLatest();
  // Made once for the life of this component. A new forwarder on each render would start with
  // empty progress, and a second try would repeat what had already arrived.
  const [forward] = useState(() => createForward(me));

  const toggle = (key: string) =>
    setChosen((held) => {
      // React ignores a state update that returns the same object, so the change is made on a
      // copy.
      const next = new Set(held);
      // Set.delete answers false if the key wasn't there, which means the tap was meant to add it.
      if (!next.delete(key)) next.add(key);
      return next;
    });

  const handleForward = async () => {
    // Has to be taken before the wait, so that isHere can tell afterwards whether this visit still
    // goes on.
    const isHere = visit.start();
    // Works with the ticks, comment and switches as they were when the button was pressed. Changes
    // made while it sends count only for a later try.
    const { served, errors } = await forward(chosen, items, { comment, hideSender, hideCaptions });
    // Whoever has left already stays where they are.
    if (!errors.length) return isHere() ? close() : undefined;
    // Those who have everything are done; the others can be tried again.
    setChosen((held) => new Set([...held].filter((key) => !served.includes(key))));
    // Errors are distinct texts, so two chats that failed for the same reason give one line.
    showAlert('Some messages were not forwarded', errors.join('\n'));
  };

  // Saved Messages can be ticked before the chats have loaded, because forwardTargets adds it even
  // to an empty inbox; the footer shows the waiting or failed load below it. Preview and switches
  // sit in the list's header and scroll along with the chats.
  return (
    <>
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
      <FlatList
        data={forwardTargets(chats.data ?? [], me, search)}
        keyExtractor={(target) => target.key}
        keyboardShouldPersistTaps="handled"
        extraData={chosen}
        ListHeaderComponent={
          <View style={styles.head}>
            <ForwardPreview {...{ items, refused, comment, hideSender, hideCaptions }} />
            <View>
              <Toggle label="Hide sender name" on={hideSender} onPress={() => setHideSender(!hideSender)} />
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
        }
        ListFooterComponent={
          chats.data ? undefined : <Waiting load={chats} failure="Could not load your chats" />
        }
        renderItem={({ item }) => (
          <Target target={item} me={me} on={chosen.has(item.key)} onPress={() => toggle(item.key)} />
        )}
      />
      {chosen.size > 0 && (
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
    </>
  );
}

/**
 * Holds no state of its own: it shows what on says, and the parent flips the value.
 */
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
        color={on ? theme.ink : theme.textMuted}
      />
      <Text style={{ color: theme.text, fontSize: 15 }}>{label}</Text>
    </Pressable>
  );
}

function Target(props: { target: ForwardTarget; me: string; on: boolean; onPress: () => void }) {
  const { target, me, on, onPress } = props;
  const theme = useTheme();
  // Saved Messages comes without an inbox item, so chat is undefined and the avatar falls back to
  // the type "saved".
  const chat = target.item?.conversation;
  // A direct chat shows the picture of the other member. For other types, or if that member has no
  // picture, the chat's own picture is used.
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
          color={on ? theme.ink : theme.textMuted}
        />
      }
    />
  );
}

/**
 * The comment box grows to 110 at most: less 22 of vertical padding that leaves 88, room for four
 * lines of 21.
 */
const styles = StyleSheet.create({
  cancel: { color: palette.white, fontSize: 16, paddingHorizontal: space.m },
  search: { marginHorizontal: space.l, marginVertical: space.m },
  head: { paddingHorizontal: space.l, gap: space.m },
  label: { fontSize: 13, fontWeight: '600' },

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
