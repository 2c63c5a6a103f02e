import {
  encodeSharedContact,
  encodeSharedLocation,
  type SharedContact,
  type SharedLocation,
} from '@/lib/chat/sharedContent';
import { sendMessage } from './messages';

// For screens outside a chat. The open chat also lists what it sends, and has its own way for that.

export const sendLocationMessage = (
  conversationId: string,
  senderId: string,
  location: SharedLocation,
  replyToId?: string | null,
) => sendMessage(conversationId, senderId, encodeSharedLocation(location), null, 'location', replyToId);

export const sendContactMessage = (
  conversationId: string,
  senderId: string,
  contact: SharedContact,
  replyToId?: string | null,
) =>
  sendMessage(
    conversationId,
    senderId,
    encodeSharedContact(contact),
    null,
    'contact',
    replyToId,
    false,
    contact.name,
  );
