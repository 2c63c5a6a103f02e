/*
 * Performs the scenes of `cast.ts` on the backend, with each person sending, voting and reacting
 * through their own client. `play` and `playLongChat` go the same way: `makeChat` gives the chat's
 * id, a map collects a time for each message, and `setTimes` writes these times once all is sent.
 * `play` goes line by line, because lines refer to one another; `playLongChat` sends in batches,
 * person by person. `ask` throws at the first error, so a failed run stops there and keeps what it
 * has already written.
 */
import { randomUUID } from 'node:crypto';
import { slices } from '../../lib/backend/pages.ts';
import { channelPosts, longChat, type Scene, scenes } from './cast.ts';
import { ago, ask, type Client, type World } from './world.ts';

/** Everybody writes with their own account, as in the app; only the times are moved into the past afterwards. */
export async function fillChats(world: World) {
  // One at a time, since all scenes share the world's picture counter: Clara's hiking photo takes
  // landscape 0, Hugo's 1, Ben's 2 and the heron 3.
  for (const scene of [...scenes, channelPosts]) await play(world, scene);
  await playLongChat(world);
}

async function makeChat(
  { who, chats }: World,
  scene: Pick<Scene, 'type' | 'name' | 'about' | 'people'>,
): Promise<string> {
  const [owner, ...others] = scene.people.map(who) as [{ id: string; client: Client }];
  if (scene.type === 'dm') {
    return String(
      await ask(owner.client.rpc('get_or_create_dm', { other_user: (others as (typeof owner)[])[0]!.id })),
    );
  }
  const chat = await ask(
    owner.client
      .from('conversations')
      .insert({
        type: scene.type,
        name: scene.name,
        description: scene.about,
        is_public: scene.type === 'channel',
      })
      .select('id')
      .single(),
  );
  // A group's maker enters everybody at once. In a channel only the maker goes in here, and the
  // others follow below through their own clients.
  const rows = [owner, ...(scene.type === 'group' ? (others as (typeof owner)[]) : [])].map(({ id }) => ({
    conversation_id: chat.id,
    user_id: id,
    role: id === owner.id ? 'admin' : 'member',
  }));
  await ask(owner.client.from('conv_members').insert(rows));
  if (scene.type === 'channel') {
    for (const { id, client } of others as (typeof owner)[]) {
      await ask(
        client.from('conv_members').insert({ conversation_id: chat.id, user_id: id, role: 'member' }),
      );
    }
  }
  chats.set(scene.name!, chat.id);
  return chat.id;
}

/** Moves messages to when they were written, and the chat's summary with them. */
async function setTimes({ admin }: World, chat: string, times: Map<string, string>) {
  // The ids travel in the address of the request; 100 of them already take about 3,700 characters.
  for (const ids of slices([...times.keys()], 100)) {
    const rows = await ask(admin.from('messages').select('*').in('id', ids));
    // Rows go back whole, because an upsert is an insert first and has to satisfy the required
    // columns. Unlike a plain update, it can give each row its own time.
    await ask(admin.from('messages').upsert(rows.map((row) => ({ ...row, created_at: times.get(row.id)! }))));
  }
  // ISO times in UTC with equal length sort as text in order of time. There must be at least one
  // message.
  const newest = [...times.values()].sort().at(-1)!;
  const oldest = [...times.values()].sort()[0]!;
  await ask(
    admin.from('conversations').update({ last_message_at: newest, created_at: oldest }).eq('id', chat),
  );
  // Otherwise everybody would seem to have joined just now, after all the talk.
  await ask(admin.from('conv_members').update({ joined_at: oldest }).eq('conversation_id', chat));
}

async function play(world: World, scene: Scene) {
  const { who, admin } = world;
  const chat = await makeChat(world, scene);
  const times = new Map<string, string>();
  const ids: string[] = [];
  for (const line of scene.lines) {
    const { id: sender_id, client } = who(line.by);
    // Chosen here so that a plain message needs no reading back; polls and lists replace it with
    // the id that the server returns.
    let id = randomUUID() as string;
    if (line.poll) {
      const sent = await ask(
        client.rpc('send_poll', {
          p_conversation_id: chat,
          p_question: line.text,
          p_options: line.poll.options,
          p_settings: { revote: true },
        }),
      );
      const { message_id, poll_id } = sent as { message_id: string; poll_id: string };
      id = message_id;
      const options = await ask(
        client.from('poll_options').select('id').eq('poll_id', poll_id).order('position'),
      );
      // The options were read by position, so `ben: 2` finds the id of the third one.
      for (const [name, choice] of Object.entries(line.poll.votes)) {
        await ask(
          who(name).client.rpc('vote_poll', { p_poll_id: poll_id, p_option_ids: [options[choice]!.id] }),
        );
      }
    } else if (line.list) {
      const settings = { others_can_tick: true, others_can_add: true };
      const sent = await ask(
        client.rpc('send_checklist', {
          p_conversation_id: chat,
          p_title: line.text,
          p_items: line.list,
          p_settings: settings,
        }),
      );
      id = (sent as { message_id: string }).message_id;
    } else {
      const media = line.picture ? { media_url: await world.photo(line.by), media_type: 'image' } : {};
      await ask(
        client.from('messages').insert({
          id,
          conversation_id: chat,
          sender_id,
          content: line.text || null,
          reply_to_id: line.answers === undefined ? null : ids[line.answers],
          ...media,
        }),
      );
    }
    for (const [name, emoji] of Object.entries(line.reactions ?? {})) {
      await ask(
        who(name)
          .client.from('reactions')
          .insert({ message_id: id, user_id: who(name).id, emoji }),
      );
    }
    // Done for every kind of message, so that places in `ids` match places in `scene.lines`.
    ids.push(id);
    times.set(id, ago(line.ago));
  }
  await setTimes(world, chat, times);
  for (const name of scene.people) {
    // Reading up to the third line from the end leaves two unread. For the others, -1 is a minute
    // ahead, later than any message.
    const seen = ago(scene.unread?.includes(name) ? scene.lines.at(-3)!.ago : -1);
    await ask(
      admin
        .from('conv_members')
        .update({ last_read_at: seen, seen_at: seen })
        .eq('conversation_id', chat)
        .eq('user_id', who(name).id),
    );
  }
}

/** A chat with years of talk in it. */
async function playLongChat(world: World) {
  const { who, admin } = world;
  const { lines, ...scene } = longChat(2000);
  const chat = await makeChat(world, scene);
  const times = new Map<string, string>();
  // Whoever has the last word writes last, so that the inbox shows it.
  const last = lines.at(-1)!.by;
  for (const name of [...scene.people.filter((other) => other !== last), last]) {
    const { id, client } = who(name);
    // Only writer, text and time are taken over here; reactions, answers or pictures in these
    // lines would be lost.
    const mine = lines
      .filter((line) => line.by === name)
      .map((line) => {
        const row = { id: randomUUID() as string, conversation_id: chat, sender_id: id, content: line.text };
        times.set(row.id, ago(line.ago));
        return row;
      });
    for (const rows of slices(mine, 200)) await ask(client.from('messages').insert(rows));
  }
  await setTimes(world, chat, times);
  const seen = new Date().toISOString();
  await ask(
    admin.from('conv_members').update({ last_read_at: seen, seen_at: seen }).eq('conversation_id', chat),
  );
}
