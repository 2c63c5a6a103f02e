/*
 * Carries out the action chosen for a message. runMessageAction picks the case by key: some only
 * set a field or a sheet in the chat's store, others hand over to helpers that talk to the
 * backend, the clipboard or the router. It checks no rights again and expects a key that
 * messageActions offered for this same message. openForward and toggleStar are also used for
 * swipes.
 */
import type { ImperativeRouter } from 'expo-router';
import type { ChatMessage, ChatStore } from '@/components/chat/open/chatStore';
import { addToShoppingList, saveToJournal } from '@/components/everyday/keepMessage';
import { shareOrCopy } from '@/components/ui/shareOrCopy';
import { toast } from '@/components/ui/Toast';
import { addMessageToTasks, bookmarkLink } from '@/components/workspace/keepMessage';
import { friendlyError } from '@/lib/backend/friendlyError';
import { lineStart, messageLine, wordsOf } from '@/lib/chat/messageLine';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { shareRemoteFile } from '@/lib/media/saveMedia';
import { messageLink } from '@/lib/navigation/links';
import { linksIn } from '@/lib/navigation/webLinks';
import { personName } from '@/lib/user/personName';
import { copyText } from '@/platform/clipboard';
import { aiFailure, summarizeThread, translateText } from '@/queries/assistant/ai';
import { getOrCreateSavedConversation } from '@/queries/chat/conversations';
import { sendMessage } from '@/queries/chat/messages';
import { starMessage, unstarMessage } from '@/queries/chat/stars';
import { peekChatExtras } from '@/services/chat/chatExtras';
import { leaveUnread } from './leaveUnread';
import type { MessageActionKey } from './messageActions';
import { remindOf } from './remindOfMessage';
import { toggleSelected } from './selection';
import { togglePin } from './togglePin';

/**
 * Longer texts are cut to this many characters: of 9000, the last 1000 are not summarized.
 */
const MOST_SUMMARIZED = 8000;

/**
 * The ids travel as one route parameter, 'a,b' for two messages, so an id must not contain a
 * comma.
 */
export const openForward = (router: ImperativeRouter, messageIds: string[]) =>
  router.push({ pathname: '/(app)/forward', params: { messageIds: messageIds.join(',') } });

/** The name under which a message goes around. */
const senderNameOf = ({ users, forwarded_from: from }: ChatMessage) => personName(users, from ?? undefined);

/** Shows the star at once; when it could not be kept it goes again. */
export async function toggleStar(chat: ChatStore, messageId: string) {
  // Read once before the change, since the request, the way back and the wording of the alert all
  // depend on how it stood at first.
  const { me, starredIds } = chat.getState();
  const isStarred = starredIds.has(messageId);
  const show = (on: boolean) =>
    chat.setState((state) => {
      // A fresh set made from the state of that moment: the old one is left unchanged, and stars
      // set on other messages during the request are kept.
      const next = new Set(state.starredIds);
      if (on) next.add(messageId);
      else next.delete(messageId);
      return { starredIds: next };
    });
  // Comes before the request, so the row doesn't wait for the network.
  show(!isStarred);
  const { error } = await (isStarred ? unstarMessage : starMessage)(me, messageId);
  if (!error) return;
  // Puts back this one message only, not the whole earlier set.
  show(isStarred);
  showAlert(isStarred ? 'Could not unstar' : 'Could not star', friendlyError(error.message));
}

async function translate(text: string) {
  // An empty answer counts as a failure too, as `||` lets it through to aiFailure.
  showAlert('Translation', (await translateText(text)) || aiFailure('Could not translate right now.'));
}

async function summarize(text: string) {
  toast('Summarizing…');
  // The summary is made for lists of messages, so the single text goes in as a list of one.
  const summary = await summarizeThread([{ role: 'assistant', text: text.slice(0, MOST_SUMMARIZED) }]);
  showAlert('Summary', summary || aiFailure('Could not summarize right now.'));
}

/**
 * Sends a new message into the saved conversation with the same media address, marked as
 * forwarded; nothing is uploaded here.
 */
