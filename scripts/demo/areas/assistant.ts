/*
 * Fills Anna's assistant history and then gives her a bot to talk to. The chats come from a fixed
 * list: each becomes one conversation row, whose id its messages need, so the inserts run strictly
 * in sequence. The bot is created through a server function, gets its commands, joins a group and
 * receives two messages in a direct chat, each step using ids from earlier ones.
 */
import { ago, ask, type World } from '../world.ts';

/** Questions and answers in turn, written by hand: the demo needs no model. */
const CHATS = [
  [
    'What can I cook with leeks, eggs and rice?',
    'Fried rice. Soften the sliced leeks in butter, add the cold rice, then push it aside and scramble two eggs in the same pan. Finish with soy sauce and pepper.',
    'And without soy sauce?',
    'A pinch of salt and a squeeze of lemon work well, or a little grated cheese.',
  ],
  [
    'Help me write a birthday message for Ben',
    'Happy birthday, Ben! May your knees stay young and every hill turn out shorter than it looks.',
  ],
  ['What should I pack for two days of hiking in autumn?'],
];

const COMMANDS = [
  { command: 'bins', description: 'What goes out when', reply: 'Paper on Monday, glass on Thursday.' },
  { command: 'rules', description: 'House rules', reply: 'Hi {name}! Quiet after ten, and wash your pan.' },
  { command: 'wifi', description: 'For guests', reply: 'The password is on the side of the fridge.' },
];

export async function fill(world: World) {
  await talk(world);
  await makeBot(world);
}

async function talk({ who, admin }: World) {
  const { id: user_id } = who('anna');
  for (const [index, turns] of CHATS.entries()) {
    const chat = { user_id, pinned: index === 0 };
    const { id: conversation_id } = await ask(
      admin.from('ai_conversations').insert(chat).select('id').single(),
    );
    for (const [turn, content] of turns.entries()) {
      // Even turns are questions and odd ones answers, so the third chat, with a single turn, ends
      // on an unanswered question.
      const role = turn % 2 ? 'assistant' : 'user';
      // Each turn is a minute newer than the one before, which keeps the order when sorted by
      // time. The first chat runs from 3000 to 2997 minutes ago, the second starts at 1600 and the
      // third at 200.
      const created_at = ago(3000 - index * 1400 - turn);
      await ask(admin.from('ai_messages').insert({ conversation_id, role, content, created_at }));
    }
  }
}

async function makeBot({ who, chats, photo }: World) {
  const { id, client } = who('anna');
  const body = {
    action: 'create',
    name: 'Flat Helper',
    username: 'flat_helper_bot',
    description: 'Knows the bins, the rules and the wifi.',
    avatar_url: await photo('anna', 'robot'),
  };
  const { bot } = await ask(
    client.functions.invoke<{ bot: { id: string; user_id: string } }>('bots', { body }),
  );
  // The commands are stored before any message is sent, so /rules already has its row.
  await ask(client.from('bot_commands').insert(COMMANDS.map((command) => ({ bot_id: bot.id, ...command }))));
  await ask(client.rpc('add_bot_to_chat', { p_bot: bot.id, p_conversation: chats.get('Flat 4b')! }));
  // A direct chat is with the bot's user, hence user_id here, while commands and group membership
  // take the bot's own id.
  const conversation_id = await ask(client.rpc('resolve_dm', { other_user: bot.user_id }));
  for (const content of ['/help', '/rules'])
    await ask(client.from('messages').insert({ conversation_id, sender_id: id, content }));
}
