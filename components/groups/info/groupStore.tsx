import { createContext, type ReactNode, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { TextPromptModalProps } from '@/components/ui/TextPromptModal';
import { peekMyUserId } from '@/lib/user/session';
import { BLANK_GROUP, type GroupChat } from '@/queries/groups/groupInfo';
import type { GroupMember } from '@/queries/groups/members';
import type { MemberTagMap } from '@/queries/groups/memberTags';

export type GroupCategory = 'members' | 'invites' | 'permissions' | 'moderation' | 'messages' | 'look';

/** A question for one text, as `TextPromptModal` puts it. */
export type Prompt = Omit<TextPromptModalProps, 'visible' | 'onClose'>;

/** All that the information screen of a group holds. Its pieces read what they need through `useGroup`. */
export interface GroupState {
  id: string;
  me: string;
  loaded: boolean;
  chat: GroupChat;
  inviteToken: string | null;
  myRole: string | null;
  mutedUntil: string | null;
  /** Those I may see. */
  members: GroupMember[];
  /** Everybody, where the backend could tell. */
  memberCount: number;
  tags: MemberTagMap;
  uploading: boolean;
  category: GroupCategory | null;
  searching: boolean;
  showsQr: boolean;
  prompt: Prompt | null;
  /** Reads it all again. */
  reload: () => Promise<unknown>;
}

export type GroupStore = StoreApi<GroupState>;

export const createGroupStore = (
  id: string,
  title: string | undefined,
  reload: GroupState['reload'],
): GroupStore =>
  createStore<GroupState>(() => ({
    id,
    me: peekMyUserId() ?? '',
    loaded: false,
    chat: { ...BLANK_GROUP, name: title || null },
    inviteToken: null,
    myRole: null,
    mutedUntil: null,
    members: [],
    memberCount: 0,
    tags: {},
    uploading: false,
    category: null,
    searching: false,
    showsQr: false,
    prompt: null,
    reload,
  }));

export const nameOfGroup = ({ chat }: Pick<GroupState, 'chat'>): string =>
  chat.name || (chat.type === 'channel' ? 'Channel' : 'Group');

export const isMuted = ({ mutedUntil }: Pick<GroupState, 'mutedUntil'>): boolean =>
  !!mutedUntil && Date.parse(mutedUntil) > Date.now();

const GroupContext = createContext<GroupStore | null>(null);

export const GroupProvider = ({ group, children }: { group: GroupStore; children: ReactNode }) => (
  <GroupContext.Provider value={group}>{children}</GroupContext.Provider>
);

export function useGroupStore(): GroupStore {
  const group = useContext(GroupContext);
  if (!group) throw new Error('Outside a GroupProvider');
  return group;
}

/** Part of what the screen holds; draws again when that part changes. */
export const useGroup = <Part,>(pick: (group: GroupState) => Part): Part => useStore(useGroupStore(), pick);
