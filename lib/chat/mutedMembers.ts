import { userStore } from '@/lib/user/userStore';

/** People whose messages I don't want to see in groups. The list stays on this phone. */
const muted = userStore<string[]>({
  key: 'tolvek:groupMutes',
  initial: () => [],
  revive: (stored) => (Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []),
});

export const listMutedUsers = async (): Promise<Set<string>> => new Set(await muted.load());
export const isUserMuted = async (userId: string): Promise<boolean> => (await listMutedUsers()).has(userId);
export const muteUser = (userId: string) =>
  muted.update((ids) => (ids.includes(userId) ? ids : [...ids, userId]));
export const unmuteUser = (userId: string) => muted.update((ids) => ids.filter((id) => id !== userId));
