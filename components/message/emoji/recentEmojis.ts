import { userStore } from '@/lib/user/userStore';

const MOST = 24;

/** What this person picked on this phone, the latest first. */
export const recentEmojis = userStore<string[]>({
  key: 'tolvek:recentEmojis',
  initial: () => [],
  revive: (stored) => (Array.isArray(stored) ? stored.filter((value) => typeof value === 'string') : []),
});

export const pushRecentEmoji = (value: string): Promise<string[]> =>
  recentEmojis.update((before) => [value, ...before.filter((other) => other !== value)].slice(0, MOST));
