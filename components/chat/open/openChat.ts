import { attachPoll, lacksPoll } from '@/components/chat/attachments/attachPoll';
import { loadCatchUp } from '@/components/chat/header/loadCatchUp';
import { factsOfRow } from '@/components/chat/list/factsOfRow';
import { laterOf, readSeenMark } from '@/components/chat/list/seenMarks';
import {
  changeMessage,
  changeQuotes,
  changeReactions,
  insertMessage,
  mergeLatest,
  reconcile,
  removeMessages,
} from '@/components/chat/open/chatMessages';
import { reloadPins } from '@/components/chat/pins/reloadPins';
import { whenIdle } from '@/lib/async/whenIdle';
import { serverToLocal } from '@/lib/backend/serverClock';
import { supabase } from '@/lib/backend/supabase';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { getPrefs } from '@/lib/settings/prefs';
import { getCurrentUser } from '@/lib/user/session';
import { isActive } from '@/platform/appState';
import {
  getMyReadPosition,
  getPartnerLastRead,
  markAsRead,
  subscribeToPartnerReads,
} from '@/queries/chat/conversations';
import {
  findFirstUnread,
  getMessageById,
  getMessages,
  getMessagesSince,
  listHiddenMessageIds,
  subscribeToMessageChanges,
  subscribeToMessages,
} from '@/queries/chat/messages';
import { subscribeToConversationUpdates, subscribeToPinChanges } from '@/queries/chat/pins';
import { getPollForMessage } from '@/queries/interactive/polls';
import { type ReactionRow, subscribeToReactions } from '@/queries/message/reactions';
import { getUsersByIds, type UserBrief } from '@/queries/people/people';
import { cacheableMessage, readChatCache, rememberChatThread, writeChatCache } from '@/services/chat/cache';
import { loadChatLook, rememberChatLook } from '@/services/chat/chatLook';
import { clearDraft, getDraft } from '@/services/chat/drafts';
import {
  type DeliveredItem,
  flushOutbox,
  onOutboxDelivered,
  outboxFor,
  subscribeOutbox,
} from '@/services/chat/outbox';
import { chatFactLoads, loadPeople } from './chatFacts';
import { type ChatMessage, type ChatParams, type ChatState, type ChatStore, mutedHere } from './chatStore';
import { joinPresence } from './joinPresence';
import { replaySuperReaction } from './replaySuperReaction';

const PAGE = 50;
const MOST_UNREAD = 1000;
const COMPOSER_BY_MS = 4000;

export interface ChatSession {
  /** Reads the newest messages again, whenever some may have been missed. */
  refetchLatest(): Promise<void>;
  noteTyping(text: string): void;
  /** Whether the chat is in front of the person right now. */
  inView(): boolean;
  /** The person looks at the chat again. */
  noteReturn(): void;
  close(): void;
}

type Channel = ReturnType<typeof supabase.channel>;

