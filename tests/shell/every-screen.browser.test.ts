import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { AxeResults } from 'axe-core';
import type { Request } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { fillDemo } from '../../scripts/demo/fill.ts';
import { ask } from '../../scripts/demo/world.ts';
import { startJourney } from '../support/journey.ts';

const journey = await startJourney();
afterAll(journey.stop);
const { sql } = journey;

// The demo brings its own anna and ben.
await sql('delete from auth.users');
const world = await fillDemo(journey.url, journey.keys);
const anna = { ...world.who('anna'), username: 'anna' };

// What the demo leaves out.
const hikers = world.chats.get('Sunday hikers')!;
await sql(`
  with label as (insert into user_custom_labels (user_id, name) values ('${anna.id}', 'Outdoors') returning id)
  insert into chat_label_links (user_id, label_id, conversation_id) select '${anna.id}', id, '${hikers}' from label`);
const [message] = await sql<{ id: string }>(
  `select id from messages where conversation_id = '${hikers}' and sender_id = '${anna.id}' order by created_at desc`,
);
await ask(anna.client.rpc('pin_message', { p_conversation_id: hikers, p_message_id: message!.id }));

/** Anna's own where she has one, since an owner is shown the most. */
const row = (table: string, owner: string) => `select id from ${table} order by ${owner} = '${anna.id}' desc`;
const BEN = `select id from users where username = 'ben'`;
const GROUP = `select '${hikers}' as id`;

/** Where each route with a parameter finds a real one. Rooms and streams end when left alone, so they start late. */
const IDS: Record<string, string | (() => Promise<string>)> = {
  '/add-members/[id]': GROUP,
  '/assistant/[id]': row('ai_conversations', 'user_id'),
  '/audit-log/[id]': GROUP,
  '/bots/[id]': row('bots', 'owner_id'),
  '/call/[id]': row('calls', 'callee_id'),
  '/campaigns/[id]': row('campaigns', 'organizer_id'),
  '/chat-labels/[id]': row('user_custom_labels', 'user_id'),
  '/chat/[id]': GROUP,
  '/community/[id]': row('communities', 'owner_id'),
  '/community/proposal/[id]': row('governance_proposals', 'proposer_id'),
  '/courses/[id]': row('courses', 'instructor_id'),
  '/courses/certificate/[id]': row('certificates', 'user_id'),
  '/courses/edit/[id]': row('courses', 'instructor_id'),
  '/courses/lesson/[id]': `select id from course_lessons where course_id in (select course_id from course_enrollments where user_id = '${anna.id}')`,
  '/courses/quiz/[id]': `select course_id as id from quizzes where course_id in (select course_id from course_enrollments where user_id = '${anna.id}')`,
  '/creator/[id]': 'select user_id as id from creator_profiles',
  '/docs/[id]': row('live_documents', 'owner_id'),
  '/docs/board/[id]': row('live_documents', 'owner_id'),
  '/event/[id]': row('events', 'creator_id'),
  '/follows/[id]': BEN,
  '/forms/[id]': row('forms', 'owner_id'),
  '/games/[gameId]': 'select id from games',
  '/games/drel/[id]': row('game_drels', 'founder_id'),
  '/group-info/[id]': GROUP,
  '/group-stats/[id]': GROUP,
  '/invite-links/[id]': GROUP,
  '/join-requests/[id]': GROUP,
  '/join/[token]': 'select token as id from conv_invite_links',
  '/live/[id]': () => ask(world.who('ben').client.rpc('go_live', { p_title: 'Bread', p_access: 'everyone' })),
  '/market/[id]': row('product_listings', 'seller_id'),
  '/music/[id]': row('playlists', 'owner_id'),
  '/newsletters/[id]': row('newsletters', 'author_id'),
  '/newsletters/issue/[id]': 'select id from newsletter_issues where published_at is not null',
  '/orgs/[id]': row('organizations', 'owner_id'),
  '/pinned-messages/[id]': GROUP,
  '/projects/[id]': row('projects', 'owner_id'),
  '/scheduled/[id]': GROUP,
  '/shared-media/[id]': GROUP,
  '/stories/[userId]': `select user_id as id from stories order by user_id = '${anna.id}' desc`,
  '/story-viewers/[storyId]': row('stories', 'user_id'),
  '/trips/[id]': row('trips', 'organizer_id'),
  '/user/[id]': BEN,
  '/video-room/[id]': () => ask(world.who('clara').client.rpc('start_room', { p_kind: 'video' })),
  '/voice-room/[id]': () => ask(world.who('david').client.rpc('start_room', { p_kind: 'voice' })),
  '/wiki/group/[id]': 'select conversation_id as id from wiki_pages where conversation_id is not null',
  '/wiki/page/[id]': row('wiki_pages', 'author_id'),
  '/workflows/[id]': row('workflows', 'owner_id'),
};
const PARAMETER = /\[\w+\]/;
const WRONG_ID = '00000000-0000-4000-8000-000000000000';

