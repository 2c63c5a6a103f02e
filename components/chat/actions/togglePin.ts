/*
 * Switches the pin of one message, either for the whole chat through the backend or for me alone
 * through local pins. The pins in the store decide which way it goes, and they are reloaded after
 * a change rather than edited here.
 */
import type { ChatStore } from '@/components/chat/open/chatStore';
import { reloadPins } from '@/components/chat/pins/reloadPins';
import { friendlyError } from '@/lib/backend/friendlyError';
import { addLocalPin, removeLocalPin } from '@/lib/chat/localPins';
import { showAlert } from '@/lib/feedback/alerts';
import { pinMessage, unpinMessage } from '@/queries/chat/pins';
import { peekChatExtras } from '@/services/chat/chatExtras';

/** Pins a message or takes its pin away. A direct chat asks for whom. */
export async function togglePin(chat: ChatStore, messageId: string) {
  const { conversationId, otherUserId, title, pins } = chat.getState();
  const pin = pins.find(({ id }) => id === messageId);

  const share = async (on: boolean) => {
    const { error } = await (on ? pinMessage : unpinMessage)(conversationId, messageId);
    // A refused request leaves the shown pins as they were.
    if (error) showAlert(on ? 'Could not pin' : 'Could not unpin', friendlyError(error.message));
    else await reloadPins(chat);
  };
  const keepForMe = async (on: boolean) => {
    await (on ? addLocalPin : removeLocalPin)(conversationId, messageId);
    await reloadPins(chat);
  };

  // An existing pin is removed where it was made, without a question.
  if (pin) return pin.local ? keepForMe(false) : share(false);
  // Outside direct chats a new pin is always shared.
  if (!otherUserId) return share(true);
  const name = peekChatExtras().aliases[conversationId] || title || 'them';
  showAlert('Pin message', undefined, [
    { text: `Pin for me and ${name}`, onPress: () => share(true) },
    { text: 'Pin for me only', onPress: () => keepForMe(true) },
    { text: 'Cancel', style: 'cancel' },
  ]);
}
