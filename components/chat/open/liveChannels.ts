import { reloadPins } from '@/components/chat/pins/reloadPins';
import { closeChannel } from '@/lib/backend/supabase';
import { subscribeToMessageChanges, subscribeToMessages } from '@/queries/chat/liveMessages';
import {
  type ConversationUpdate,
  subscribeToConversationUpdates,
  subscribeToPinChanges,
} from '@/queries/chat/pins';
import { subscribeToPartnerReads } from '@/queries/chat/readMarks';
import { subscribeToReactions } from '@/queries/message/reactions';
import { rememberChatLook } from '@/services/chat/chatLook';
import { takeDeletion, takeReaction, takeUpdate } from './arrivals';
import { showsPartnerReads } from './chatFacts';
import type { ChatMessage } from './chatStore';
import { joinPresence } from './joinPresence';
import type { Visit } from './visit';

interface Listeners {
  onMessage(row: ChatMessage): void;
  onReaction(): void;
  onRow(row: ConversationUpdate): void;
  /** The line stands, for the first time or again. What happened before comes by no event. */
  onJoined(): void;
}

function openChannels(visit: Visit, listeners: Listeners) {
  const { id } = visit;
  const isListed = (messageId: string) => visit.get().messages.some((message) => message.id === messageId);
  const channels = [
    subscribeToPinChanges(id, () => reloadPins(visit.chat)),
    subscribeToConversationUpdates(id, listeners.onRow),
    subscribeToMessageChanges(
      id,
      (row) => takeUpdate(visit, row),
      (gone) => takeDeletion(visit, gone),
    ),
    subscribeToReactions(id, isListed, (event, row) => {
      takeReaction(visit, event, row);
      listeners.onReaction();
    }),
    subscribeToMessages(id, ({ new: row }) => listeners.onMessage(row), listeners.onJoined),
  ];
  let presence: ReturnType<typeof joinPresence> | undefined;

  /** These wait until it is known that I am in the chat, and with whom. */
  function followPeople() {
    const { myself, otherUserId: partner, convType } = visit.get();
    if (!myself || presence || convType === 'channel' || convType === 'saved') return;
    presence = joinPresence(visit);
    if (!partner || !showsPartnerReads()) return;
    channels.push(
      subscribeToPartnerReads(id, partner, (partnerLastRead) => {
        visit.set({ partnerLastRead });
        rememberChatLook(id, { partnerLastRead });
      }),
    );
  }
  const stopWaiting = visit.chat.subscribe(followPeople);
  followPeople();

  return {
    noteTyping: (text: string) => presence?.noteTyping(text),
    close() {
      stopWaiting();
      presence?.close();
      for (const channel of channels) closeChannel(channel);
    },
  };
}

/** Chat → its screens, the newest last. A channel of one name exists once, so only the newest listens. */
const screens = new Map<string, { listen(): void; pause(): void }[]>();

/** Keeps a visit live. A second screen of the same chat takes the channels over, and gives them back when it goes. */
export function liveChannels(visit: Visit, listeners: Listeners) {
  let channels: ReturnType<typeof openChannels> | null = null;
  const mine = {
    listen() {
      channels ??= openChannels(visit, listeners);
    },
    pause() {
      channels?.close();
      channels = null;
    },
  };
  const beneath = screens.get(visit.id) ?? [];
  beneath.at(-1)?.pause();
  screens.set(visit.id, [...beneath, mine]);
  mine.listen();

  visit.atEnd(() => {
    mine.pause();
    const left = screens.get(visit.id)?.filter((screen) => screen !== mine) ?? [];
    if (left.length) screens.set(visit.id, left);
    else screens.delete(visit.id);
    left.at(-1)?.listen();
  });
  return { noteTyping: (text: string) => channels?.noteTyping(text) };
}