async function saveCopy({ content, media_url, media_type, media_name, alt_text }: ChatMessage, me: string) {
  const saved = await getOrCreateSavedConversation(me);
  // Without a saved conversation nothing is sent and `sent` stays empty, which the first alert
  // below covers. A refused send has an `error` and gets the second.
  const sent =
    saved &&
    (await sendMessage(saved, me, content ?? '', {
      mediaUrl: media_url,
      mediaType: media_type,
      isForwarded: true,
      mediaName: media_name,
      altText: alt_text,
    }));
  if (!sent) return showAlert('Could not save', 'Your Saved Messages could not be opened.');
  if (sent.error) return showAlert('Could not save', friendlyError(sent.error.message));
  success();
  toast('Saved', 'success');
}

async function saveVoice(url: string) {
  // Speaks up only on failure.
  if (!(await shareRemoteFile(url))) showAlert('Could not save', 'Saving this voice note failed.');
}

/** Does what was chosen in the sheet of a message. */
export function runMessageAction(
  key: MessageActionKey,
  message: ChatMessage,
  { chat, router }: { chat: ChatStore; router: ImperativeRouter },
): unknown {
  const { conversationId, me } = chat.getState();
  const { id } = message;
  // Matches messageActions: a view-once message yields no address, so sharing it can pass on its
  // words at most.
  const url = message.view_once ? null : message.media_url;
  const text = wordsOf(message);
  switch (key) {
    case 'reply':
      return chat.setState({ replyTo: message });
    case 'select':
      return toggleSelected(chat, id);
    case 'thread':
    case 'history':
    case 'tip':
    case 'gift':
    case 'report':
      // These keys double as the names of their sheets, so renaming one means renaming the sheet
      // as well.
      return chat.setState({ sheet: { kind: key, message } });
    case 'seen-by':
    case 'info':
      // Both keys lead to the same sheet; they differ in label and in the chats that offer them.
      return chat.setState({ sheet: { kind: 'readers', message } });
    case 'delete':
      // A list, because the same sheet also serves deleteSelected with several messages.
      return chat.setState({ sheet: { kind: 'delete', messages: [message] } });
    case 'select-text':
      return chat.setState({ sheet: { kind: 'text', text: message.content ?? '' } });
    case 'translate':
      return translate(text);
    case 'summarize':
      return summarize(text);
    case 'savevoice':
      // The address is there because this key is offered only with one; calling it for another
      // message would break that.
      return saveVoice(url!);
    case 'forward':
      return openForward(router, [id]);
    case 'unreadFrom':
      return leaveUnread(chat, message.created_at);
    case 'star':
      return toggleStar(chat, id);
    case 'add-to-shopping':
      return addToShoppingList(text);
    case 'save-to-journal':
      return saveToJournal(text, { sender: senderNameOf(message), chat: chat.getState().title });
    case 'remind':
      // The title names the sender first, and '(message)' stands in when no line of text comes
      // out.
      return remindOf(
        me,
        message,
        `${senderNameOf(message)}: ${lineStart(messageLine(message, { detail: true }), 60) || '(message)'}`,
      );
    case 'bookmark-url':
      // Only the first link is kept, even if the text has two. There is at least one, or the
      // action wouldn't have been offered.
      return bookmarkLink(linksIn(text)[0]!, { sender: senderNameOf(message), chat: chat.getState().title });
    case 'add-task': {
      const sender = message.sender_id === me ? 'you' : personName(message.users, 'someone');
      // My own name for the chat goes before its title; an empty one is passed over.
      const name = peekChatExtras().aliases[conversationId] || chat.getState().title;
      return addMessageToTasks(message, { sender, chat: name }, router);
    }
    case 'save':
      return saveCopy(message, me);
    case 'share':
      // Empty parts are dropped before joining, so a photo without words gives just its address
      // and no blank line.
      return shareOrCopy([text, url].filter(Boolean).join('\n'));
    case 'copy':
      return copyText(message.content ?? '');
    case 'copy-link':
      // The toast waits for the clipboard to report success.
      return copyText(messageLink(conversationId, id)).then(
        (done) => done && toast('Link copied', 'success'),
      );
    case 'copy-url':
      return copyText(url!);
    case 'alt-text':
      return showAlert('Alt text', message.alt_text);
    case 'pin':
      return togglePin(chat, id);
    case 'edit':
      // From here on the chat counts as editing, and Attachments no longer takes the field's text
      // as a caption.
      return chat.setState({ editing: message });
  }
}
