/*
 * Checks what others can send to a person: a link with foreign sign-in tokens, media on a foreign
 * host, and a phone number with its code. Each test makes its accounts through the shared journey,
 * which starts while the module loads. The checks look at the page, at the address bar and at what
 * reached a server or the database.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test } from 'vitest';
import { LEGAL_VERSION } from '../../lib/legal/index.ts';
import { startJourney } from '../support/journey.ts';
import { press, sees } from '../support/media.ts';

// What a stranger's link, picture or number must not bring about.

const journey = await startJourney();
afterAll(journey.stop);
/**
 * Gives a signed-in account that has accepted the present terms.
 */
const member = (name: string) => journey.person(name, { terms_version: LEGAL_VERSION });

test('a link with somebody else’s sign-in leaves the reader who they are', async () => {
  const reader = await member('reader');
  // These are tokens of a real session, so the link is turned down for whose it is and not for
  // being malformed.
  const { access_token, refresh_token } = (await journey.stranger.client.auth.getSession()).data.session!;
  const link = new URLSearchParams({
    access_token,
    refresh_token,
    expires_in: '3600',
    token_type: 'bearer',
    type: 'recovery',
  });
  const { page } = await journey.openApp(`/settings/account#${link}`, { as: reader });
  await sees(page, 'This link doesn’t work here');
  await sees(page, 'reader@example.com');
  // The tokens must be gone from the address bar too, not merely ignored.
  expect(page.url()).toBe(`${journey.url}/settings/account`);

  // Pasted over the same page, it is only a new fragment to the browser.
  await press(page, 'OK');
  await page.getByText('This link doesn’t work here').waitFor({ state: 'detached' });
  await page.evaluate((fragment) => location.assign(fragment), `#${link}`);
  await sees(page, 'This link doesn’t work here');
  expect(page.url()).toBe(`${journey.url}/settings/account`);
});

test('a stranger’s host never hears of the reader', async () => {
  const heard: unknown[] = [];
  // push returns the new length, so each request is noted and answered with the count so far. Port
  // 0 lets the system pick a free one.
  const spy = createServer((request, reply) => reply.end(String(heard.push(request.url)))).listen(
    0,
    '127.0.0.1',
  );
  // Until the server listens, it has no address to read the port from.
  await once(spy, 'listening');
  const host = `http://127.0.0.1:${(spy.address() as AddressInfo).port}`;
  const [reader, sender] = [await member('watched'), await member('watcher')];
  // The path looks like one of the app's own storage; only the host gives it away.
  const media_url = `${host}/storage/v1/object/public/chat-media/${sender.id}/a.jpg`;
  await sender.client.from('users').update({ avatar_url: media_url }).eq('id', sender.id).throwOnError();
  const chat = (await sender.client.rpc('resolve_dm', { other_user: reader.id })).data!;
  // Each kind of media is shown in its own way, so each could load the address in its own way.
  for (const media_type of ['audio', 'video', 'image']) {
    const message = { conversation_id: chat, sender_id: sender.id, media_url, media_type, content: 'Look' };
    await sender.client.from('messages').insert(message).throwOnError();
  }

  const { page, errors } = await journey.openApp(`/chat/${chat}`, { as: reader });
  await sees(page, 'Look');
  // Checking sooner could miss a request that is still on its way out.
  await page.waitForLoadState('networkidle');
  // The app doesn't try, and if it did the browser wouldn't let it.
  expect(errors).toEqual([]);
  // onerror fires whether the browser blocks the request or the reply is no picture, as here. So
  // the proof is the empty list, not the error.
  await page.evaluate(
    (address) => new Promise((done) => Object.assign(new Image(), { onerror: done, src: address })),
    host,
  );
  expect(heard).toEqual([]);
  spy.close();
});

test('a number is confirmed by its code', async () => {
  const owner = await member('numbered');
  const { page, errors } = await journey.openApp('/settings/account', { as: owner });
  await page.getByText('Confirm your number').click();
  // The number is typed with spaces. The page shows it later without them, while the stored column
  // keeps them.
  await page.getByPlaceholder('Number with country code').fill('+49 170 5550123');
  await press(page, 'Send code');
  const field = page.getByPlaceholder('6-digit code');
  await field.fill('x');
  await press(page, 'Confirm');
  await sees(page, 'This code is wrong or too old.');
  await press(page, 'OK');
  await page.getByText('Verification failed').waitFor({ state: 'detached' });
  // The code is the first run of six digits in the newest message sent.
  await field.fill(/\d{6}/.exec(journey.outbox.sent.at(-1)!.text)![0]);
  await press(page, 'Confirm');
  await sees(page, '+491705550123');
  expect((await owner.client.from('my_user').select('phone').single()).data).toEqual({
    phone: '+49 170 5550123',
  });
  expect(errors).toEqual([]);
});
