/*
 * Walks through the ways to find people in the browser: suggestions, nearby, search, contacts and
 * a scanned code. Ben's message, channel, phone number and place are stored first, then Anna's
 * page is opened once and shared by the tests. They run in order, and `errors` gathers what goes
 * wrong on that page until the last test looks at it.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startJourney } from '../support/journey.ts';

let journey: Awaited<ReturnType<typeof startJourney>>;
let page: Page;
let errors: string[];

/**
 * Taking the last match avoids Playwright's error when several elements fit. `exact` only matters
 * for strings and is ignored for a pattern.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
const text = (words: string | RegExp) => page.getByText(words, { exact: true }).last();
/**
 * Gives back a poll without a check, so the caller adds `toBe` and awaits it while the page is
 * still navigating.
 */
const path = () => expect.poll(() => new URL(page.url()).pathname, { timeout: 15_000 });
let channel: string;

beforeAll(async () => {
  journey = await startJourney();
  const { anna, ben } = journey;
  const { data: chat } = await ben.client.rpc('resolve_dm', { other_user: anna.id }).throwOnError();
  await ben.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: ben.id, content: 'The bench by the lake' })
    .throwOnError();
  const made = await ben.client
    .from('conversations')
    .insert({ type: 'channel', name: 'Bendy music', is_public: true })
    .select('id')
    .single()
    .throwOnError();
  channel = made.data.id;
  await ben.client.from('conv_members').insert({ conversation_id: channel, user_id: ben.id }).throwOnError();
  await ben.client
    .from('users')
    .update({ allow_nearby: true, phone: '+447911123456' })
    .eq('id', ben.id)
    .throwOnError();
  await ben.client.rpc('update_nearby_location', { p_lat: 52.55, p_lng: 13.4 }).throwOnError();
  ({ page, errors } = await journey.openApp('/explore', { as: anna }));
});
afterAll(() => journey?.stop());

test('Explore suggests a channel and a person, and shows who is near without sending the exact place', async () => {
  await button('Channel: Bendy music. Because you like Music · 1 subscriber').waitFor();
  await button(/^stranger, Into /).waitFor();
  await page.context().grantPermissions(['geolocation']);
  // Permission and position have to be in place before "Turn on" is pressed, since the page asks
  // for them then.
  await page.context().setGeolocation({ latitude: 52.52123, longitude: 13.40456 });
  // Waiting starts before the click, or the request could be gone before anybody listens.
  const [sent] = await Promise.all([
    page.waitForRequest('**/update_nearby_location'),
    button('Turn on').click(),
  ]);
  // Both numbers are rounded to two decimals: 52.52123 becomes 52.52 and 13.40456 becomes 13.4.
  // From there Ben is 0.03 degrees north, about 3.3 km, which gives the 2.1 miles below.
  expect(sent.postDataJSON()).toEqual({ p_lat: 52.52, p_lng: 13.4 });
  await button('ben, about 2.1 mi away').click();
  await path().toBe(`/user/${journey.ben.id}`);
});

test('one search finds a person, a channel and a message; it can be saved, and the channel joined', async () => {
  await page.goto('/search?q=ben');
  await button(/^ben, @ben/).waitFor();
  await text('The bench by the lake').waitFor();
  await page.getByRole('radio', { name: 'Groups' }).click();
  // The message that was found is in a direct chat, so the filter for groups leaves it out.
  await text('No messages match in groups.').waitFor();
  await button('Save this search').click();
  await button('ben').waitFor();

  await button('Join Bendy music').click();
  await path().toBe(`/chat/${channel}`);
  await page.goBack();
  await text('Joined').waitFor();

  await button('Clear search').click();
  await button('ben, 3').waitFor();
  await button('Clear').click();
  await page.getByText('Clear search history?').waitFor();
  // The first "Clear" only opens the question. This one is the last match on the page and confirms
  // it.
  await button('Clear').click();
  await text('Recent').waitFor({ state: 'hidden' });
  await page.getByPlaceholder(/^Search people, chats/).fill('zebra');
  // The filter was still on groups. Back on "All", the empty result speaks for every kind.
  await page.getByRole('radio', { name: 'All' }).click();
  await text('No results for "zebra"').waitFor();
});

test('contacts that are here can be written to, the others invited', async () => {
  // The script runs before the page's own at each later load, so it has to be added before `goto`.
  await page.addInitScript(() => {
    const select = async () => [
      { name: ['Benjamin'], tel: ['07911 123456'] },
      { name: ['Grandma'], tel: ['0049 171 5550001'] },
    ];
    Object.assign(navigator, { contacts: { select } });
  });
  await page.goto('/discover');
  await button('Find my contacts').click();
  await text('Invite to Vantiro · 1').waitFor();
  await text('+491715550001').waitFor();
  await button('Message ben').click();
  await text('The bench by the lake').waitFor();
});

test('Ben’s code in front of the camera opens his profile, with nothing fetched from elsewhere', async () => {
  const his = await journey.openApp('/my-qr', { as: journey.ben });
  await his.page.getByText('@ben', { exact: true }).waitFor();
  // The screenshot is only of use once the splash is gone and the code is drawn, so both are
  // awaited.
  await his.page.locator('#splash').waitFor({ state: 'hidden' });
  await his.page.locator('svg path').first().waitFor({ state: 'attached' });
  const picture = `data:image/png;base64,${(await his.page.screenshot()).toString('base64')}`;
  await page.addInitScript((source) => {
    navigator.mediaDevices.getUserMedia = async () => {
      const image = Object.assign(new Image(), { src: source });
      await image.decode();
      const canvas = Object.assign(document.createElement('canvas'), {
        width: image.width,
        height: image.height,
      });
      // The stream takes a new frame when the canvas is drawn on, so the still picture is drawn
      // again every 100 ms.
      setInterval(() => canvas.getContext('2d')!.drawImage(image, 0, 0), 100);
      return canvas.captureStream();
    };
  }, picture);
  // Listening begins before `goto`, so the first requests of the page count too. Addresses that
  // don't start with http, such as `data:`, are left out.
  const hosts = new Set<string>();
  page.on(
    'request',
    (request) => request.url().startsWith('http') && hosts.add(new URL(request.url()).origin),
  );

  await page.context().grantPermissions(['camera']);
  await page.goto('/scan-qr');
  await path().toBe(`/user/${journey.ben.id}`);
  expect([...hosts]).toEqual([journey.url]);
});

// Stays last, because `errors` fills up during all the tests above.
test('nothing broke on the way', () => expect(errors).toEqual([]));
