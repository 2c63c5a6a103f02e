import { router } from 'expo-router';
import { useState } from 'react';
import { BoostedPill } from '@/components/commerce/boost/BoostedPill';
import { PersonLink } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { VerifiedBadge } from '@/components/ui/Badges';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { theme } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { joinPublicChat, type MessageSearchHit, type PublicChatHit } from '@/queries/chat/search';
import { hitText } from './resultRows';
import type { Search } from './useSearch';

const CHATS = {
  group: { word: 'Group', icon: 'people' },
  channel: { word: 'Channel', icon: 'megaphone' },
  saved: { word: null, icon: 'bookmark' },
  dm: { word: null, icon: 'chatbubble' },
} as const;

export const PersonHit = ({ person }: { person: Search['people'][number] }) => (
  <PersonLink
    id={person.id}
    person={person}
    otherwise="Unknown"
    size={44}
    accessory={
      <Line>
        {person.verified && <VerifiedBadge size={14} />}
        {person.boosted && <BoostedPill />}
      </Line>
    }
  />
);

const nameOf = (chat: PublicChatHit) => chat.name || CHATS[chat.type].word;

const openChat = (chat: PublicChatHit) =>
  router.push({
    pathname: '/(app)/chat/[id]',
    params: { id: chat.id, title: nameOf(chat), convType: chat.type },
  });

/** Joins one chat at a time, and remembers where I have asked to. */
export function useJoining() {
  const { write, busy } = useWrite();
  const [requested, setRequested] = useState<string[]>([]);
  const [joining, setJoining] = useState<string | null>(null);

  async function join(chat: PublicChatHit) {
    if (busy) return;
    setJoining(chat.id);
    const joined = await write(`Could not join the ${chat.type}`, () => joinPublicChat(chat.id));
    setJoining(null);
    if (!joined) return;
    if (joined.value.result === 'requested') {
      setRequested((ids) => [...ids, chat.id]);
      return showAlert('Request sent', 'An admin of the group will look at your request.');
    }
    success();
    // The hit is read again on the way back.
    openChat(chat);
  }

  return { join, joining, requested };
}

export function ChatHit({ chat, joins }: { chat: PublicChatHit; joins: ReturnType<typeof useJoining> }) {
  const name = nameOf(chat);
  const size = countOf(chat.member_count, chat.type === 'group' ? 'member' : 'subscriber');
  const isRequested = joins.requested.includes(chat.id);
  const action = chat.needs_approval ? 'Ask to join' : 'Join';
  const join = () => !isRequested && joins.join(chat);
  return (
    <Row
      title={name}
      subtitle={[size, chat.description].filter(Boolean).join(' · ')}
      accessibilityLabel={`${name}, ${chat.type}, ${size}`}
      oneLine
      leading={
        <Avatar
          url={chat.avatar_url}
          name={name}
          size={44}
          color={chat.type === 'group' ? theme.teal : theme.blue}
        />
      }
      onPress={chat.is_member ? () => openChat(chat) : join}
      accessory={chat.is_member ? <Pill icon={CHATS[chat.type].icon} label="Joined" tone="muted" /> : null}
      actions={
        !chat.is_member && (
          <Button
            small
            kind="secondary"
            icon={CHATS[chat.type].icon}
            label={isRequested ? 'Requested' : action}
            accessibilityLabel={isRequested ? undefined : `${action} ${name}`}
            busy={joins.joining === chat.id}
            disabled={isRequested}
            onPress={join}
          />
        )
      }
    />
  );
}

export function MessageHit({ message, me }: { message: MessageSearchHit; me: string }) {
  const { conv_type, chat_title, other_user_id } = message;
  const { word, icon } = CHATS[conv_type];
  const title = chat_title || word || 'Direct message';
  const text = hitText(message, me).slice(0, 300);
  const params = {
    id: message.conversation_id,
    title: chat_title || word || 'Chat',
    msg: message.id,
    ...(word ? { convType: conv_type } : other_user_id && { otherUserId: other_user_id }),
  };
  return (
    <Row
      icon={icon}
      title={title}
      oneLine
      accessibilityLabel={`${title}, ${text}`}
      hint="Opens the chat at this message"
      accessory={<Words kind="caption">{formatInboxTime(message.created_at)}</Words>}
      onPress={() => router.push({ pathname: '/(app)/chat/[id]', params })}
    >
      <Words kind="muted" numberOfLines={2}>
        {text}
      </Words>
    </Row>
  );
}
