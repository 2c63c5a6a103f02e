/*
 * Offers group members, and "Everyone", while a mention is being typed. The text from the chat
 * store is searched for an active mention, whose query filters the members and whose start tells
 * where the chosen name goes. A pick writes the completed text back to the store, and the next
 * render searches that text again. The list itself, with its keys and taps, is left to `Popover`.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { getActiveMentionQuery, insertMention } from '@/components/chat/composer/mentions';
import { isGroupLike, useChat, useChatStore } from '@/components/chat/open/chatStore';
import { Avatar } from '@/components/ui/Avatar';
import { useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import type { ChatMemberBrief } from '@/queries/chat/chatFacts';
import { Popover } from './Popover';

const MOST = 5;

/** The members that a name being typed could mean. */
function mentionedMembers(members: ChatMemberBrief[], me: string, query: string): ChatMemberBrief[] {
  // A username must begin with the query, while a display name may contain it anywhere: "an" finds
  // the username "anna" and the display name "Joan". The names are lowercased but the query is
  // not, so it has to arrive in lower case.
  return members
    .filter(
      ({ id, username, display_name }) =>
        id !== me &&
        (username.toLowerCase().startsWith(query) || !!display_name?.toLowerCase().includes(query)),
    )
    .slice(0, MOST);
}

/** While "@…" is typed in a group: whom it could call. */
export function MentionPopover() {
  const chat = useChatStore();
  const theme = useTheme();
  const me = useChat((state) => state.me);
  const members = useChat((state) => state.members);
  // Outside a group, and during an edit, the real text is withheld, so what is typed there is not
  // searched for a mention.
  const text = useChat((state) => (isGroupLike(state) && !state.editing ? state.text : ''));
  const mention = useMemo(() => getActiveMentionQuery(text), [text]);
  const wanted = usePrefs().composer_show_mention_hints;
  if (!mention || !wanted) return null;
  const { query, start } = mention;
  const found = mentionedMembers(members, me, query);
  // True for "a", "al" and "all", and also for an empty query, so "Everyone" can be offered before
  // a letter is typed.
  const callsAll = 'all'.startsWith(query);
  if (!found.length && !callsAll) return null;

  const pick = (name: string) => chat.setState({ text: insertMention(text, name, start) });
  const everyone = {
    key: 'all',
    picture: (
      <View style={[styles.all, { backgroundColor: theme.purpleTint }]}>
        <Ionicons name="people" size={18} color={theme.ink} />
      </View>
    ),
    title: 'Everyone',
    text: '@all · notify all members',
    onPress: () => pick('all'),
  };
  // The title prefers the display name, but the pick inserts the username.
  const people = found.map(({ id, username, display_name, avatar_url }) => ({
    key: id,
    picture: <Avatar url={avatar_url} name={display_name || username} size={32} />,
    title: display_name || username,
    text: `@${username}`,
    onPress: () => pick(username),
  }));
  return <Popover suggestions={callsAll ? [everyone, ...people] : people} />;
}

const styles = StyleSheet.create({
  all: { width: 32, height: 32, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
});
