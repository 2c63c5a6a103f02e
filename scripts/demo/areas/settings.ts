/*
 * Fills what sits behind the settings screens, mostly for Anna: assistant memory, a priority
 * sender, backup history and themes, plus an absence note for Grace. The steps don't depend on
 * each other, and every row is written with its owner's client.
 */
import { ago, ask, type World } from '../world.ts';

const DAY = 24 * 60;

export async function fill(world: World) {
  await assistantMemory(world);
  await availability(world);
  const { who } = world;
  const { id: user_id, client } = who('anna');
  // If Clara is already a priority sender, the existing row stays as it is.
  await ask(
    client
      .from('user_priority_senders')
      .upsert({ user_id, sender_id: who('clara').id }, { ignoreDuplicates: true }),
  );
  // One run of each outcome: the successful one has a size and no error, the failed one the
  // reverse.
  await ask(
    client.from('backup_runs').insert([
      { user_id, status: 'succeeded', started_at: ago(8 * DAY), size_bytes: 184_000, error: null },
      {
        user_id,
        status: 'failed',
        started_at: ago(15 * DAY),
        size_bytes: null,
        error: 'The phone is out of space.',
      },
    ]),
  );
  // Ben's and Grace's themes are public, Anna's is private.
  for (const [author, name, is_public, config] of [
    ['ben', 'Desert morning', true, { accent: '#F59E0B', mode: 'light', wallpaper: 'sand' }],
    ['grace', 'Jacaranda', true, { accent: '#9333EA', mode: 'system', wallpaper: 'lavender' }],
    ['anna', 'Late shift', false, { accent: '#14B8A6', mode: 'dark', wallpaper: 'default' }],
  ] as const) {
    await ask(
      who(author)
        .client.from('themes')
        .insert({ author_id: who(author).id, name, is_public, config }),
    );
  }
}

async function assistantMemory({ who }: World) {
  const { id: user_id, client } = who('anna');
  const facts = ['I run on Tuesday and Friday mornings', 'I cook without meat'];
  await ask(client.from('ai_memory_facts').insert(facts.map((fact) => ({ user_id, fact }))));
  await ask(
    client.from('ai_topic_preferences').upsert([
      { user_id, topic: 'climbing', weight: 4 },
      { user_id, topic: 'baking', weight: 2 },
    ]),
  );
  await ask(client.from('ai_blocked_topics').upsert({ user_id, topic: 'diets' }));
}

async function availability({ who }: World) {
  const grace = who('grace');
  // The absence began an hour ago and ends in three days, so it is in force once the script has
  // run.
  await ask(
    grace.client.from('ooo_messages').insert({
      user_id: grace.id,
      starts_at: ago(60),
      ends_at: ago(-3 * DAY),
      auto_reply: 'In the mountains with little signal. Back soon!',
    }),
  );
  const anna = who('anna');
  await ask(
    anna.client
      .from('activity_beacons')
      .upsert({ user_id: anna.id, kind: 'reading', detail: 'A guide to night skies' }),
  );
}
