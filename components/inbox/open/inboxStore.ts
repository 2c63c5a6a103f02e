import { createContext, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { InboxView, ListStates } from '@/components/inbox/open/inboxModel';
import { peekMyUserId } from '@/lib/user/session';
import type { InboxItem } from '@/queries/chat/conversations';
import type { ChatFolder } from '@/queries/inbox/folders';
import type { PersonMark } from '@/queries/people/presence';
import type { StoryGroup } from '@/queries/people/stories';

export interface MyProfile {
  avatar_url: string | null;
  display_name: string | null;
  username: string | null;
  phone?: string | null;
  cover_url?: string | null;
}

/** The loaded part of one list, in its order. */
export interface ChatList {
  rows: InboxItem[];
  hasMore: boolean;
  /** "waiting" until the backend has answered; "failed" when it couldn't. */
  status: 'waiting' | 'loaded' | 'failed';
}

/** All that the screen with my chats holds. Its pieces read what they need through `useInbox`. */
export interface InboxState extends InboxView {
  me: string;
  main: ChatList;
  archive: ChatList;
  /** The archived chats are on screen instead of the main list. */
  archived: boolean;
  /** Grows with each read of the lists: what was looked up about them is looked up again. */
  generation: number;
  loadingMore: boolean;
  states: ListStates;
  drafts: ReadonlyMap<string, string>;
  folders: ChatFolder[];
  stories: StoryGroup[];
  profile: MyProfile | null;
  /** Status and badge of the people I have direct chats with. */
  marks: ReadonlyMap<string, PersonMark>;
  online: ReadonlySet<string>;
}

export type InboxStore = StoreApi<InboxState>;

const NO_CHATS: ChatList = { rows: [], hasMore: false, status: 'waiting' };

export const createInboxStore = (): InboxStore =>
  createStore<InboxState>(() => ({
    me: peekMyUserId() ?? '',
    main: NO_CHATS,
    archive: NO_CHATS,
    archived: false,
    generation: 0,
    loadingMore: false,
    states: new Map(),
    drafts: new Map(),
    folders: [],
    stories: [],
    profile: null,
    marks: new Map(),
    online: new Set(),
    base: 'all',
    place: null,
    searching: false,
    query: '',
    hideMuted: false,
  }));

/** The list on screen. */
export const listInView = (inbox: InboxState): ChatList => (inbox.archived ? inbox.archive : inbox.main);

export const InboxContext = createContext<InboxStore | null>(null);

/** The store itself, for callbacks that read or change it without redrawing. */
export function useInboxStore(): InboxStore {
  const store = useContext(InboxContext);
  if (!store) throw new Error('This piece belongs inside the list of chats.');
  return store;
}

/** One part of the list of chats; redraws when that part changes. */
export const useInbox = <Part>(pick: (inbox: InboxState) => Part): Part => useStore(useInboxStore(), pick);