/** They hand over to the call dock, which stays above every screen until the page is loaded anew. */
const DOCKS = /^\/(call|live|voice-room|video-room)\//;

/** These procedures refuse who isn't an admin of the group, and their screens say so. */
const RIGHTLY_REFUSED: Record<string, string[]> = {
  '/audit-log/[id]': ['403 for /rest/v1/rpc/group_audit_log'],
  '/group-stats/[id]': ['403 for /rest/v1/rpc/group_stats'],
};

/** For those that have nothing to show without one. */
const QUERIES: Record<string, string> = {
  '/avatar-viewer': `?url=${encodeURIComponent(await world.photo('anna'))}`,
  '/browser': '?url=https://example.com',
};

const routes = globSync('**/[!_]*.tsx', { cwd: join(import.meta.dirname, '../../routes/(app)') })
  .map((file) => `/${file.replace(/(\/?index)?\.tsx$/, '')}`)
  .sort();

const { page, errors } = await journey.openApp('/', { as: anna });
await page.getByRole('button', { name: 'Search chats' }).waitFor();
const underWay = new Set<Request>();
let asked = 0;
page.on('request', (request) => {
  if (!['fetch', 'xhr', 'script'].includes(request.resourceType())) return;
  underWay.add(request);
  asked++;
});
page.on('requestfinished', (request) => underWay.delete(request));
page.on('requestfailed', (request) => underWay.delete(request));
page.on('response', (response) => {
  if (response.status() >= 400)
    errors.push(`${response.status()} for ${response.url().replace(journey.url, '')}`);
});

// Unheard, the picker of a new story is dismissed at once, and its screen with it.
page.on('filechooser', (picker) => picker.setFiles(join(import.meta.dirname, '../../assets/icon.png')));

await page.addInitScript(readFileSync(new URL(import.meta.resolve('axe-core/axe.min.js')), 'utf8'));

/** What is to be seen two frames from now. With `isLeaving`, that doesn't count as content from then on. */
const look = (isLeaving = false) =>
  page.evaluate(async (marks) => {
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
    const shown = (selector: string) =>
      [...document.querySelectorAll(selector)].filter(
        (element) =>
          element.checkVisibility() && !element.closest('[aria-hidden=true], [inert], [role=navigation]'),
      );
    const HEADER = 64;
    const content = shown('[dir=auto], input, textarea, img, video, canvas').filter(
      (element) => element.getBoundingClientRect().bottom > HEADER,
    );
    if (marks) for (const element of content) element.setAttribute('data-left', '');
    const text = shown('[dir=auto]')
      .map((element) => element.textContent)
      .join('\n');
    return {
      path: location.pathname + location.search,
      text,
      isBlank: content.every((element) => element.hasAttribute('data-left')),
      // A bar that shows how far something is has a value. The words are those of the splash.
      isLoading:
        shown('[role=progressbar]:not([aria-valuenow])').length > 0 || text.includes('WHEREVER YOU ARE'),
      hasWindow: shown('[aria-modal]').length > 0,
    };
  }, isLeaving);

