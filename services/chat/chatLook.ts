import { onUserChange } from '@/lib/user/userStore';
import type { ChatPin } from '@/queries/chat/pins';
import { readCache, readCacheMany, writeCache } from '@/services/chat/cache';

/** What a chat's screen shows before any answer is there. */
export interface ChatLook {
  wallpaperId: string | null;
  visuals: {
    theme_color: string | null;
    background_image_url: string | null;
    bubble_radius: number | null;
  };
  avatarUrl?: string | null;
  title?: string;
  /** For a link that names only the chat. */
  kind?: { convType: string; otherUserId?: string };
  description?: string | null;
  /** When my partner was last here, as far as I may know. */
  lastSeen?: string | null;
  partnerLastRead?: string | null;
  /** Who may write; only groups and channels have it. */
  composer?: { canPostInChannel: boolean; adminsOnlyPost: boolean; isAdmin: boolean };
  /** Whether its content is protected; missing until that was read once. */
  restrictSaving?: boolean;
  /** The newest pin. */
  pinned?: ChatPin | null;
}

const BASE: ChatLook = {
  wallpaperId: null,
  visuals: { theme_color: null, background_image_url: null, bubble_radius: null },
};

const looks = new Map<string, ChatLook>();
/** Chats whose stored look was asked for in this run. */
const warmed = new Set<string>();

onUserChange(() => {
  looks.clear();
  warmed.clear();
});

const keyOf = (conversationId: string) => `chatlook:${conversationId}`;

export const peekChatLook = (conversationId: string): ChatLook | null => looks.get(conversationId) ?? null;

/** Keeps what a list of chats knows, for as long as the app runs. */
export function seedChatLook(conversationId: string, patch: Partial<ChatLook>): void {
  looks.set(conversationId, { ...(looks.get(conversationId) ?? BASE), ...patch });
}

/** Keeps it for the next start too. */
export function rememberChatLook(conversationId: string, patch: Partial<ChatLook>): void {
  seedChatLook(conversationId, patch);
  writeCache(keyOf(conversationId), looks.get(conversationId));
}

export async function loadChatLook(conversationId: string): Promise<ChatLook | null> {
  if (!looks.has(conversationId)) {
    const stored = await readCache<ChatLook>(keyOf(conversationId));
    if (stored && !looks.has(conversationId)) looks.set(conversationId, stored);
  }
  return peekChatLook(conversationId);
}

/** Reads the stored looks of many chats at once. What this run has learned wins over them. */
export async function warmChatLooks(conversationIds: string[]): Promise<void> {
  const ids = conversationIds.filter((id) => !warmed.has(id));
  if (!ids.length) return;
  for (const id of ids) warmed.add(id);
  const stored = await readCacheMany<ChatLook>(ids.map(keyOf));
  ids.forEach((id, index) => {
    const look = stored[index];
    if (look && warmed.has(id)) looks.set(id, { ...look, ...looks.get(id) });
  });
}