/** Fills an open chat and keeps it live until it is closed. Nothing that comes later changes it. */
export function openChat(chat: ChatStore, params: ChatParams): ChatSession {
  const { conversationId: id, otherUserId: partner } = chat.getState();
  const channels: Channel[] = [];
  const stops: (() => void)[] = [];
  const arrived = new Set<string>();
  let presence: ReturnType<typeof joinPresence> | undefined;
  let open = true;
  let refetching = false;
  /** The read-mark settings of this visit. */
  let readsOnFocus = true;

  const set = (patch: Partial<ChatState>) => open && chat.setState(patch);
  const setMessages = (change: (messages: ChatMessage[]) => ChatMessage[]) => {
    if (!open) return;
    const messages = change(chat.getState().messages);
    if (messages !== chat.getState().messages) chat.setState({ messages });
  };
  let firstPage: ReturnType<typeof getMessages> | undefined;
  /** What the first screenful doesn't need: asked for after its messages. A failure leaves the first value. */
  const later = (load: () => Promise<unknown> | unknown) =>
    Promise.allSettled([firstPage]).then(() =>
      whenIdle(() => {
        if (open) Promise.resolve(load()).catch(() => {});
      }),
    );
  const inView = () => open && chat.getState().focused && isActive();

  /** At the newest end all that has come counts as read; elsewhere the messages of others are counted. */
  function noteArrived(messages: ChatMessage[]) {
    const state = chat.getState();
    const { me, atBottom, newCount, readTracking } = state;
    if (atBottom) {
      if (me && readTracking !== 'pending' && readsOnFocus && inView()) markAsRead(me, id);
      return;
    }
    const muted = mutedHere(state);
    const news = messages.filter(({ sender_id: by }) => by !== me && !muted.has(by ?? ''));
    if (news.length) set({ newCount: newCount + news.length });
  }

  // ------------------------------------------------------------------------------------ what arrives

  /** Those who write here without being in the list of members: my partner, and me. Each is asked for once. */
  const people = new Map<string, Promise<UserBrief | null>>();
  function personOf(person: string): Promise<UserBrief | null> {
    const asked = people.get(person) ?? getUsersByIds([person]).then((found) => found[person] ?? null);
    people.set(person, asked);
    return asked;
  }
  let mine: UserBrief | null = null;

  async function completeMessage(message: ChatMessage): Promise<ChatMessage> {
    const { members, messages } = chat.getState();
    const sender = message.sender_id;
    const listed = messages.find((other) => other.id === message.reply_to_id);
    const [users, poll, reply] = await Promise.all([
      message.users ?? members.find((member) => member.id === sender) ?? (sender ? personOf(sender) : null),
      lacksPoll(message) ? getPollForMessage(message.id) : null,
      message.reply_to_id
        ? listed?.users
          ? listed
          : getMessageById(message.reply_to_id).then(({ data }) => data)
        : null,
    ]);
    return {
      ...message,
      users,
      polls: poll?.data ?? message.polls,
      reply_to: reply ? { ...reply, users: reply.users ?? null } : (message.reply_to ?? null),
      reactions: message.reactions ?? [],
    };
  }

  async function onInsert(row: ChatMessage) {
    arrived.add(row.id);
    const message = await completeMessage(row).catch(() => row);
    const { me, messages } = chat.getState();
    if (!open || messages.some((other) => other.id === row.id)) return;
    setMessages((held) => insertMessage(held, message));
    if (lacksPoll(message)) attachPoll(chat, message.id);
    inboxChanged();
    // Somebody came, left or has another role.
    if (message.is_system && !partner) loadPeople(id, me, set).catch(() => {});
    noteArrived([message]);
  }

  function onUpdate(row: ChatMessage) {
    setMessages((held) =>
      changeMessage(held, row.id, (message) => {
        const { content, edited_at, thread_count, forward_count } = row;
        const next = { ...message, content, edited_at, thread_count, forward_count };
        if (row.expires_at && !message.expires_at) {
          next.expires_at = row.expires_at;
          next.expiresAtLocal = row.expire_after_read_seconds
            ? Date.now() + row.expire_after_read_seconds * 1000
            : serverToLocal(row.expires_at);
        }
        // Of view-once media the row holds no address, and what I sent is still on my screen.
        if ('media_url' in row && !row.view_once) {
          const { media_url, media_type, media_name, alt_text } = row;
          Object.assign(next, { media_url, media_type, media_name, alt_text });
        }
        // Somebody looked at what I sent to be seen once: it leaves my screen too.
        const isSeen = !!row.view_once_opens && message.sender_id === chat.getState().me;
        if (isSeen && message.view_once) {
          next.view_once_opens = row.view_once_opens;
          next.viewed_at ??= new Date().toISOString();
        }
        return next;
      }),
    );
    const { content } = row;
    setMessages((held) =>
      changeQuotes(held, row.id, (quote) => (quote.content === content ? quote : { ...quote, content })),
    );
    const pin = chat.getState().pins.find((pinned) => pinned.id === row.id);
    if (pin && pin.content !== content) reloadPins(chat);
  }

  /** Deleted words are not to be read anywhere else either. */
  function onDelete(gone: string) {
    setMessages((held) => changeQuotes(removeMessages(held, [gone]), gone, () => null));
    if (chat.getState().replyTo?.id === gone) set({ replyTo: null });
  }

  function onReaction(event: 'INSERT' | 'UPDATE' | 'DELETE', row: ReactionRow) {
    const { me } = chat.getState();
    const isNews = event !== 'DELETE' && row.is_super && row.user_id !== me;
    if (isNews && getPrefs().super_reactions_enabled !== false) set({ burst: { emoji: row.emoji } });
    setMessages((held) =>
      changeMessage(held, row.message_id, (message) => {
        const next = changeReactions(message.reactions, event, row);
        return next === message.reactions ? message : { ...message, reactions: next };
      }),
    );
  }

  /** A text of mine that the backend took; its live event may come before or after. */
  function onDelivered(item: DeliveredItem) {
    if (item.conversationId !== id) return;
    const { messages } = chat.getState();
    const replied = messages.find((message) => message.id === item.replyToId);
    const look = item.textStyle && {
      text_style: item.textStyle,
      ...(item.textWeight && { text_weight: item.textWeight }),
      ...(item.textIntensity && { text_intensity: item.textIntensity }),
    };
    const metadata = { ...(item.silent && { silent: true }), ...(look || {}) };
    setMessages((held) =>
      insertMessage(held, {
        id: item.id,
        conversation_id: id,
        sender_id: item.senderId,
        content: item.content,
        media_url: null,
        media_type: null,
        media_name: null,
        created_at: item.serverCreatedAt,
        edited_at: null,
        reply_to_id: item.replyToId,
        is_forwarded: false,
        users: mine,
        reply_to: replied ? { ...replied, users: replied.users ?? null } : null,
        reactions: [],
        client_metadata: Object.keys(metadata).length ? metadata : null,
      }),
    );
  }

  // ------------------------------------------------------------------------------------ reading again

  const store = (page: ChatMessage[]) => {
    const { me } = chat.getState();
    writeChatCache(
      id,
      page.map((message) => cacheableMessage(message, me)),
    );
  };

  /** The line works: texts that wait for it need not wait for their next try. */
  const sendWaiting = () => flushOutbox().catch(() => {});

  async function refetchLatest() {
    if (refetching || !open || !chat.getState().me) return;
    refetching = true;
    try {
      const newest = chat.getState().messages.at(-1)?.created_at;
      const { data, joined } = newest
        ? await getMessagesSince(id, newest)
        : { ...(await getMessages(id)), joined: true };
      if (!data) return;
      sendWaiting();
      if (!open) return;
      const { firstPageIn } = chat.getState();
      setMessages((held) => mergeLatest(held, data, joined));
      set({ loadFailed: false, loaded: true, firstPageIn: true });
      if (!joined) set({ hasOlder: true });
      else if (!firstPageIn) set({ hasOlder: data.length >= PAGE });
      store(data.slice(-PAGE));
      const missed = data.filter(({ created_at }) => newest && created_at > newest);
      if (missed.length) noteArrived(missed);
    } finally {
      refetching = false;
    }
  }

  // ------------------------------------------------------------------------------------ the first load

  async function findUnread(me: string, markReadNow: () => void) {
    const [position, mark] = await Promise.all([
      getMyReadPosition(id, me).catch(() => null),
      readSeenMark(id),
    ]);
    const since = laterOf(position, mark);
    const first = since && !params.msg ? await findFirstUnread(id, me, since).catch(() => null) : null;
    if (!open) return;
    if (since && first && first.count <= MOST_UNREAD) set({ unread: { since, ...first } });
    else {
      set({ readTracking: 'off' });
      markReadNow();
    }
    const { ai_auto_summarize_threads: sumsUp, ai_features_enabled: hasAi } = getPrefs();
    if (since && sumsUp && hasAi !== false) later(() => loadCatchUp(chat, since));
  }

  function followPartnerReads(person: string) {
    const take = (partnerLastRead: string | null) => {
      set({ partnerLastRead });
      if (partnerLastRead) rememberChatLook(id, { partnerLastRead });
    };
    channels.push(subscribeToPartnerReads(id, person, take));
    later(async () => {
      const read = await getPartnerLastRead(id, person);
      const held = chat.getState().partnerLastRead;
      if (!(held && read && held > read)) take(read);
    });
  }

  /** A draft that was sent from elsewhere meanwhile is no draft any more. */
  async function cleanDraft(page: ChatMessage[], me: string) {
    const sent = page.findLast((message) => message.sender_id === me)?.content?.trim();
    if (sent && (await getDraft(id)).trim() === sent) await clearDraft(id);
  }

  async function start() {
    set({ firstPageIn: false });
    const look = await loadChatLook(id);
    if (look && open) {
      const { title, composerKnown } = chat.getState();
      set({ wallpaperId: look.wallpaperId, visuals: look.visuals });
      if ((!title || title === 'Chat') && look.title) set({ title: look.title });
      if (look.composer && !composerKnown) set({ ...look.composer, composerKnown: true });
    }
    const timer = setTimeout(() => set({ composerKnown: true }), COMPOSER_BY_MS);
    stops.push(() => clearTimeout(timer));
    firstPage = getMessages(id);
    const { data } = await getCurrentUser();
    const me = data.user?.id;
    if (!me || !open) return;
    set({ me });

    const cached = await readChatCache(id);
    if (cached?.length && !chat.getState().firstPageIn) {
      setMessages((held) => reconcile(held, cached));
      set({ loaded: true });
    }

    const prefs = getPrefs();
    readsOnFocus = prefs.mark_read_on_focus !== false;
    const delaySeconds = prefs.read_receipt_delay_seconds || 0;
    const receipts = prefs.show_read_receipts !== false;
    set({
      hideForwardCount: !!prefs.hide_forward_count,
      readSettings: { receipts, onFocus: readsOnFocus, delaySeconds },
    });
    const markReadNow = () => {
      if (!readsOnFocus) return;
      if (delaySeconds) setTimeout(() => markAsRead(me, id), delaySeconds * 1000);
      else markAsRead(me, id);
    };
    findUnread(me, markReadNow).catch(() => set({ readTracking: 'off' }));
    listHiddenMessageIds(me, id).then((ids) => ids.length && set({ hiddenIds: new Set(ids) }));

    later(async () => {
      mine = await personOf(me);
    });
    for (const load of chatFactLoads(chat.getState(), set)) later(load);
    if (partner && receipts && prefs.show_others_read_receipts !== false) followPartnerReads(partner);
    later(() => reloadPins(chat));

    channels.push(
      subscribeToPinChanges(id, () => open && reloadPins(chat)),
      subscribeToConversationUpdates(id, (row) => set(factsOfRow(chat.getState(), row))),
      subscribeToMessages(
        id,
        ({ new: row }) => onInsert(row),
        // Whatever came before the channel was open is missing: after the first page as after a break.
        () => firstPage?.then(refetchLatest),
      ),
      subscribeToReactions(
        id,
        (messageId) => chat.getState().messages.some((message) => message.id === messageId),
        onReaction,
      ),
      subscribeToMessageChanges(id, onUpdate, onDelete),
    );
    later(() => {
      presence = joinPresence(chat);
    });

    const page = await firstPage;
    if (page.data) sendWaiting();
    if (!open) return;
    if (!page.data) return set({ loadFailed: true });
    const messages = page.data;
    setMessages((held) => {
      const inPage = new Set(messages.map((message) => message.id));
      const live = held.filter((message) => arrived.has(message.id) && !inPage.has(message.id));
      return reconcile(held, [...messages, ...live]);
    });
    set({ loadFailed: false, firstPageIn: true, loaded: true, hasOlder: messages.length === PAGE });
    cleanDraft(messages, me).catch(() => {});
    store(messages);
    replaySuperReaction(chat).catch(() => {});
  }

  const showOutbox = () => set({ outbox: outboxFor(id) });
  stops.push(subscribeOutbox(showOutbox), onOutboxDelivered(onDelivered));
  showOutbox();
  start().catch(() => set({ loadFailed: true }));

  return {
    refetchLatest,
    inView,
    noteReturn: () => noteArrived([]),
    noteTyping: (text) => presence?.noteTyping(text),
    close() {
      if (!open) return;
      const { messages } = chat.getState();
      if (messages.length) {
        const { me } = chat.getState();
        rememberChatThread(
          id,
          messages.slice(-PAGE).map((message) => cacheableMessage(message, me)),
        );
      }
      open = false;
      for (const stop of stops) stop();
      for (const channel of channels) supabase.removeChannel(channel).catch(() => {});
      presence?.close();
    },
  };
}
