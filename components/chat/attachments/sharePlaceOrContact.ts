/*
 * Shares a contact, the current place or a live location with a chat. Contacts and places are
 * encoded into the content of an ordinary message and go through send, while a live location is
 * started by a call of its own and then handed to beginSharing. Each way takes the open reply with
 * it, and the failures checked for here end in an alert.
 */
import type { ChatStore } from '@/components/chat/open/chatStore';
import type { WithId } from '@/components/ui/load/useNewId';
import { friendlyError } from '@/lib/backend/friendlyError';
import { encodeSharedContact, encodeSharedLocation } from '@/lib/chat/sharedContent';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { askForContacts, contactsWithPhones, type PhoneContact, pickContact } from '@/platform/contacts';
import { currentPlace } from '@/platform/location';
import { beginSharing, startLiveLocation } from '@/queries/interactive/liveLocation';
import { type Attachment, sendToChat, takeReply } from './sendToChat';

const MOST_CONTACTS = 20;
/**
 * The alert offers the first of those fetched: 20 found still make 8 buttons and Cancel.
 */
const OFFERED_CONTACTS = 8;
/** A phone that lies still reports a slightly different place each time: this is about a hundred metres. */
const SAME_PLACE_DIGITS = 3;

/** `what` tells a second try from another message. */
async function send(chat: ChatStore, withId: WithId, what: unknown, attachment: Attachment) {
  // sendToChat reports no error for an id that is already stored, so a second try under the same
  // id ends quietly.
  const { error } = await withId(what, (id) =>
    sendToChat(chat, attachment, { id, replyTo: takeReply(chat) }),
  );
  if (error) showAlert('Failed to send', friendlyError(error.message));
}

/**
 * The fallback name goes into both the encoded content and media_name, so the two agree.
 */
const sendContact = (chat: ChatStore, withId: WithId, { name, phone }: PhoneContact, unnamed: string) => {
  const contact = { name: name || unnamed, phone };
  return send(chat, withId, contact, {
    content: encodeSharedContact(contact),
    media_type: 'contact',
    media_name: contact.name,
  });
};

/**
 * The picker comes first. Leaving it without a choice ends the call, and only an exception leads
 * on to the list.
 */
export async function pickAndShareContact(chat: ChatStore, withId: WithId): Promise<void> {
  if (!(await askForContacts()))
    return showAlert('Contacts permission needed', 'Enable contacts access in Settings to share a contact.');
  try {
    const contact = await pickContact();
    return contact ? await sendContact(chat, withId, contact, 'Contact') : undefined;
  } catch {
    // Phones without a picker get a short list.
  }
  // A failed read counts as an empty list, so both end in the same alert.
  const contacts = await contactsWithPhones(MOST_CONTACTS).catch(() => []);
  if (!contacts.length) return showAlert('No contacts', 'No contacts available to share.');
  showAlert('Share a contact', 'Pick a contact to send', [
    ...contacts.slice(0, OFFERED_CONTACTS).map((contact) => ({
      text: contact.name || 'Unknown',
      // Sending starts from the tap, by which time the function itself may have long returned.
      onPress: () => sendContact(chat, withId, contact, 'Unknown'),
    })),
    { text: 'Cancel', style: 'cancel' as const },
  ]);
}

/**
 * Tells the user when there is no place, so callers just stop.
 */
async function findPlace() {
  const place = await currentPlace();
  if (!place) showAlert('Location unavailable', 'Enable location access in Settings to share your location.');
  return place;
}

export async function shareMyLocation(chat: ChatStore, withId: WithId): Promise<void> {
  const place = await findPlace();
  if (!place) return;
  const { lat, lng } = place;
  // Rounded only to recognise a second try; the message carries the full coordinates. 52.52043 and
  // 52.51961 both give '52.520'.
  const near = [lat, lng].map((degrees) => degrees.toFixed(SAME_PLACE_DIGITS));
  await send(chat, withId, near, { content: encodeSharedLocation({ lat, lng }), media_type: 'location' });
}

export async function shareLiveLocation(chat: ChatStore, minutes: number): Promise<void> {
  const place = await findPlace();
  if (!place) return;
  const { conversationId, me } = chat.getState();
  // The reply is taken only after a place was found, so without one it stays open.
  const { share, error } = await startLiveLocation(conversationId, me, minutes, place, takeReply(chat)?.id);
  if (!share) return showAlert('Could not share live location', friendlyError(error?.message));
  success();
  beginSharing(share);
}
