/*
 * Runs the real composer and chat store with fake timers, while the outbox, drafts, alerts and
 * queries are replaced. The replacements write down what reaches them in `world` and take their
 * answers from it. A test opens a chat, types and sends through the composer, then compares the
 * field, the stored draft, the alerts and the sent texts. `world` is shared, so it is reset before
 * each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openComposer } from '@/components/chat/composer/openComposer';
import { createChatStore } from '@/components/chat/open/chatStore';
import type { AlertButton } from '@/lib/feedback/alerts';
import { applyPrefs } from '@/lib/settings/prefs';

/** What leaves the composer, and how the backend answers it. */
const world = vi.hoisted(() => ({
  sent: [] as { content: string; replyToId?: string | null; silent?: boolean; textStyle?: string }[],
  alerts: [] as { title: string; buttons?: AlertButton[] }[],
  draft: '',
  draftWrites: 0,
  // The mocks look these up at the moment of the call, so a test can put another answer here after
  // the chat was opened.
  slowMode: async () => 0,
  edit: async () => ({ error: null as { message: string } | null }),
  schedule: async () => ({ error: null as { message: string } | null }),
}));
// Vitest lifts these mocks above the imports, which is why `world` has to come from `vi.hoisted`.
vi.mock('@/services/chat/outbox', () => ({
  outboxFor: () => [],
  enqueueText: async (text: (typeof world.sent)[number]) => world.sent.push(text),
}));
vi.mock('@/services/chat/drafts', () => ({
  getDraft: async () => world.draft,
  setDraft: async (_chat: string, text: string) => {
    world.draft = text;
    world.draftWrites++;
  },
  // Clearing isn't counted in `draftWrites`.
  clearDraft: async () => {
    world.draft = '';
  },
}));
vi.mock('@/lib/feedback/alerts', () => ({
  showAlert: (title: string, _message: string, buttons?: AlertButton[]) =>
    world.alerts.push({ title, buttons }),
}));
vi.mock('@/queries/chat/convFeatures', () => ({ getSlowModeCooldown: () => world.slowMode() }));
vi.mock('@/queries/chat/messages', () => ({ editMessage: () => world.edit() }));
vi.mock('@/queries/interactive/scheduled', () => ({
  scheduleMessage: () => world.schedule(),
  countScheduledForConversation: async () => 1,
}));

