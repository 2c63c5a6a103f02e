import { createContext, type ReactNode, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { EditMediaChange } from '@/components/chat/composer/editMedia';
import { peekMyUserId } from '@/lib/user/session';
import type { ChatMemberBrief } from '@/queries/chat/chatFacts';
import type { MemberUser } from '@/queries/chat/conversations';
import type { MessageRow } from '@/queries/chat/messages';
import type { ChatPin } from '@/queries/chat/pins';
import type { MemberTagMap } from '@/queries/groups/memberTags';
import { peekChatLook } from '@/services/chat/chatLook';
import { type OutboxItem, outboxFor } from '@/services/chat/outbox';

/** What the route hands over; all but the id may be missing. */
export type ChatParams = {
  id: string;
  title?: string;
  otherUserId?: string;
  convType?: string;
  msg?: string;
};

/** A message of the open chat. `expiresAtLocal` is its end by this phone's clock. */
export type ChatMessage = MessageRow & { expiresAtLocal?: number };

type ChatPolicy = {
  allow_member_to_pin: boolean;
  subscribers_visible: boolean;
  mod_required_for_first_post: boolean;
  /** `null` until it is known, which counts as on. */
  restrict_saving: boolean | null;
  created_by: string | null;
};

/** Where my unread messages begin. */
type UnreadAnchor = { since: string; firstAt: string; count: number };

/** Moves the list of the open chat. */
interface ListHandle {
  /** Shows a message and marks it for a moment; older pages are loaded until it is there. */
  jumpTo(messageId: string): void;
  /** Scrolls to what is in the list already: 0 is the upper edge of the view, 1 the lower one. */
  scrollTo(itemId: string, viewPosition: number): void;
  scrollToNewest(): void;
}

/** What is open above the chat; one thing at a time. */
export type ChatSheet =
  | { kind: 'actions' | 'history' | 'readers' | 'thread' | 'report' | 'reactions'; message: ChatMessage }
  | { kind: 'emoji'; message: ChatMessage }
  | { kind: 'delete'; messages: ChatMessage[] }
  | { kind: 'tip' | 'gift'; message: ChatMessage }
  | { kind: 'text'; text: string }
  | { kind: 'pin'; mode: 'set' | 'change' | 'remove' }
  | { kind: 'dates' | 'liveChat' | 'wallpaper' | 'rules' | 'nickname' | 'labels' };

/** All that the screen of one open chat holds. Its pieces read what they need through `useChat`. */
export type ChatState = {
  conversationId: string;
  otherUserId: string | null;
  me: string;
  title: string;
  isChannel: boolean;
  /** As the route named it; "saved" tells the private notes from a group. */
  convType: string | null;
  /** I am not in this chat, or there is none. */
  isOutsider: boolean;
  /** Empty until the chat's facts are in, and so is my partner. */
  myself: MemberUser | null;
  partner: MemberUser | null;

  /** Oldest first. */
  messages: ChatMessage[];
  loaded: boolean;
  showLoader: boolean;
  firstPageIn: boolean;
  hasOlder: boolean;
  loadingOlder: boolean;
  loadFailed: boolean;
  /** Deleted for myself during this visit; no page brings those of earlier ones. */
  hiddenIds: ReadonlySet<string>;
  starredIds: ReadonlySet<string>;
  mutedSenders: ReadonlySet<string>;
  outbox: OutboxItem[];

  canPostInChannel: boolean;
  adminsOnlyPost: boolean;
  isAdmin: boolean;
  composerKnown: boolean;
  subscriberCount: number;
  memberCount: number;
  description: string | null;
  chatAvatar: string | null;
  policy: ChatPolicy;
  slowModeSeconds: number;
  disappearingSeconds: number | null;
  wallpaperId: string | null;
  visuals: {
    theme_color: string | null;
    background_image_url: string | null;
    bubble_radius: number | null;
  };
  /** Empty once it was closed. */
  welcomeMessage: string | null;
  rules: string | null;
  /** Until somebody has closed the hint at them. */
  showsRules: boolean;
  /** What was said while I was away, summed up. */
  catchUp: { count: number; summary: string | null } | null;
  members: ChatMemberBrief[];
  memberTags: MemberTagMap;
  scheduledCount: number;
  pins: ChatPin[];

  partnerAvatar: string | null;
  partnerLastSeen: string | null;
  /** How my partner says they are, in one line. */
  partnerStatus: string | null;
  /** What my partner is doing, and until when they are away. */
  partnerActivity: { kind: string; detail: string | null } | null;
  partnerAway: { until: string; reply: string | null } | null;
  partnerOnline: boolean;
  partnerRefuses: boolean;
  /** A direct chat whose other account was deleted. */
  partnerIsGone: boolean;
  partnerAllows: { polls: boolean; tips: boolean; gifts: boolean; calls: boolean };
  partnerLastRead: string | null;
  /** Ids of those who are writing now. */
  typing: string[];

  /** How far I had read when I came. */
  readBefore: string | null;
  unread: UnreadAnchor | null;
  readTracking: 'pending' | 'tracking' | 'off';
  readSettings: { receipts: boolean; onFocus: boolean; delaySeconds: number };
  atBottom: boolean;
  newCount: number;
  hideForwardCount: boolean;
  focused: boolean;

  /** What the composer and the actions share. Setting `editing` brings the message's text into the field. */
  replyTo: ChatMessage | null;
  editing: ChatMessage | null;
  /** What is to become of the attachment of the edited message. */
  mediaChange: EditMediaChange | null;
  /** What stands in the field. */
  text: string;
  /** For the next message only. */
  textStyle: string | null;
  /** A text or an edit is being checked or saved. */
  sending: boolean;
  /** A file is on its way up. Photos and videos show their own progress. */
  uploading: boolean;
  highlightedId: string | null;
  /** The message that follows a finger. */
  swipedId: string | null;
  /** The messages on screen, the newest first. */
  visibleIds: string[];
  selecting: boolean;
  selectedIds: ReadonlySet<string>;
  searchOpen: boolean;
  searchText: string;
  /** Which of the messages found is shown, counted from the oldest. */
  searchIndex: number;
  sheet: ChatSheet | null;
  /** The super reaction that plays over the screen; each one is an object of its own. */
  burst: { emoji: string } | null;
  /** Empty until the list is on screen. */
  list: ListHandle | null;
};

export type ChatStore = StoreApi<ChatState>;

const DEFAULT_POLICY: ChatPolicy = {
  allow_member_to_pin: false,
  subscribers_visible: true,
  mod_required_for_first_post: false,
  restrict_saving: null,
  created_by: null,
};

export const namesTitle = (title?: string): title is string => !!title && title !== 'Chat';

/** The first paint: everything that is known without asking anybody. */
export function createChatStore(params: ChatParams, messages: ChatMessage[] = []): ChatStore {
  const look = peekChatLook(params.id);
  const otherUserId = params.otherUserId || null;
  return createStore<ChatState>(() => ({
    conversationId: params.id,
    otherUserId,
    me: peekMyUserId() ?? '',
    title: namesTitle(params.title) ? params.title : (look?.title ?? params.title ?? ''),
    isChannel: params.convType === 'channel',
    convType: params.convType ?? null,
    isOutsider: false,
    myself: null,
    partner: null,
    messages,
    loaded: messages.length > 0,
    showLoader: false,
    firstPageIn: false,
    hasOlder: true,
    loadingOlder: false,
    loadFailed: false,
    hiddenIds: new Set(),
    starredIds: new Set(),
    mutedSenders: new Set(),
    outbox: outboxFor(params.id),
    canPostInChannel: look?.composer?.canPostInChannel ?? false,
    adminsOnlyPost: look?.composer?.adminsOnlyPost ?? false,
    isAdmin: look?.composer?.isAdmin ?? false,
    composerKnown: !!otherUserId || !!look?.composer,
    subscriberCount: 0,
    memberCount: 0,
    description: look?.description ?? null,
    chatAvatar: otherUserId ? null : (look?.avatarUrl ?? null),
    policy: { ...DEFAULT_POLICY, restrict_saving: look?.restrictSaving ?? null },
    slowModeSeconds: 0,
    disappearingSeconds: null,
    wallpaperId: look?.wallpaperId ?? null,
    visuals: look?.visuals ?? { theme_color: null, background_image_url: null, bubble_radius: null },
    welcomeMessage: null,
    rules: null,
    showsRules: false,
    catchUp: null,
    members: [],
    memberTags: {},
    scheduledCount: 0,
    pins: look?.pinned ? [look.pinned] : [],
    partnerAvatar: otherUserId ? (look?.avatarUrl ?? null) : null,
    partnerLastSeen: look?.lastSeen ?? null,
    partnerStatus: null,
    partnerActivity: null,
    partnerAway: null,
    partnerOnline: false,
    partnerRefuses: false,
    partnerIsGone: false,
    partnerAllows: { polls: true, tips: true, gifts: true, calls: true },
    partnerLastRead: look?.partnerLastRead ?? null,
    typing: [],
    readBefore: null,
    unread: null,
    readTracking: 'pending',
    readSettings: { receipts: true, onFocus: true, delaySeconds: 0 },
    atBottom: true,
    newCount: 0,
    hideForwardCount: false,
    focused: true,
    replyTo: null,
    editing: null,
    mediaChange: null,
    text: '',
    textStyle: null,
    sending: false,
    uploading: false,
    highlightedId: null,
    swipedId: null,
    visibleIds: [],
    selecting: false,
    selectedIds: new Set(),
    searchOpen: false,
    searchText: '',
    searchIndex: 0,
    sheet: null,
    burst: null,
    list: null,
  }));
}

/** Neither a direct message nor a channel: groups and the private notes. */
export const isGroupLike = (chat: ChatState) =>
  !chat.otherUserId && !chat.isChannel && chat.convType !== 'dm';

const NOBODY: ReadonlySet<string> = new Set();

/** Whose messages stay out of the list: people are muted in groups only. */
export const mutedHere = (chat: ChatState) => (isGroupLike(chat) ? chat.mutedSenders : NOBODY);

export const mayWrite = (chat: ChatState) =>
  chat.composerKnown &&
  !(isGroupLike(chat) && chat.adminsOnlyPost && !chat.isAdmin) &&
  !(chat.isChannel && !chat.canPostInChannel) &&
  !chat.partnerRefuses &&
  !chat.partnerIsGone;

/** Others' messages stay in this chat: no copying, saving or forwarding. */
export const isProtected = (chat: ChatState) =>
  chat.policy.restrict_saving !== false && (!!chat.otherUserId || !chat.isAdmin);

/** The kind that clearing and deleting ask for. */
export const kindOf = (chat: ChatState): 'dm' | 'channel' | 'saved' | 'group' =>
  chat.otherUserId ? 'dm' : chat.isChannel ? 'channel' : chat.convType === 'saved' ? 'saved' : 'group';

const ChatContext = createContext<ChatStore | null>(null);

export function ChatProvider({ store, children }: { store: ChatStore; children: ReactNode }) {
  return <ChatContext.Provider value={store}>{children}</ChatContext.Provider>;
}

/** The store itself, for callbacks that read or change the chat without redrawing. */
export function useChatStore(): ChatStore {
  const store = useContext(ChatContext);
  if (!store) throw new Error('This piece belongs inside a chat screen.');
  return store;
}

/** One part of the open chat; redraws when that part changes. */
export const useChat = <Part,>(pick: (chat: ChatState) => Part): Part => useStore(useChatStore(), pick);
