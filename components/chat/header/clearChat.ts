/*
 * Asks for confirmation before a chat's history is cleared or the chat itself is deleted, then
 * runs the chosen service call. Where the choice is between oneself and both sides, an action
 * sheet opens through `show`; otherwise an alert with a cancel button does. A call that reports an
 * error ends in an alert and leaves the screen as it was. Success empties the open thread after
 * clearing, or goes back to the root route after deleting.
 */
import { type ChatStore, kindOf } from '@/components/chat/open/chatStore';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';

import {
  canDeleteChatForEveryone,
  clearHistoryForEveryone,
  clearHistoryForMe,
  deleteChatForEveryone,
  deleteChatForMe,
} from '@/services/chat/clearChats';
import type { MenuTools } from './menuTools';

/** Shows the chat as the backend now has it: without messages. */
function emptyThread(chat: ChatStore) {
  // `hasOlder` has to go false as well, because `EmptyChat` says "No messages yet" only when no
  // older pages remain. The reply and the pins go too, so that nothing refers to a removed
  // message.
  chat.setState({ messages: [], hasOlder: false, replyTo: null, unread: null, pins: [] });
}

export function confirmClear({ chat, show }: MenuTools) {
  const state = chat.getState();
  // Returns the press handler for a given service call, so nothing runs until a button is pressed.
  // The thread is emptied only after the call came back without an error.
  const clear = (run: typeof clearHistoryForMe) => async () => {
    const { error } = await run(state.conversationId);
    if (error) return showAlert('Could not clear the history', error);
    emptyThread(chat);
    success();
  };
  if (state.otherUserId)
    return show({
      title: 'Clear history',
      message: 'The messages are removed without a trace.',
      actions: [
        {
          label: 'Clear for me',
          icon: 'person-outline',
          destructive: true,
          onPress: clear(clearHistoryForMe),
        },
        {
          label: `Also clear for ${state.title || 'them'}`,
          icon: 'people-outline',
          destructive: true,
          onPress: clear(clearHistoryForEveryone),
        },
      ],
    });
  showAlert(
    'Clear history?',
    kindOf(state) === 'saved'
      ? 'Every message here will be deleted.'
      : 'The messages disappear for you only. Everyone else still sees them.',
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Clear history', style: 'destructive', onPress: clear(clearHistoryForMe) },
    ],
  );
}

export function confirmDelete({ chat, router, show }: MenuTools) {
  const state = chat.getState();
  const { conversationId: id, me, title, policy } = state;
  const type = kindOf(state);
  // Takes a call that is already running, which is why `forMe` and `forEveryone` are functions:
  // calling them is what starts the deletion.
  const finish = (done: Promise<{ error: string | null }>) =>
    done.then(({ error }) => {
      if (error) return showAlert('Could not delete the chat', error);
      success();
      router.dismissTo('/');
    });
  const forMe = () => finish(deleteChatForMe({ id, type }, me));
  const forEveryone = () => finish(deleteChatForEveryone(id));

  if (type === 'dm')
    return show({
      title: 'Delete chat',
      message: 'This can’t be undone.',
      actions: [
        { label: 'Delete for me', icon: 'person-outline', destructive: true, onPress: forMe },
        {
          label: `Delete for me and ${title || 'them'}`,
          icon: 'people-outline',
          destructive: true,
          onPress: forEveryone,
        },
      ],
    });
  // One flag picks the title, the text, the button and the action, so the wording can't promise
  // something other than what runs.
  const isMine = canDeleteChatForEveryone({ type, created_by: policy.created_by }, me);
  showAlert(
    isMine ? `Delete this ${type}?` : `Leave this ${type}?`,
    isMine
      ? 'It’s deleted for everyone, with all its messages. This can’t be undone.'
      : 'It leaves your chat list. Everyone else keeps it.',
    [
      { text: 'Cancel', style: 'cancel' },
      {
        text: isMine ? 'Delete for everyone' : 'Delete and leave',
        style: 'destructive',
        onPress: isMine ? forEveryone : forMe,
      },
    ],
  );
}
