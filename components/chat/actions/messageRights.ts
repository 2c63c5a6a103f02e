import { type ChatMessage, type ChatState, isGroupLike, isProtected } from '@/components/chat/open/chatStore';
import { personName } from '@/lib/user/personName';

/** Others' words and pictures that must stay in this chat. */
export const staysHere = (chat: ChatState, message: ChatMessage) =>
  message.sender_id !== chat.me && (isProtected(chat) || !!message.view_once);

/** Members may pin where either of the chat's two switches lets them. */
export const mayPin = (chat: ChatState) =>
  !!chat.otherUserId ||
  chat.isAdmin ||
  chat.members.some(({ id, role }) => id === chat.me && role === 'admin') ||
  (isGroupLike(chat) && chat.policy.allow_member_to_pin);

type Rights = Pick<ChatState, 'me' | 'otherUserId' | 'isAdmin' | 'policy'>;

export function canDeleteForEveryone(
  chat: Rights,
  { sender_id: by }: Pick<ChatMessage, 'sender_id'>,
): boolean {
  if (by === chat.me) return true;
  if (chat.otherUserId || !chat.isAdmin) return false;
  return !chat.policy.created_by || chat.policy.created_by !== by;
}

/** For messages of one other member that an admin may delete. */
export function moderationOf(chat: ChatState, messages: ChatMessage[]): DeleteModeration | null {
  const first = messages[0];
  const senderId = first?.sender_id;
  const fromOne = messages.every(({ sender_id }) => sender_id === senderId);
  if (!senderId || !fromOne || senderId === chat.me || !chat.isAdmin || chat.otherUserId) return null;
  if (!messages.every((message) => canDeleteForEveryone(chat, message))) return null;
  const member = chat.members.find(({ id }) => id === senderId);
  const { users } = first;
  return {
    senderId,
    senderName: personName(users, personName(member, 'this member')),
    canRemove: isGroupLike(chat) && !!member && member.role !== 'admin',
  };
}

/** What an admin may do besides deleting somebody's messages. */
export interface DeleteModeration {
  senderId: string;
  senderName: string;
  /** Whether the sender may be removed from the group. */
  canRemove: boolean;
}
