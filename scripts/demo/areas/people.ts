import { ask, type World } from '../world.ts';

export async function fill({ who, photo }: World) {
  for (const [name, caption] of [
    ['ben', 'Up before the sun'],
    ['clara', 'The view from my new desk'],
    ['grace', null],
  ] as const) {
    const { id, client } = who(name);
    await ask(
      client
        .from('stories')
        .insert({ user_id: id, media_url: await photo(name), media_type: 'image', caption }),
    );
  }
}