/**
 * Lets waiting promises finish without moving the clock, so the pause before a draft is saved
 * doesn't run out.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

async function open(draft = '') {
  // Has to be set first, because the composer asks for the draft as soon as it opens.
  world.draft = draft;
  const chat = createChatStore({ id: 'chat', convType: 'group' });
  // Without `me` the composer sends nothing.
  chat.setState({ me: 'me', composerKnown: true });
  const composer = openComposer(chat, () => {});
  await settle();
  return { chat, composer, field: () => chat.getState().text };
}

const message = (content: string, more = {}) =>
  ({
    id: 'm',
    sender_id: 'me',
    content,
    media_url: null,
    media_type: null,
    created_at: '',
    ...more,
  }) as never;

beforeEach(() => {
  vi.useFakeTimers();
  world.sent.length = 0;
  world.draftWrites = 0;
  world.alerts.length = 0;
  world.slowMode = async () => 0;
  world.edit = async () => ({ error: null });
  world.schedule = async () => ({ error: null });
  // A limit of 0 turns the question about large groups off.
  applyPrefs({ confirm_send_large_group_threshold: 0 });
});
afterEach(() => vi.useRealTimers());

it('brings the draft back, and keeps what is typed as one until it is sent', async () => {
  const { composer, field } = await open('from yesterday');
  expect(field()).toBe('from yesterday');
  await vi.advanceTimersByTimeAsync(400);
  // Putting the stored draft into the field starts the save timer like any change; the composer
  // stops it again, so nothing is written even after the full 400 ms.
  expect(world.draftWrites).toBe(0);
  composer.type('from yesterday, and more');
  await vi.advanceTimersByTimeAsync(400);
  expect(world.draft).toBe('from yesterday, and more');
  await composer.send();
  expect([field(), world.draft]).toEqual(['', '']);
  expect(world.sent.map(({ content }) => content)).toEqual(['from yesterday, and more']);
});

it('sends a style with the next message only, and only with a text that can take it', async () => {
  const { chat, composer } = await open();
  // The first text takes the style. The second sets none and shows that the first one was used up.
  // The third sets one, but a text with a mention goes without it, and the style is cleared all
  // the same.
  for (const text of ['shiny', 'plain', 'hi @ben']) {
    if (text !== 'plain') chat.setState({ textStyle: 'neon' });
    composer.type(text);
    await composer.send();
    expect(chat.getState().textStyle).toBeNull();
  }
  expect(world.sent.map(({ textStyle }) => textStyle)).toEqual(['neon', undefined, undefined]);
  expect(world.sent[0]).toMatchObject({ textWeight: 'regular', textIntensity: 'normal' });
});

it('saves a draft that still waits when the chat is left', async () => {
  const { composer } = await open();
  composer.type('half a thou');
  // Closing saves at once, so the test neither waits 400 ms nor awaits anything.
  composer.close();
  expect(world.draft).toBe('half a thou');
});

it('sends once, however often the button is tapped, and leaves what was typed meanwhile', async () => {
  const { chat, composer, field } = await open();
  // With a slow mode set, `send` has to ask for the remaining time, which gives the test a gap to
  // type in.
  chat.setState({ slowModeSeconds: 10 });
  let answer = (_seconds: number) => {};
  world.slowMode = () => new Promise((resolve) => (answer = resolve));
  composer.type('hello');
  composer.send();
  // The first call has already set `sending` before it waits, so this one returns.
  composer.send();
  composer.type('hello there');
  answer(0);
  await settle();
  expect(world.sent.map(({ content }) => content)).toEqual(['hello']);
  // The sent "hello" is cut from the front of "hello there", and the space after it goes too.
  expect(field()).toBe('there');
});

it('keeps the text while slow mode runs', async () => {
  const { chat, composer, field } = await open();
  chat.setState({ slowModeSeconds: 10 });
  world.slowMode = async () => 8;
  composer.type('too soon');
  await composer.send();
  expect(world.alerts.map(({ title }) => title)).toEqual(['Slow mode']);
  expect([field(), world.sent]).toEqual(['too soon', []]);
});

// The group must be larger than the limit: 6 asks at a limit of 5, and 5 doesn't.
it.each([
  [5, 6, true],
  [5, 5, false],
  [0, 500, false],
])('limit %i, %i members: asks %s', async (limit, memberCount, asks) => {
  const { chat, composer } = await open();
  applyPrefs({ confirm_send_large_group_threshold: limit });
  chat.setState({ memberCount });
  composer.type('all of you');
  await composer.send({ silent: true });
  expect(world.alerts.map(({ title }) => title)).toEqual(asks ? [`Send to ${memberCount} people?`] : []);
  // The second button is "Send". It passes the same options on, so the message is still silent.
  // Where nothing was asked there is no alert, and the text has gone already.
  await world.alerts[0]?.buttons?.[1]?.onPress?.();
  expect(world.sent).toMatchObject([{ content: 'all of you', silent: true }]);
});

it('ignores a keyboard that puts the sent word back, for a moment', async () => {
  const { composer, field } = await open();
  composer.type('ok');
  await composer.send();
  composer.type('ok');
  expect(field()).toBe('');
  // The echo counts for less than 1500 ms, so at exactly 1500 the same word is accepted.
  await vi.advanceTimersByTimeAsync(1500);
  composer.type('ok');
  expect(field()).toBe('ok');
});

it('puts an unfinished text aside for an edit, and brings it back', async () => {
  const { chat, composer, field } = await open();
  composer.type('unfinished');
  chat.setState({ editing: message('old') });
  // Starting the edit saves the waiting draft immediately, without the pause.
  expect([field(), world.draft]).toEqual(['old', 'unfinished']);
  composer.type('new');
  await composer.send();
  expect(field()).toBe('unfinished');
  await vi.advanceTimersByTimeAsync(1000);
  // The pause is over by now, and the text of the edit has not found its way into the draft.
  expect(world.draft).toBe('unfinished');
});

it('goes on with the edit, and what was typed, when it could not be saved', async () => {
  const { chat, composer, field } = await open();
  world.edit = async () => ({ error: { message: 'Not allowed' } });
  chat.setState({ editing: message('old') });
  composer.type('much better');
  await composer.send();
  expect(world.alerts.map(({ title }) => title)).toEqual(['Edit failed']);
  // Reopening the edit first puts "old" into the field, so what was typed must be restored after
  // that.
  expect([field(), chat.getState().editing]).toEqual(['much better', message('old')]);
  expect(chat.getState().sending).toBe(false);
});

it('shows an edit at once and lets the next message go while the line is slow', async () => {
  const { chat, composer } = await open();
  let refuse = () => {};
  // The answer is held back until `refuse` is called, so the test can act while the edit is still
  // being saved.
  world.edit = () =>
    new Promise((resolve) => {
      refuse = () => resolve({ error: { message: 'No' } });
    });
  chat.setState({ messages: [message('old')], editing: message('old') });
  composer.type('new');
  const saving = composer.send();
  // Checked before anything is awaited: the new text is shown without an answer from the backend.
  expect(chat.getState().messages[0]?.content).toBe('new');
  // After 1000 ms the edit gives up its hold on `sending`; until then the next message would be
  // ignored.
  await vi.advanceTimersByTimeAsync(1000);
  composer.type('And then');
  await composer.send();
  expect(world.sent.map(({ content }) => content)).toEqual(['And then']);
  refuse();
  await saving;
  expect(chat.getState().messages[0]?.content).toBe('old');
});

it('gives the text back when it could not be scheduled, in front of what was typed since', async () => {
  const { composer, field } = await open();
  world.schedule = async () => ({ error: { message: 'No' } });
  composer.type('later');
  // Not awaited, because the field is emptied during the call itself and "now" has to be typed
  // before the refusal arrives.
  const scheduling = composer.schedule(new Date());
  composer.type('now');
  await scheduling;
  expect(field()).toBe('later\nnow');
});

it('empties the field of a draft that was sent from another phone', async () => {
  const { chat, field } = await open('On my way');
  // The composer holds the draft against the last message from `me` once the first page is in.
  // Both read "On my way", so field and draft are emptied.
  chat.setState({ messages: [message('On my way')], firstPageIn: true });
  await settle();
  expect([field(), world.draft]).toEqual(['', '']);
});
