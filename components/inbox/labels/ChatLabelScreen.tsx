/*
 * Shows the chats that carry one label, and a picker to add or remove them. All chats are read
 * once, archived ones included, and reduced to small entries. Which of them carry the label is
 * decided at render from the links in the shared chat extras, for the list and the picker alike. A
 * change goes through `tagChat`, and no copy of the links is kept here.
 */
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { tagChat } from '@/components/inbox/labels/labelActions';
import { ChatAvatar } from '@/components/ui/Avatar';
import { HeaderIcon, IconButton } from '@/components/ui/IconButton';
import { Waiting } from '@/components/ui/load/Loaded';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { Row, Tick } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { TopModal } from '@/components/ui/TopModal';
import { orFail } from '@/lib/backend/result';
import { showAlert } from '@/lib/feedback/alerts';
import { touch } from '@/lib/look/a11y';
import { theme as palette, space, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { getConvDisplayName, getInboxOrNull, type InboxItem } from '@/queries/chat/conversations';
import { refreshChatExtras, useChatExtras } from '@/services/chat/chatExtras';

/**
 * What a row needs of a chat. `otherUserId` is set only for a direct chat whose partner was found.
 */
interface Entry {
  id: string;
  name: string;
  avatar: string | null;
  type: string;
  otherUserId?: string;
}

/**
 * Flattens an inbox item, seen from `me`: in a direct chat, name and picture depend on who is
 * looking.
 */
function toEntry({ conversation }: InboxItem, me: string): Entry {
  // The partner is the first member who isn't me. Groups and channels, or a direct chat with
  // nobody else in it, give undefined.
  const partner =
    conversation.type === 'dm' ? conversation.conv_members.find(({ user_id }) => user_id !== me) : undefined;
  // With a partner, the picture is theirs or null, never the conversation's own; without one, the
  // conversation's picture is used.
  return {
    id: conversation.id,
    name: getConvDisplayName(conversation, me),
    avatar: partner ? (partner.users?.avatar_url ?? null) : conversation.avatar_url,
    type: conversation.type,
    otherUserId: partner?.user_id,
  };
}

async function readEntries(me: string): Promise<Entry[]> {
  // The three reads run side by side, and one rejection fails them all. The third result isn't
  // kept: it is there to refresh the store that labels, links and aliases come from.
  const [active, archived] = await Promise.all([
    orFail(getInboxOrNull(me)),
    orFail(getInboxOrNull(me, true)),
    orFail(refreshChatExtras(me)),
  ]);
  // Active chats come first, archived ones after them. The saved chat is dropped here, so neither
  // the list nor the picker offers it.
  return [...active, ...archived]
    .filter(({ conversation }) => conversation.type !== 'saved')
    .map((item) => toEntry(item, me));
}

/** One label with the chats that carry it. */
export function ChatLabelScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const router = useRouter();
  const theme = useTheme();
  const { accent } = useSurfaceColors();
  const { labels, links, aliases } = useChatExtras();
  const me = useMyUserId()!;
  // The key names no label because the read is the same for each of them; the choice by label
  // happens at render.
  const chats = useLoad(['labelledChats'], () => readEntries(me));
  const entries = chats.data;
  const [picking, setPicking] = useState(false);
  const [search, setSearch] = useState('');

  // Undefined when the store holds no label with this id. The title then falls back to 'Label',
  // the add button goes, and the list is empty and says that the label was deleted.
  const label = labels.find((other) => other.id === id);
  // `||` rather than `??`, so an empty alias also falls back to the chat's name.
  const shownName = (entry: Entry) => aliases[entry.id] || entry.name;
  // A chat without labels may have no entry in `links`; `!!` turns that undefined into false.
  const isTagged = (entry: Entry) => !!links[entry.id]?.includes(id);
  const query = search.trim().toLowerCase();
  // Searches the name as shown, so a chat with an alias is found by the alias and not by its real
  // name. An empty search matches every chat. Until the chats are read this is an empty list, and
  // the picker looks at `entries` to tell waiting from no match.
  const candidates = (entries ?? []).filter((entry) => shownName(entry).toLowerCase().includes(query));

  const setTagged = async (entry: Entry, on: boolean) => {
    // The result is the text of a failure, or something falsy when it worked. No state is set
    // here: the ticks follow `links`.
    const failure = await tagChat(me, entry.id, id, on);
    if (failure) showAlert('Could not change the label', failure);
  };

  // Hands on the chat's own name as title, not the alias. A direct chat is described by its
  // partner's id, all others by their type; a direct chat without a partner falls into the second
  // group.
  const open = (entry: Entry) =>
    router.push({
      pathname: '/(app)/chat/[id]',
      params: {
        id: entry.id,
        title: entry.name,
        ...(entry.otherUserId ? { otherUserId: entry.otherUserId } : { convType: entry.type }),
      },
    });

  // Used for the picker's ticks and the empty state, also while there is no label to take a colour
  // from.
  const color = label?.color ?? palette.purple;
  const addChats = () => setPicking(true);
  return (
    <Screen>
      <Stack.Screen
        options={{
          title: label?.name ?? 'Label',
          headerRight: label
            ? () => <HeaderIcon icon="add" label="Add chats" onPress={addChats} />
            : undefined,
        }}
      />
      <LoadedList
        load={chats}
        rows={(all) => (label ? all.filter(isTagged) : [])}
        failure="Could not load your chats"
        empty={
          label
            ? {
                icon: 'pricetag-outline',
                title: 'No chats with this label',
                body: 'Add chats here, or from a chat’s menu.',
                action: 'Add chats',
                onAction: addChats,
                color,
              }
            : { icon: 'pricetag-outline', title: 'This label was deleted' }
        }
        row={(item) => (
          <Row
            title={shownName(item)}
            oneLine
            leading={<ChatAvatar type={item.type} url={item.avatar} name={shownName(item)} size={42} />}
            actions={
              <IconButton
                icon="close-circle-outline"
                label={`Remove ${shownName(item)} from ${label?.name}`}
                onPress={() => setTagged(item, false)}
              />
            }
            onPress={() => open(item)}
          />
        )}
      />
      <TopModal visible={picking} onClose={() => setPicking(false)}>
        <Screen top>
          <View style={styles.bar}>
            <Text style={[styles.title, { color: theme.text }]} numberOfLines={1}>
              Chats in “{label?.name}”
            </Text>
            <Pressable onPress={() => setPicking(false)} hitSlop={touch(8)} accessibilityRole="button">
              <Text style={[styles.done, { color: accent }]}>Done</Text>
            </Pressable>
          </View>
          <TextField
            icon="search"
            value={search}
            onChangeText={setSearch}
            placeholder="Search chats"
            clearable
            style={styles.search}
          />
          <FlatList
            data={candidates}
            extraData={links}
            keyExtractor={(entry) => entry.id}
            keyboardShouldPersistTaps="handled"
            ListEmptyComponent={
              entries ? (
                <Text style={[styles.none, { color: theme.textMuted }]}>No chats found.</Text>
              ) : (
                <Waiting load={chats} failure="Could not load your chats" />
              )
            }
            renderItem={({ item }) => {
              // Decides the tick and also what a tap does: a ticked chat loses the label, an
              // unticked one gets it. The picker stays open, so several chats can be changed in a
              // row.
              const on = isTagged(item);
              return (
                <Row
                  title={shownName(item)}
                  leading={<ChatAvatar type={item.type} url={item.avatar} name={shownName(item)} size={38} />}
                  oneLine
                  ticked={on}
                  accessory={<Tick on={on} color={color} />}
                  onPress={() => setTagged(item, !on)}
                />
              );
            }}
          />
        </Screen>
      </TopModal>
    </Screen>
  );
}

/**
 * The title's `flex: 1` takes the width that is left, which keeps Done at the edge; a long label
 * name is cut to one line.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: space.m, padding: space.l },
  title: { flex: 1, fontSize: 18, fontWeight: '700' },
  done: { fontSize: 16, fontWeight: '700' },
  search: { marginHorizontal: space.l, marginBottom: space.s },
  none: { textAlign: 'center', padding: space.xl, fontSize: 15 },
});
