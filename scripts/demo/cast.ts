/*
 * Holds the script of the demo world as plain data: who there is, which chats they share and what
 * is said in them. `play` in `chats.ts` performs a scene line by line, and `ago` decides when each
 * message seems to have been written. The short chats are written out by hand, while `longChat`
 * builds a long one from stock phrases with a fixed seed, so that each run gives the same talk.
 * Names tie it all together: one used in a line, a vote, a reaction or `unread` must also be in
 * `people`.
 */
import { randomFrom } from './pictures.ts';

// Who lives in the demo world and what they say. Anna is at home in every chat.

export interface Line {
  /**
   * A `name` from `people`. The message is sent with that person's own account, so the writer
   * belongs in the scene's `people` too.
   */
  by: string;
  /**
   * The question if there is a poll, the title if there is a list, and otherwise the message
   * itself.
   */
  text: string;
  /** Minutes before now. */
  ago: number;
  /** Place of the line that this one answers. */
  answers?: number;
  /**
   * Counts only without a poll or a list, since `play` takes the first of the three that it finds.
   */
  picture?: boolean;
  /**
   * From the name of the person who reacts to their emoji, so each person has one reaction to a
   * line.
   */
  reactions?: Record<string, string>;
  /**
   * `votes` leads from a name to a place in `options`, counted from 0: in the hikers' poll `ben:
   * 2` is the ridge, and four people chose 0, the lake loop. Whoever is left out hasn't voted,
   * like Anna there.
   */
  poll?: { options: string[]; votes: Record<string, number> };
  /**
   * Items of a checklist. `answers` has no effect on a list or a poll; `play` passes it on for
   * plain messages only.
   */
  list?: string[];
}

export interface Scene {
  /**
   * Decides how people get in: a `dm` takes the first two of `people`, a group's maker adds the
   * others, and in a channel the others join by themselves.
   */
  type: 'dm' | 'group' | 'channel';
  /**
   * A group or channel needs one, because `makeChat` files the chat's id under it in
   * `world.chats`. Of two chats with the same name, only the later id would remain there.
   */
  name?: string;
  about?: string;
  /** Its maker first. */
  people: string[];
  /**
   * Oldest first. An answer can only point back, since `play` knows just the ids of lines already
   * sent. A scene with `unread` needs at least three lines, as the third from the end marks how
   * far that person has read.
   */
  lines: Line[];
  /** Who hasn't seen the last two messages. */
  unread?: string[];
}

/**
 * `makeWorld` derives portrait and birthday from the place in this list, so somebody new at the
 * end leaves the others as they are, while somebody new in the middle changes everyone after them.
 * `name` is also the username, the start of the mail address and the key for `who`, so no two
 * people may share one.
 */
export const people = [
  { name: 'anna', hair: 'long', surname: 'Lindqvist', bio: 'Maps, mountains, sourdough.' },
  { name: 'ben', hair: 'short', surname: 'Okafor', bio: 'I run so that I can eat.' },
  { name: 'clara', hair: 'long', surname: 'Moreau', bio: 'Architect. Mostly stairs.' },
  { name: 'david', hair: 'short', surname: 'Rosen', bio: 'Ask me about bicycles. Or don’t.' },
  { name: 'elif', hair: 'long', surname: 'Yılmaz', bio: 'Violin by day, karaoke by night' },
  { name: 'farid', hair: 'short', surname: 'Haddad', bio: 'Vet. Yes, I’d love to see a photo of your cat.' },
  { name: 'grace', hair: 'long', surname: 'Thompson', bio: 'Counting birds in the city' },
  { name: 'hugo', hair: 'short', surname: 'Silva', bio: '' },
  { name: 'ines', hair: 'long', surname: 'García', bio: 'Teacher, gardener, terrible singer' },
  { name: 'jonas', hair: 'short', surname: 'Weber', bio: 'Coffee first.' },
  { name: 'kira', hair: 'long', surname: 'Novak', bio: 'Film, grain and all' },
  { name: 'luca', hair: 'short', surname: 'Ferrari', bio: 'Not the car.' },
];

