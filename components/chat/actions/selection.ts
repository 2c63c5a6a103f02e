/*
 * Keeps the selection of a chat as a set of ids in its store and runs the actions for several
 * messages at once. Copying follows the order of choosing, forwarding and deleting that of the
 * message list. A successful copy and a forward end the selection; deleting only opens its sheet.
 */
import type { ChatMessage, ChatState, ChatStore } from '@/components/chat/open/chatStore';
import { toast } from '@/components/ui/Toast';
import { wordsOf } from '@/lib/chat/messageLine';
import { showAlert } from '@/lib/feedback/alerts';
import { messageLink } from '@/lib/navigation/links';
import { copyText } from '@/platform/clipboard';

/** Adds a message to the selection or takes it out; the last one out ends it. */
export const toggleSelected = (chat: ChatStore, messageId: string) =>
  chat.setState(({ selectedIds }) => {
    const next = new Set(selectedIds);
    // Set.delete answers false when the id wasn't there, and only then is it added. An id taken
    // out and chosen again moves to the end.
    if (!next.delete(messageId)) next.add(messageId);
    return { selectedIds: next, selecting: next.size > 0 };
  });

export const clearSelection = (chat: ChatStore) =>
  chat.setState({ selecting: false, selectedIds: new Set() });

const inList = ({ messages, selectedIds }: ChatState) => messages.filter(({ id }) => selectedIds.has(id));

/** In the order in which they were chosen. */
const asChosen = ({ messages, selectedIds }: ChatState): ChatMessage[] => {
  const byId = new Map(messages.map((message) => [message.id, message]));
  // A selected id whose message is no longer loaded is dropped, as flatMap flattens the empty list
  // away.
  return [...selectedIds].flatMap((id) => byId.get(id) ?? []);
};

export async function copySelected(chat: ChatStore) {
  // Messages without words drop out the same way, leaving no blank gaps.
  const texts = asChosen(chat.getState()).flatMap((message) => wordsOf(message) || []);
  if (!texts.length) return showAlert('Nothing to copy', 'Selected messages have no text content.');
  // If copying fails, the selection stays for another try.
  if (await copyText(texts.join('\n\n'))) clearSelection(chat);
}

export async function copySelectedLinks(chat: ChatStore) {
  const state = chat.getState();
  const links = asChosen(state).map(({ id }) => messageLink(state.conversationId, id));
  if (!(await copyText(links.join('\n')))) return;
  toast(links.length === 1 ? 'Link copied' : 'Links copied', 'success');
  clearSelection(chat);
}

export function forwardSelected(chat: ChatStore, open: (messageIds: string[]) => void) {
  // What can't be forwarded is left out silently: of three messages with one call, two go on.
  const messages = inList(chat.getState()).filter(
    (message) => !message.is_system && message.media_type !== 'call' && !message.view_once,
  );
  if (!messages.length) return showAlert('Nothing to forward', 'These messages can’t be forwarded.');
  open(messages.map(({ id }) => id));
  clearSelection(chat);
}

export const deleteSelected = (chat: ChatStore) => {
  const messages = inList(chat.getState());
  if (messages.length) chat.setState({ sheet: { kind: 'delete', messages } });
};
