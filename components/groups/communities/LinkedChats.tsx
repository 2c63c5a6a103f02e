/*
 * Shows the groups and channels linked to a community, and lets its admins link more or unlink
 * them. One load of linked chats is shared by the rows and the linking sheet, and both reload it
 * after a change. The sheet offers the chats that the user runs, minus those already in that load.
 * Tapping a row opens the chat, offers to join it, or explains that an invite is needed.
 */
import { useState } from 'react';
import { ChatAvatar } from '@/components/ui/Avatar';
import { FormSheet } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction, confirmDestructive } from '@/lib/feedback/dialogs';
import { light } from '@/lib/feedback/haptics';
import { countOf } from '@/lib/text/amounts';
import {
  attachConversationToCommunity,
  detachConversationFromCommunity,
  type LinkedChat,
  listLinkableChats,
  listLinkedChats,
} from '@/queries/groups/communities';
import { joinAndOpen, openChat } from '../open';
import { PagePart, PartNote } from '../PagePart';
import { type Community, communityKey } from './community';

/**
 * Names the kind of a chat, and stands in for the title of one without a name.
 */
const KINDS = { group: 'Group', channel: 'Channel' };

/**
 * The load itself is passed, not just its data, so that a child can reload it after a write.
 */
interface Props {
  community: Community;
  chats: Load<LinkedChat[]>;
}

/** The groups and channels of a community. Without any, only its admins see this. */
export function LinkedChats({ community }: { community: Community }) {
  const { id, isAdmin } = community;
  const chats = useLoad(communityKey(id, 'chats'), () => listLinkedChats(id));
  const [linking, setLinking] = useState(false);
  // For those who are not admins the whole part stays hidden while loading and when there is
  // nothing linked, but a failure is still shown. This return must stay below the hooks, which
  // have to run on every render.
  if (!isAdmin && !chats.data?.length && !chats.error) return null;

  const link = { label: 'Link a group or channel', onPress: () => setLinking(true) };
  return (
    <PagePart title="Groups and channels" add={isAdmin && link}>
      <Loaded load={chats} failure="Could not load the chats">
        {(linked) =>
          linked.length ? (
            linked.map((chat) => (
              <ChatRow key={chat.conversation_id} chat={chat} community={community} chats={chats} />
            ))
          ) : (
            <PartNote text="Link the groups and channels you run so members find them here." action={link} />
          )
        }
      </Loaded>
      <FormSheet
        visible={linking}
        title="Link a group or channel"
        subtitle="Only chats you’re an admin of can be linked."
        onClose={() => setLinking(false)}
        padded={false}
      >
        <LinkableChats community={community} chats={chats} onLinked={() => setLinking(false)} />
      </FormSheet>
    </PagePart>
  );
}

/**
 * A linked chat, with what a tap does decided by the viewer's membership and by whether the chat
 * can be joined.
 */
function ChatRow({ chat, community, chats }: Props & { chat: LinkedChat }) {
  const { conversation_id: id, type, is_member, joinable } = chat;
  const { write } = useWrite();
  const name = chat.name ?? KINDS[type];
  // An unknown count gives false and is dropped from the subtitle, while a count of 0 is still
  // shown.
  const size = chat.member_count !== null && countOf(chat.member_count, 'member');
  // False for a chat the user is already in, which leaves the hint out. A joinable group with a
  // known count reads "Group", the count, then "Tap to join".
  const wayIn = !is_member && (joinable ? 'Tap to join' : 'Private');

  // Membership is checked first, so a private chat opens normally for those who are in it. The
  // other two ways are for outsiders: an explanation if it cannot be joined, otherwise a question
  // before joining.
  const open = async () => {
    if (is_member) return openChat({ id, name, type });
    if (!joinable) return showAlert(`Private ${type}`, 'Ask one of its admins for an invite link.');
    if (await confirmAction({ title: `Join ${name}?`, action: 'Join' }))
      write('Could not join', () => joinAndOpen({ id, name, type }));
  };
  // Asks first, then removes the link to this community and reloads the linked chats. Only admins
  // are given it, through the icon and a long press.
  const unlink = async () => {
    const question = `Unlink ${chat.name ?? `this ${type}`}?`;
    if (await confirmDestructive(question, 'It stays as it is; it just leaves this community.', 'Unlink'))
      write('Could not unlink it', () => detachConversationFromCommunity(community.id, id), {
        reload: chats,
      });
  };

  return (
    <Row
      title={name}
      subtitle={[KINDS[type], size, wayIn].filter(Boolean).join(' · ')}
      oneLine
      accessibilityLabel={[chat.name ?? 'Chat', type, size].filter(Boolean).join(', ')}
      leading={<ChatAvatar type={type} url={chat.avatar_url} size={36} />}
      onPress={open}
      onLongPress={community.isAdmin ? unlink : undefined}
      actions={
        community.isAdmin && (
          <IconButton
            icon="unlink-outline"
            size={20}
            label={`Unlink ${chat.name ?? 'chat'}`}
            onPress={unlink}
          />
        )
      }
    />
  );
}

/**
 * The choices in the linking sheet. They are keyed by user and not by community, since the chats
 * someone runs are the same whichever community they link from.
 */
function LinkableChats({ community, chats, onLinked }: Props & { onLinked: () => void }) {
  const { id, me } = community;
  const mine = useLoad(['linkable-chats', me], () => listLinkableChats(me));
  const { write, busy } = useWrite();
  // Counts as empty while the linked chats have not loaded.
  const linked = chats.data ?? [];

  const link = async (chatId: string) => {
    // Sends along how many chats are linked at the moment: with three linked, it passes 3.
    const attach = () => attachConversationToCommunity(id, chatId, linked.length);
    // After a failure the sheet stays open, so another chat can be tried.
    if (!(await write('Could not link it', attach))) return;
    light();
    onLinked();
    // Reloading the linked chats is enough: the new one then appears in the part and drops out of
    // the choices below, without reading the user's own chats again.
    chats.reload();
  };

  return (
    <Loaded load={mine} failure="Could not load your chats">
      {(all) => {
        // Matches the id of an own chat against the conversation_id of a linked one, as the two
        // lists name it differently.
        const left = all.filter((chat) => !linked.some((other) => other.conversation_id === chat.id));
        // This has to come before the next check. With no chats at all, nothing is left either,
        // and the user would be told that all of them are linked.
        if (!all.length) return <PartNote text="You don’t run any groups or channels yet." />;
        if (!left.length) return <PartNote text="All the chats you run are linked already." />;
        // One write serves all rows, so they are disabled together while a link is being made.
        return left.map((chat) => (
          <Row
            key={chat.id}
            title={chat.name ?? KINDS[chat.type]}
            subtitle={KINDS[chat.type]}
            oneLine
            accessibilityLabel={`Link ${chat.name ?? 'chat'}`}
            leading={<ChatAvatar type={chat.type} url={chat.avatar_url} size={36} />}
            disabled={busy}
            onPress={() => link(chat.id)}
          />
        ));
      }}
    </Loaded>
  );
}
