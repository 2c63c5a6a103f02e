/*
 * Turns the app's route files into addresses that can be opened on a backend full of demo data.
 * The route list comes from the file names at import, so `trips/index.tsx` becomes `/trips`, and
 * names that begin with an underscore are left out. `fillScreens` empties the users, fills in the
 * demo, adds a label and a pin to one chat, and hands back `pathOf`. That function looks up an id
 * when a path is asked for, so it depends on the rows that were put in before.
 */
import { globSync } from 'node:fs';
import { join } from 'node:path';
import { fillDemo } from '../../scripts/demo/fill.ts';
import { ask } from '../../scripts/demo/world.ts';
import type { startBackend } from './backend.ts';

/**
 * Without the `g` flag `test` keeps no position between calls, so this shared pattern can be used
 * again and again. It matches the whole bracket, `[gameId]` as well as `[id]`.
 */
export const PARAMETER = /\[\w+\]/;

/** Every screen behind the sign-in, as its file names it: "/trips/[id]". */
export const ROUTES = globSync('**/[!_]*.tsx', { cwd: join(import.meta.dirname, '../../routes/(app)') })
  .map((file) => `/${file.replace(/(\/?index)?\.tsx$/, '')}`)
  .sort();

/**
 * Each of these needs an entry in `IDS` below, under exactly this spelling, or `pathOf` throws for
 * it.
 */
export const WITH_ID = ROUTES.filter((route) => PARAMETER.test(route));

/** They hand over to the call dock, which stays above every screen. */
export const DOCKS = /^\/(call|live|voice-room|video-room)\//;

/** Fills the backend with the demo world, and finds something in it for each route to show. */
export async function fillScreens({ url, keys, sql }: Awaited<ReturnType<typeof startBackend>>) {
  // The demo brings its own anna and ben.
  await sql('delete from auth.users');
  const world = await fillDemo(url, keys);
  const anna = { ...world.who('anna'), username: 'anna' };

  // What the demo leaves out.
  const hikers = world.chats.get('Sunday hikers')!;
  // One statement does both: the label's new id comes back through `returning` and goes straight
  // into the link to the chat.
  await sql(`
  with label as (insert into user_custom_labels (user_id, name) values ('${anna.id}', 'Outdoors') returning id)
  insert into chat_label_links (user_id, label_id, conversation_id) select '${anna.id}', id, '${hikers}' from label`);
  // Newest first, and the destructuring takes the first row. Anna must have written in this chat,
  // since an empty result would make `message!.id` throw.
  const [message] = await sql<{ id: string }>(
    `select id from messages where conversation_id = '${hikers}' and sender_id = '${anna.id}' order by created_at desc`,
  );
  await ask(anna.client.rpc('pin_message', { p_conversation_id: hikers, p_message_id: message!.id }));

  /** Anna's own where she has one, since an owner is shown the most. */
  const row = (table: string, owner: string) =>
    `select id from ${table} order by ${owner} = '${anna.id}' desc`;
  const BEN = `select id from users where username = 'ben'`;
  // A query without a table, so that an id already known passes through `realId` like those that
  // are looked up.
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
    '/live/[id]': () =>
      ask(world.who('ben').client.rpc('go_live', { p_title: 'Bread', p_access: 'everyone' })),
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
  /** For those that have nothing to show without one. */
  const QUERIES: Record<string, string> = {
    '/avatar-viewer': `?url=${encodeURIComponent(await world.photo('anna'))}`,
    '/browser': '?url=https://example.com',
  };

  // A string is SQL whose first row wins, so its `order by` decides: for `/trips/[id]` a trip that
  // Anna organizes comes before one of Ben's.
  async function realId(route: string) {
    const source = IDS[route];
    if (!source) throw new Error(`Say here where ${route} finds a real id.`);
    // Nothing is remembered, so asking twice for `/live/[id]` makes the call twice.
    if (typeof source !== 'string') return source();
    const [found] = await sql<{ id: string }>(source);
    if (!found) throw new Error(`The demo has nothing for ${route}.`);
    return found.id;
  }

  // `/chat/[id]` becomes `/chat/` and the id of the hikers' chat, `/browser` gets its query, and a
  // route with neither stays as it is. One bracket is replaced, so a route with two parameters
  // would keep the second.
  const pathOf = async (route: string) =>
    PARAMETER.test(route) ? route.replace(PARAMETER, await realId(route)) : route + (QUERIES[route] ?? '');

  return { anna, pathOf };
}
