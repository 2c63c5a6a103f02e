/*
 * Asks before clearing, deleting or leaving a chat, and brings the inbox store in line once the
 * backend has agreed. The confirm functions choose the question by chat type, and the chosen entry
 * starts the operation through runCleanup. On success a chat is either blanked in place by forget
 * or dropped from both lists by takeOut, and then a refresh is asked for. On an error the lists
 * stay untouched and an alert gives the reason.
 */
import { chatName, NO_STATE } from '@/components/inbox/open/inboxModel';
import { useInboxStore } from '@/components/inbox/open/inboxStore';
import type { InboxSession } from '@/components/inbox/open/openInbox';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { getChatOwner } from '@/queries/chat/chatFacts';
import type { InboxItem } from '@/queries/chat/conversations';
import { peekChatExtras } from '@/services/chat/chatExtras';
import {
  canDeleteChatForEveryone,
  clearHistoryForEveryone,
  clearHistoryForMe,
  deleteChatForEveryone,
  deleteChatForMe,
} from '@/services/chat/clearChats';

/** Clearing, deleting and leaving a chat of the list, each after a question. */
export function useChatCleanup(session: () => InboxSession | null) {
  const sheet = useActionSheet();
  const inbox = useInboxStore();
  const nameFor = (item: InboxItem) => chatName(item, inbox.getState().me, peekChatExtras());

  /** Runs one clearing, deletion or leaving. The list changes only when it succeeded. */
  async function runCleanup(
    failure: string,
    operation: Promise<{ error: string | null }>,
    onSuccess: () => void,
  ) {
    // The operation is already running when it is passed in; here it is only awaited. An error
    // text ends the run before the haptic, the store change and the refresh.
    const { error } = await operation;
    if (error) return showAlert(failure, error);
    success();
    onSuccess();
    // Not awaited: the local change already shows, and the run ends without waiting for the
    // refresh.
    session()?.refreshInbox();
  }

  // Resets what the store holds of a chat and hides its preview, but leaves the row in the lists.
  // The flag removed tells a deletion for me (true) from a mere clearing (false).
  function forget(id: string, removed: boolean) {
    const { states, drafts } = inbox.getState();
    // countedTo is the one value carried over from the old state; a chat without a state takes it
    // from NO_STATE.
    const { countedTo } = states.get(id) ?? NO_STATE;
    // Copied rather than changed in place, so that the store gets a new Map and readers comparing
    // references notice. The draft goes with the history.
    const left = new Map(drafts);
    left.delete(id);
    inbox.setState({
      states: new Map(states).set(id, { ...NO_STATE, previewHidden: true, removed, countedTo }),
      drafts: left,
    });
  }

  // Filters both lists, so it works wherever the chat stands; an id that is in neither changes no
  // rows.
  function takeOut(id: string) {
    const { main, archive } = inbox.getState();
    const without = (rows: InboxItem[]) => rows.filter((row) => row.conversation.id !== id);
    inbox.setState({
      main: { ...main, rows: without(main.rows) },
      archive: { ...archive, rows: without(archive.rows) },
    });
  }

  function confirmClear(item: InboxItem) {
    const { id, type } = item.conversation;
    // Both ways of clearing share this path and differ in the service function alone. clear(id) is
    // first called when an entry is pressed, not when the sheet opens.
    const run = (clear: typeof clearHistoryForMe) =>
      runCleanup('Could not clear the history', clear(id), () => forget(id, false));
    const clearMine = (label: string): ActionSheetAction => ({
      label,
      icon: 'trash-outline',
      destructive: true,
      onPress: () => run(clearHistoryForMe),
    });
    // Only a direct chat offers to clear for the other person too. Groups, channels and saved
    // messages fall through to a single entry.
    if (type === 'dm')
      return sheet.show({
        title: 'Clear history?',
        message: 'Every message in this chat is removed. This can’t be undone.',
        actions: [
          clearMine('Clear for me'),
          {
            label: `Also clear for ${nameFor(item)}`,
            icon: 'people-outline',
            destructive: true,
            onPress: () => run(clearHistoryForEveryone),
          },
        ],
      });
    const saved = type === 'saved';
    return sheet.show({
      title: saved ? 'Clear Saved Messages?' : 'Clear history?',
      message: saved
        ? 'Everything you saved here is deleted. This can’t be undone.'
        : 'Messages are removed for you only. Others in the chat still see them.',
      actions: [clearMine('Clear history')],
    });
  }

  // A direct chat gets its question at once. For other types the owner is looked up first, so
  // their sheet appears after that request has ended.
  async function confirmDeleteChat(item: InboxItem) {
    const { me } = inbox.getState();
    const { id, type } = item.conversation;
    if (type === 'dm')
      return sheet.show({
        title: 'Delete chat?',
        message: 'The chat and its messages are removed. This can’t be undone.',
        actions: [
          {
            label: 'Delete for me',
            icon: 'trash-outline',
            destructive: true,
            // Deleting for me marks the chat as removed in its state, whereas deleting for both
            // takes the row out of the lists.
            onPress: () =>
              runCleanup('Could not delete the chat', deleteChatForMe({ id, type }, me), () =>
                forget(id, true),
              ),
          },
          {
            label: `Delete for me and ${nameFor(item)}`,
            icon: 'people-outline',
            destructive: true,
            onPress: () =>
              runCleanup('Could not delete the chat', deleteChatForEveryone(id), () => takeOut(id)),
          },
        ],
      });

    // A failed lookup counts as an unknown owner: created_by is then undefined, and the sheet
    // still opens so that leaving stays possible.
    const created_by = (await getChatOwner(id).catch(() => null))?.created_by;
    const mayDelete = canDeleteChatForEveryone({ type, created_by }, me);
    const kind = type === 'channel' ? 'channel' : 'group';
    const leave = `Leave ${kind}`;
    return sheet.show({
      title: mayDelete ? `Delete ${kind}?` : `${leave}?`,
      message: mayDelete
        ? 'Deleting removes it and all its messages for every member. Leaving keeps it going without you.'
        : type === 'channel'
          ? 'You stop getting its posts. You can join again if it’s public.'
          : 'You leave the group and it goes from your chat list.',
      actions: [
        {
          label: leave,
          icon: 'exit-outline',
          destructive: true,
          // Leaving goes through the same service call as deleting a direct chat for me; here the
          // row is taken out afterwards.
          onPress: () => runCleanup('Could not leave', deleteChatForMe({ id, type }, me), () => takeOut(id)),
        },
        ...(mayDelete
          ? [
              {
                label: 'Delete for everyone',
                icon: 'trash-outline',
                destructive: true,
                onPress: () =>
                  runCleanup('Could not delete it', deleteChatForEveryone(id), () => takeOut(id)),
              } as const,
            ]
          : []),
      ],
    });
  }

  return { confirmClear, confirmDeleteChat };
}
