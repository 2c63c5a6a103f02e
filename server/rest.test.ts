import { afterAll, expect, test } from 'vitest';
import { startBackend } from '../tests/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
const { anna, visitor } = backend;

test('people read what they may', async () => {
  const { data, error } = await anna.client.from('users').select('id, username').order('username');
  expect(error).toBeNull();
  expect(data?.map((user) => user.username)).toContain('ben');
  const { error: refused } = await visitor.from('users').select('id');
  expect(refused?.code).toBe('42501');
});
