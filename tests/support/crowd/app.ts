/*
 * Runs the app's own stores and live connections for one person and leaves out the drawing. After
 * `signIn`, `start` opens the list of chats, follows settings and messages, and returns a handle
 * to read the list and the banners and to open chats. Whatever it starts leaves its closing
 * function in one shared list, which `stop` works through. The client, the preferences and the
 * open chat belong to the modules, so one copy of them serves one person.
 */
import type { Session } from '@supabase/supabase-js';
import { createChatStore } from '@/components/chat/open/chatStore';
import { openChat } from '@/components/chat/open/openChat';
import { createInboxStore } from '@/components/inbox/open/inboxStore';
import { openInbox } from '@/components/inbox/open/openInbox';
import { supabase } from '@/lib/backend/supabase';
import { getOpenChat, setOpenChat } from '@/lib/chat/chatEvents';
import { getPrefs } from '@/lib/settings/prefs';
import { getInboxOrNull } from '@/queries/chat/conversations';
import { getMessages, sendMessage } from '@/queries/chat/messages';
import { searchConversation, searchMyMessages } from '@/queries/chat/search';
import { listSharedItems } from '@/queries/chat/sharedMedia';
import { type FeedMessage, followMyChats } from '@/queries/inbox/chatFeed';
import { getChatListState } from '@/queries/inbox/chatState';
import { peekChatCache } from '@/services/chat/cache';
import { messageAlert } from '@/services/notifications/messageAlert';
import { followSettings } from '@/services/settings/followSettings';

// The app without its screens. phones.ts gives each person a copy of this and of all that it imports.

export const queries = {
  getChatListState,
  getInboxOrNull,
  getMessages,
  listSharedItems,
  searchConversation,
  searchMyMessages,
  sendMessage,
};

export const signIn = (session: Session) => supabase.auth.setSession(session);

/** Starts what runs behind the list of chats and the banner. Resolves when the chats are heard. */
export async function start(me: string, onMessage?: (message: FeedMessage) => void) {
  const inbox = createInboxStore();
  const list = openInbox(inbox, () => {});
  const banners: string[] = [];
  const alerted = new Set<string>();
  const stops = [list.close, followSettings(me)];
  await new Promise<void>((onListening) => {
    // The caller hears of a message before its banner is worked out. Preferences and the open chat
    // are read anew for each message, so a chat opened later counts, while `alerted` is one set
    // for the whole run. An alert that fails gives no banner and doesn't disturb the feed.
    const hear = async (message: FeedMessage) => {
      onMessage?.(message);
      const situation = { me, prefs: getPrefs(), openChat: getOpenChat(), inCall: false, alerted };
      const alert = await messageAlert(message, situation).catch(() => null);
      if (alert) banners.push(`${alert.title}: ${alert.preview}`);
    };
    stops.push(followMyChats(me, { onMessage: hear, onListening }));
  });

  return {
    inbox,
    banners,
    threadOf: peekChatCache,
    /** Opens a chat over the list, as a phone does. */
    open(params: Parameters<typeof createChatStore>[0]) {
      const chat = createChatStore(params);
      // The list loses focus and the chat is named as the open one before it starts loading, so a
      // message that arrives meanwhile is already judged against it.
      list.setFocused(false);
      setOpenChat(params.id);
      stops.push(openChat(chat, params).close);
      return chat;
    },
    async stop() {
      // The followers close first, opened chats included, and then the channels still left on the
      // client are removed.
      for (const stop of stops) stop();
      await supabase.removeAllChannels();
    },
  };
}
