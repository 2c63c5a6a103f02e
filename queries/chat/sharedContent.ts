import { made } from '@/lib/backend/result';
import { encodeSharedLocation, type SharedLocation } from '@/lib/chat/sharedContent';
import { sendMessage } from './messages';

// For screens outside a chat. The open chat also lists what it sends, and has its own way for that.

export const sendLocationMessage = (
  conversationId: string,
  senderId: string,
  location: SharedLocation,
  id?: string,
) =>
  made(sendMessage(conversationId, senderId, encodeSharedLocation(location), { id, mediaType: 'location' }));
