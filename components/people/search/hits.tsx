import { router } from 'expo-router';
import { BoostedPill } from '@/components/commerce/boosts/BoostedPill';
import { PersonLink } from '@/components/people/profile/personLinks';
import { ChatAvatar } from '@/components/ui/Avatar';
import { VerifiedBadge } from '@/components/ui/Badges';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { Row } from '@/components/ui/Row';
import { countOf } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import type { MessageSearchHit, PublicChatHit } from '@/queries/chat/search';
import { hitText } from './resultRows';
import { nameOfChat, openChat, type useJoining } from './useJoining';
import type { Search } from './useSearch';

/**
 * A null `word` does two jobs in `MessageHit`: the title falls back to "Direct message", and the
 * route gets the other person's id instead of a `convType`.
 */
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

export function ChatHit({ chat, joins }: { chat: PublicChatHit; joins: ReturnType<typeof useJoining> }) {
  const name = nameOfChat(chat);
  // A null count makes this false, and the `filter(Boolean)` calls below drop it, so no stray
  // separator is left beside the description.
  const size =
    chat.member_count !== null && countOf(chat.member_count, chat.type === 'group' ? 'member' : 'subscriber');
  const isRequested = joins.requested.includes(chat.id);
  const action = chat.needs_approval ? 'Ask to join' : 'Join';
  // The row and its button share this handler. The button is disabled after a request but the row
  // can still be pressed, so the check has to be here.
  const join = () => !isRequested && joins.join(chat);
  return (
    <Row
      title={name}
      subtitle={[size, chat.description].filter(Boolean).join(' · ')}
      accessibilityLabel={[name, chat.type, size].filter(Boolean).join(', ')}
      oneLine
      leading={<ChatAvatar type={chat.type} url={chat.avatar_url} name={name} size={44} />}
      onPress={chat.is_member ? () => openChat(chat) : join}
      accessory={chat.is_member ? <Pill label="Joined" tone="muted" /> : null}
      actions={
        !chat.is_member && (
          <Button
            small
            kind="secondary"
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
  // The cut applies to the spoken label as well as to the two visible lines, so a very long
  // message isn't read out whole.
  const text = hitText(message, me).slice(0, 300);
  // A group hit adds `convType: 'group'`. A direct message adds `otherUserId` if there is one, and
  // with neither the spread adds nothing.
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