/** Whether the last screen has left nothing behind that would cover the next. */
let isClear = false;

async function open(path: string) {
  if (!isClear || DOCKS.test(path)) {
    await page.goto(path, { waitUntil: 'commit' });
    // What the page before had asked is never answered.
    return underWay.clear();
  }
  await look(true);
  // As by the browser's Forward: the app keeps running, which is many times quicker than loading it.
  await page.evaluate((to) => {
    history.replaceState(null, '', to);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);
}

/** Waits until the screen has asked all that it wants, and shows something. */
async function settled() {
  const waitsFor = async () => {
    const before = asked;
    const wasQuiet = underWay.size === 0;
    const { isBlank, isLoading } = await look();
    if (!wasQuiet || asked > before) return `answers: ${[...underWay].map((request) => request.url())}`;
    return isLoading ? 'its loader to go' : isBlank ? 'anything to show' : 'nothing';
  };
  await expect.poll(waitsFor, { interval: 20, timeout: 30_000 }).toBe('nothing');
  return look();
}

async function criticalBarriers() {
  const { violations } = await page.evaluate<AxeResults>(
    // Contrast is never critical, and takes longer than all the rest.
    `axe.run({ resultTypes: ['violations'], iframes: false, preload: false, rules: { 'color-contrast': { enabled: false } } })`,
  );
  return violations
    .filter(({ impact }) => impact === 'critical')
    .flatMap(({ id, nodes }) =>
      nodes.map(({ html }) => `${id}: ${html.replace(/ (class|style)="[^"]*"/g, '')}`),
    );
}

const FALLBACKS = /^(This screen could not be shown|This (message )?can’t be shown|Something went wrong).*/gm;

async function visit(path: string, { refusals = [], button }: { refusals?: string[]; button?: string }) {
  await open(path);
  isClear = false;
  // A link to a room asks before it opens the microphone.
  if (button && path.includes('-room/'))
    await page.getByRole('button', { name: 'Join', exact: true }).click();
  if (button) await page.getByRole('button', { name: button, exact: true }).first().waitFor();
  const seen = await settled();
  // A window has its role only once it has slid in.
  await expect.poll(criticalBarriers).toEqual([]);
  const { text, hasWindow, path: now } = await look();
  const faults = [...(text.match(FALLBACKS) ?? []), ...errors.splice(0)];
  expect([...new Set(faults)]).toEqual(refusals);
  isClear = !hasWindow && now === seen.path && now.split('?')[0] === path.split('?')[0];
  return seen;
}

async function realId(source: (typeof IDS)[string]) {
  if (typeof source !== 'string') return source();
  const [found] = await sql<{ id: string }>(source);
  if (!found) throw new Error('The demo has nothing of this kind.');
  return found.id;
}

test('the table of ids names the routes that take one', () => {
  expect(routes.length).toBeGreaterThan(140);
  expect(Object.keys(IDS).sort()).toEqual(routes.filter((route) => PARAMETER.test(route)));
});

test.each(routes)('%s opens', async (route) => {
  const path = IDS[route] ? route.replace(PARAMETER, await realId(IDS[route])) : route;
  // The inbox shows before the room or stream that opens above it.
  const button = typeof IDS[route] === 'function' ? 'Leave' : undefined;
  const { text } = await visit(path + (QUERIES[route] ?? ''), { button });
  // Else the table above has named a row that anna may not see.
  if (IDS[route]) expect(text).not.toMatch(/not found|(not|isn.t) available|no longer exists/i);
});

test.each(Object.keys(IDS))('%s bears a wrong id', async (route) => {
  await visit(route.replace(PARAMETER, WRONG_ID), { refusals: RIGHTLY_REFUSED[route] });
});