/**
 * In minutes, the unit of `ago`; a day is 1440.
 */
const HOUR = 60;
const DAY = 24 * HOUR;

/**
 * Subtracting moves a line towards now: after `40 * DAY`, the line with `- 12` comes 12 minutes
 * later and the one with `- 14` two minutes after that. `answers` counts from 0, so `answers: 2`
 * in the flat's chat points at the shopping list.
 */
export const scenes: Scene[] = [
  {
    type: 'dm',
    people: ['anna', 'luca'],
    lines: [
      { by: 'luca', text: 'Happy birthday!! 🎉', ago: 40 * DAY, reactions: { anna: '❤️' } },
      { by: 'anna', text: 'Thank you! Cake is at ours on Sunday', ago: 40 * DAY - 12 },
      { by: 'luca', text: 'I never say no to cake', ago: 40 * DAY - 14 },
    ],
  },
  {
    type: 'dm',
    people: ['clara', 'anna'],
    lines: [
      { by: 'clara', text: 'Call me when you have a minute? It’s about the stairs.', ago: 5 * 60 - 2 },
      { by: 'anna', text: 'In a meeting. Give me an hour', ago: 5 * 60 - 6, reactions: { clara: '👍' } },
    ],
  },
  {
    type: 'dm',
    people: ['anna', 'david'],
    lines: [
      { by: 'anna', text: 'Do you still have my bicycle pump?', ago: 3 * DAY + 40 },
      { by: 'david', text: 'I have a pump. I’ll bring it on Sunday.', ago: 3 * DAY + 12 },
    ],
  },
  {
    type: 'dm',
    people: ['anna', 'farid'],
    lines: [
      { by: 'anna', text: 'Miso ate half a sock. Is that bad?', ago: 6 * DAY },
      { by: 'farid', text: 'Which half?', ago: 6 * DAY - 3, reactions: { anna: '😂' } },
      {
        by: 'farid',
        text: 'Seriously though: watch him today. If he stops eating, bring him in at once.',
        ago: 6 * DAY - 4,
      },
      { by: 'anna', text: 'He has just eaten my lunch, so…', ago: 6 * DAY - 50 },
      { by: 'farid', text: 'Then he’s fine. You’re not.', ago: 6 * DAY - 52 },
    ],
  },
  {
    type: 'dm',
    people: ['elif', 'anna'],
    unread: ['anna'],
    lines: [
      {
        by: 'elif',
        text: 'We play the Sibelius on Friday! There are two tickets with your name on them.',
        ago: 2 * DAY,
      },
      { by: 'anna', text: 'I’ll be there. Front row or behind a pillar?', ago: 2 * DAY - 30 },
      { by: 'elif', text: 'Row four. I checked for pillars.', ago: 2 * DAY - 31 },
      { by: 'elif', text: 'Can you still come? The doors close at half past seven sharp.', ago: 95 },
      { by: 'elif', text: 'And bring Ben if he promises not to clap between the movements', ago: 94 },
    ],
  },
  {
    type: 'group',
    name: 'Flat 4b',
    about: 'Who buys the milk',
    people: ['jonas', 'anna', 'kira', 'luca'],
    lines: [
      {
        by: 'kira',
        text: 'The landlord sends someone for the boiler on Tuesday between 8 and 12',
        ago: 3 * DAY,
      },
      {
        by: 'jonas',
        text: 'I work from home that day, I’ll let them in',
        ago: 3 * DAY - 20,
        reactions: { kira: '🙏', anna: '🙏' },
      },
      {
        by: 'anna',
        text: 'Shopping',
        ago: 1 * DAY,
        list: ['Oat milk', 'Bin bags', 'Washing-up liquid', 'Something nice'],
      },
      { by: 'luca', text: 'Define nice', ago: 1 * DAY - 5, answers: 2 },
      { by: 'anna', text: 'You’ll know it when you see it', ago: 1 * DAY - 6 },
    ],
  },
  {
    type: 'group',
    name: 'Sunday hikers',
    about: 'Every second Sunday, whatever the weather says',
    people: ['anna', 'ben', 'clara', 'david', 'hugo', 'ines', 'grace'],
    unread: ['anna'],
    lines: [
      { by: 'anna', text: 'Last time was wonderful. Where do we go next?', ago: 5 * DAY },
      {
        by: 'anna',
        text: 'Next hike?',
        ago: 5 * DAY - 2,
        poll: {
          options: ['Lake loop, 14 km', 'Old mill, 9 km', 'The ridge, 18 km'],
          votes: { ben: 2, clara: 0, david: 0, hugo: 0, ines: 1, grace: 0 },
        },
      },
      { by: 'ben', text: 'The ridge!! 💪', ago: 5 * DAY - 8 },
      {
        by: 'ines',
        text: 'Ben, some of us have knees',
        ago: 5 * DAY - 9,
        answers: 2,
        reactions: { anna: '😂', clara: '😂', ben: '😢' },
      },
      {
        by: 'david',
        text: 'The lake it is. Train at 8:42, platform 3.',
        ago: 1 * DAY,
        reactions: { anna: '👍', hugo: '👍', grace: '👍' },
      },
      {
        by: 'clara',
        text: 'Found this from last time',
        ago: 5 * HOUR,
        picture: true,
        reactions: { anna: '❤️', ines: '❤️', ben: '🔥' },
      },
      { by: 'hugo', text: '', ago: 5 * HOUR - 4, picture: true },
      {
        by: 'grace',
        text: 'We might see a kingfisher at the north end, so please be quiet there. Looking at you, @ben',
        ago: 40,
      },
      { by: 'ben', text: 'I can be quiet', ago: 38, answers: 7 },
      { by: 'ines', text: 'I’ll bring the thermos and a cake. @anna do you have the big blanket?', ago: 21 },
    ],
  },
  {
    type: 'dm',
    people: ['anna', 'ben'],
    unread: ['anna'],
    lines: [
      { by: 'ben', text: 'Are you awake?', ago: 1 * DAY },
      { by: 'anna', text: 'It’s six in the morning, Ben.', ago: 1 * DAY - 75 },
      { by: 'ben', text: 'So you are!', ago: 1 * DAY - 76, reactions: { anna: '🙄' } },
      {
        by: 'ben',
        text: 'Look what you missed',
        ago: 1 * DAY - 77,
        picture: true,
        reactions: { anna: '😍' },
      },
      {
        by: 'anna',
        text: 'OK, that was worth getting up for. _You_ getting up, I mean.',
        ago: 1 * DAY - 90,
        answers: 3,
      },
      {
        by: 'ben',
        text: 'Lunch today? The new noodle place on Mill Street opens at 12: https://example.com/noodles',
        ago: 58,
      },
      { by: 'anna', text: 'Yes! Table by the window, please', ago: 55, reactions: { ben: '👍' } },
      { by: 'ben', text: 'Booked. 12:15.', ago: 12 },
      { by: 'ben', text: 'I’m already hungry', ago: 4 },
    ],
  },
];

