import { afterEach, expect, it, vi } from 'vitest';
import { sendPush } from './push.ts';

const message = { title: 'Anna', body: 'Hello', data: { conversationId: 'c1' }, tag: 'msg:1' };
const phone = (name: number) => `ExponentPushToken[${name}]`;

afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

it('speaks to the push service in batches and names the phones that are gone', async () => {
  vi.stubEnv('EXPO_ACCESS_TOKEN', 'secret');
  const sent: { to: string[]; tag: string; sound: string | null; channelId: string }[] = [];
  vi.stubGlobal('fetch', async (_address: string, { headers, body }: RequestInit) => {
    expect((headers as Record<string, string>).Authorization).toBe('Bearer secret');
    const batch = JSON.parse(body as string);
    sent.push(batch);
    return Response.json({
      data: batch.to.map((token: string) =>
        token === phone(120)
          ? { status: 'error', details: { error: 'DeviceNotRegistered' } }
          : { status: 'ok' },
      ),
    });
  });
  const result = await sendPush(
    Array.from({ length: 150 }, (_, index) => phone(index)),
    { ...message, silent: true },
  );
  expect(sent.map(({ to }) => to.length)).toEqual([100, 50]);
  expect(sent[0]).toMatchObject({ tag: 'msg:1', sound: null, channelId: 'messages_silent' });
  expect(result).toEqual({ taken: true, dead: [phone(120)] });
});

it('writes to the log while no key is set', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.stubGlobal('fetch', () => expect.unreachable('nothing may be sent'));
  expect(await sendPush([phone(1)], message)).toEqual({ taken: false, dead: [] });
  expect(log.mock.calls.flat().join()).toContain('Anna: Hello');
});

it('never follows a made-up browser address', async () => {
  vi.stubEnv('EXPO_PUBLIC_WEB_PUSH_KEY', 'x');
  vi.stubEnv('WEB_PUSH_PRIVATE_KEY', 'y');
  const tokens = ['{"endpoint":"https://192.168.0.1/fcm.googleapis.com/"}', '{broken'];
  expect(await sendPush(tokens, message)).toEqual({ taken: false, dead: tokens });
});
