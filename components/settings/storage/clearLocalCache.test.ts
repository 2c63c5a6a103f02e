/*
 * Stores keys of both kinds, runs clearLocalCache and checks that exactly the kept ones remain.
 */
import { expect, it } from 'vitest';
import { clearLocalCache } from '@/components/settings/storage/clearLocalCache';
import { getAllKeys } from '@/platform/kv';

it('frees the copies and keeps what only this phone has', async () => {
  // Must stay in sorted order, because the result is sorted before the comparison and toEqual
  // minds the order.
  const kept = [
    'outbox:v1',
    'sb-127-auth-token',
    'tolvek:appLockEnabled',
    'tolvek:deviceId',
    'tolvek:onboarded',
    'zelko:prefs:pending:v1',
    'zelko:prefs:v1',
  ];
  const freed = ['cache:v1:inbox:ann', 'tolvek:draft:c1', 'tolvek:recentEmojis', 'zelko:sound:v1'];
  localStorage.clear();
  for (const key of [...kept, ...freed]) localStorage.setItem(key, '1');
  await clearLocalCache();
  expect((await getAllKeys()).sort()).toEqual(kept);
});