/**
 * Played after `scenes`, in the same way. Only the maker writes; the others just react.
 */
export const channelPosts: Scene = {
  type: 'channel',
  name: 'City Birds',
  about: 'What flies, sings and nests between our houses. One post a day, no cats.',
  people: ['grace', 'anna', 'ben', 'clara', 'farid', 'hugo', 'ines', 'kira'],
  lines: [
    {
      by: 'grace',
      text: 'Welcome! Here I post what I see on my morning round. 🐦',
      ago: 20 * DAY,
      reactions: { ines: '👏', anna: '❤️' },
    },
    {
      by: 'grace',
      text: 'The swifts are back over the old brewery. I counted 31 of them.',
      ago: 9 * DAY,
      reactions: { farid: '🎉' },
    },
    {
      by: 'grace',
      text: 'Fog over the river, and a heron who didn’t want to be in the picture.',
      ago: 3 * DAY,
      picture: true,
      reactions: { anna: '😍', kira: '😍', clara: '❤️' },
    },
    {
      by: 'grace',
      text: 'Please don’t feed bread to the ducks. Oats and peas are fine, and they love them.',
      ago: 9 * HOUR,
      reactions: { ben: '👍', hugo: '👍' },
    },
  ],
};

/**
 * Opener, subject and verb are drawn separately, so each has to fit with all the others: 8 × 8 × 8
 * makes 512 sentences. A longer or shorter list makes the same draws land on other phrases.
 */
