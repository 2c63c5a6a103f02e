/*
 * Supplies what a tap in the inbox does: opening chats and showing the two menus. The handlers
 * read the store with `getState` when they run instead of subscribing, so they see current values
 * and the hook causes no render by itself. Opening a chat changes the store first and navigates
 * afterwards; marking all as read goes to the server and then reloads through the session.
 */
import { useRouter } from 'expo-router';
import { chatParams, countUnread } from '@/components/inbox/open/inboxModel';
import { listInView, useInboxStore } from '@/components/inbox/open/inboxStore';
import type { InboxSession } from '@/components/inbox/open/openInbox';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { toast } from '@/components/ui/Toast';
import { friendlyError } from '@/lib/backend/friendlyError';
import { getOrCreateSavedConversation, type InboxItem } from '@/queries/chat/conversations';
import { markAllAsRead } from '@/queries/chat/readMarks';

/**
 * `to` is a route without its slash; `compose` takes it out of the entry and pushes '/new-dm' and
 * the like.
 */
const NEW_CHATS: (ActionSheetAction & { to: string })[] = [
  { to: 'new-dm', label: 'New chat', icon: 'create-outline' },
  { to: 'new-group', label: 'New group', icon: 'people-outline' },
  { to: 'new-channel', label: 'New channel', icon: 'megaphone-outline' },
];

/** Opening a chat, and the two menus of the whole list. */
export function useInboxActions(session: () => InboxSession | null) {
  const router = useRouter();
  const sheet = useActionSheet();
  const inbox = useInboxStore();

  const open = (item: InboxItem) => {
    const { id } = item.conversation;
    const { me, states, main, archive } = inbox.getState();
    const state = states.get(id);
    // Other rows come back as the same objects, so only the opened chat's row gets a new identity.
    const seen = (row: InboxItem) => (row.conversation.id === id ? { ...row, isUnread: false } : row);
    // The badges go at once. Coming back, the list reads what the visit really has marked as read.
    if (state?.unread || state?.reactions) {
      // A new entry in a new Map, rather than a change in place, so that whoever compares by
      // reference notices it.
      const read = { ...state, unread: 0, reactions: 0, reactionEmoji: null };
      inbox.setState({ states: new Map(states).set(id, read) });
    }
    // The row's own flag is separate from the counts above. The chat may stand in either list, so
    // both are mapped. `main` and `archive` are still current here, since the write before touched
    // only `states`.
    if (item.isUnread)
      inbox.setState({
        main: { ...main, rows: main.rows.map(seen) },
        archive: { ...archive, rows: archive.rows.map(seen) },
      });
    router.push({ pathname: '/chat/[id]', params: chatParams(item, me) });
  };

  const markAll = async () => {
    const { error } = await markAllAsRead();
    if (error) toast(friendlyError(error.message), 'error');
    // Runs after a failure too, so the list is read afresh either way. The session is asked for
    // only now, after the wait, and without one nothing is reloaded.
    await session()?.loadInbox();
  };

  const showInboxMenu = () => {
    const { hideMuted } = inbox.getState();
    // Counts the list in view, main or archive. At zero the menu leaves out its last action.
    const unread = countUnread(listInView(inbox.getState()).rows);
    const actions: ActionSheetAction[] = [
      {
        label: hideMuted ? 'Show muted chats' : 'Hide muted chats',
        icon: hideMuted ? 'volume-high-outline' : 'volume-mute-outline',
        // Flips the value read when the menu opened, the same one its label was chosen by.
        onPress: () => inbox.setState({ hideMuted: !hideMuted }),
      },
      { label: 'Archived', icon: 'archive-outline', onPress: () => inbox.setState({ archived: true }) },
    ];
    if (unread)
      actions.push({
        label: `Mark all as read (${unread})`,
        icon: 'checkmark-done-outline',
        onPress: markAll,
      });
    sheet.show({ title: 'Inbox', actions });
  };

  const openSaved = async () => {
    const { me, main } = inbox.getState();
    // As a rule the list holds it, and then it opens without a line.
    const held = main.rows.find(({ conversation }) => conversation.type === 'saved');
    // `??` asks the server only when no loaded row is the saved chat.
    const id = held?.conversation.id ?? (await getOrCreateSavedConversation(me));
    // Without an id there is no chat to go to, so a toast takes the place of the navigation.
    if (!id) return toast('Could not open Saved Messages.', 'error');
    router.push({ pathname: '/chat/[id]', params: { id, title: 'Saved Messages', convType: 'saved' } });
  };
  const compose = () =>
    sheet.show({
      title: 'New',
      actions: [
        ...NEW_CHATS.map(({ to, ...entry }) => ({
          ...entry,
          onPress: () => router.push(`/${to}`),
        })),
        { label: 'Saved Messages', icon: 'bookmark-outline', onPress: openSaved },
      ],
    });

  return { open, showInboxMenu, openSaved, compose };
}