const OPENERS = [
  'By the way,',
  'Honestly,',
  'Good news:',
  'Small thing:',
  'I think',
  'Just so you know,',
  'OK so',
  '',
];
/**
 * All in the singular, to agree with `VERBS`.
 */
const SUBJECTS = [
  'the new staircase',
  'the model',
  'the client',
  'page 12',
  'the budget',
  'our window on the third floor',
  'the printer',
  'Monday’s meeting',
];
const VERBS = [
  'looks great',
  'needs another day',
  'is done',
  'makes no sense yet',
  'moved to Thursday',
  'is nearly there',
  'was a surprise',
  'works now',
];
const REPLIES = [
  'Perfect',
  'On it',
  'Haha, yes',
  'Give me ten minutes',
  'No idea, ask David',
  '👍',
  'Let’s talk about it tomorrow',
  'Why though?',
  'Lunch?',
];

/** What one sees on opening the chat is written by hand. */
const LATEST = [
  ['clara', 'The client has seen the model'],
  ['david', 'And?'],
  ['clara', 'She walked round it twice and asked whether the staircase could be wider'],
  ['david', 'It is the widest thing in the house'],
  ['anna', 'Ten centimetres would fit, if the cupboard moves to the other wall'],
  ['clara', 'Can you draw that by Thursday?'],
  ['david', 'I’ll ask the joiner what it does to the price'],
  ['anna', 'Already on page 12. Have a look when you’re back'],
] as const;

/** Two colleagues and a friend over two years, with quiet nights. */
export function longChat(count: number): Scene {
  // Every choice below draws from this one stream, so an extra draw anywhere changes all that
  // follow it.
  const random = randomFrom(7);
  // `random()` stays below 1, so the index stays below the length: 0.99 with eight phrases gives
  // 7.
  const pick = (from: string[]) => from[Math.floor(random() * from.length)]!;
  const members = ['clara', 'anna', 'david'];
  const lines: Line[] = [];
  // The made-up talk ends a day ago, well before the lines of `LATEST` begin.
  let ago = DAY;
  // Walks from the newest made-up line back to the oldest. The eight lines of `LATEST` are part of
  // `count`: 2000 leaves 1992 to make up, and a count below 8 still gives those eight.
  for (let i = 0; i < count - LATEST.length; i++) {
    const text = random() < 0.35 ? pick(REPLIES) : `${pick(OPENERS)} ${pick(SUBJECTS)} ${pick(VERBS)}`.trim();
    // Put in front, because the loop goes back in time while a scene runs forward. `text[0]` is
    // only half of the thumbs-up emoji, but capitals don't change that half and the rest is joined
    // on again, so it stays whole.
    lines.unshift({ by: pick(members), text: text[0]!.toUpperCase() + text.slice(1), ago });
    // About one gap in eight lasts 14 to 38 hours, the others 1 to 26 minutes. None is under a
    // minute, so no two lines share a time.
    ago += random() < 0.12 ? 14 * HOUR + random() * DAY : 1 + random() * 25;
  }
  // Two minutes apart: the first is 120 + 2 × 8 = 136 minutes old, the last 120 + 2 × 1 = 122.
  const latest = LATEST.map(([by, text], i) => ({ by, text, ago: 2 * HOUR + 2 * (LATEST.length - i) }));
  return {
    type: 'group',
    name: 'Studio Moreau',
    about: 'Work, mostly',
    people: members,
    lines: [...lines, ...latest],
  };
}
