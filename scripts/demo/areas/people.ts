/*
 * Gives the demo people their social life: profiles, follows, running stories, expired ones and a
 * place on the map. `fill` runs the steps one after another over the same `World`, where `who`
 * turns a name into an id and a client and `photo` supplies picture URLs. Rows are mostly written
 * through the client of the person they belong to. The `admin` client writes counters, streaks and
 * story times set in the past.
 */
import { ago, ask, type World } from '../world.ts';

/**
 * `ago` is given minutes throughout, and a negative number of minutes lies ahead of now.
 */
const HOUR = 60;
const DAY = 24 * HOUR;

export async function fill(world: World) {
  await describePeople(world);
  await connectPeople(world);
  await postStories(world);
  await fillGalleries(world);
  await placePeople(world);
}

async function describePeople({ who, photo, admin }: World) {
  // Each key is a name for `who`, and each value is spread into an update of `users`, so its keys
  // have to be column names. A column left out, such as Ben's `company`, is not touched.
  const profiles = {
    anna: {
      pronouns: 'she/her',
      location_city: 'Uppsala',
      location_country: 'Sweden',
      occupation: 'Cartographer',
      company: 'Fjäll Maps',
      languages_spoken: ['Swedish', 'English'],
    },
    ben: {
      pronouns: 'he/him',
      status_text: '🏃 Training for April',
      location_city: 'Leeds',
      occupation: 'Physiotherapist',
      school: 'University of Lagos',
      website: 'ben-runs.example',
      languages_spoken: ['English', 'Igbo'],
      interests: ['Running', 'Cooking', 'Music', 'Travel'],
    },
  };
  for (const [name, profile] of Object.entries(profiles)) {
    const { id, client } = who(name);
    await ask(
      client
        .from('users')
        .update({ ...profile, cover_url: await photo(name) })
        .eq('id', id),
    );
    // `single()` accepts exactly one row and there is no filter here, so this relies on `my_user`
    // showing just the caller's own row.
    const portrait = (await ask(client.from('my_user').select('avatar_url').single())).avatar_url;
    // The avatar takes position 0 when there is one. A picture is fetched in its place only if
    // `avatar_url` is null.
    for (const [position, url] of [
      portrait ?? (await photo(name)),
      await photo(name),
      await photo(name),
    ].entries())
      await ask(client.from('user_photos').insert({ user_id: id, url, position }));
    // The null leaves the third highlight without a title.
    for (const [position, title] of ['Summer', 'On the road', null].entries()) {
      const media_url = await photo(name);
      await ask(
        client
          .from('story_highlights')
          .insert({ user_id: id, media_url, media_type: 'image', title, position }),
      );
    }
  }
  const anna = who('anna').id;
  await ask(admin.from('users').update({ profile_views_count: 37 }).eq('id', anna));
  // An update creates nothing, so Anna's streak row has to exist before this runs.
  await ask(admin.from('user_streaks').update({ current_days: 6, longest_days: 21 }).eq('user_id', anna));
}

async function connectPeople({ who }: World) {
  // Each list runs from follower to followed. Its first name also receives a profile like, so the
  // order counts and no list may be empty.
  const follows = {
    anna: ['ben', 'clara'],
    ben: ['anna', 'grace'],
    clara: ['anna', 'ben'],
    elif: ['anna', 'ben'],
    kira: ['anna'],
  };
  for (const [name, others] of Object.entries(follows)) {
    const { id, client } = who(name);
    const followed = others.map((other) => ({ follower_id: id, followee_id: who(other).id }));
    // A follow that is already there is skipped instead of stopping the run.
    await ask(client.from('user_follows').upsert(followed, { ignoreDuplicates: true }));
    await ask(client.from('profile_likes').insert({ liker_id: id, user_id: who(others[0]!).id }));
  }
  // The pairs work in one direction: Ben and Elif don't list Anna in return. Clara's list holds
  // Anna, which gives her `close_friends` story below an audience.
  for (const [name, friend] of [
    ['anna', 'ben'],
    ['anna', 'clara'],
    ['anna', 'elif'],
    ['clara', 'anna'],
  ] as const)
    await ask(
      who(name)
        .client.from('user_close_friends')
        .insert({ user_id: who(name).id, friend_id: who(friend).id }),
    );

  const { id: user_id, client } = who('anna');
  await ask(client.from('saved_searches').insert({ user_id, name: 'hike', query: 'hike' }));
  for (const [query, result_count] of [
    ['sourdough', 1],
    ['clara', 3],
  ] as const)
    await ask(client.from('search_history').insert({ user_id, query, result_count }));
}

async function postStories({ who, photo, admin }: World) {
  // The story is inserted as its author, then `admin` moves its times so that it lasts one day
  // from the pretended posting. With `minutesAgo` at 40 it was created 40 minutes ago and expires
  // in 1400. The value has to stay below `DAY`, or the story is already over.
  async function post(name: string, caption: string | null, minutesAgo: number, audience = 'everyone') {
    const { id: user_id, client } = who(name);
    const story = { user_id, media_url: await photo(name), media_type: 'image', caption, audience };
    const { id } = await ask(client.from('stories').insert(story).select('id').single());
    await ask(
      admin
        .from('stories')
        .update({ created_at: ago(minutesAgo), expires_at: ago(minutesAgo - DAY) })
        .eq('id', id),
    );
    return id;
  }
  const addPoll = (name: string, story_id: string, question: string, options: string[]) =>
    ask(who(name).client.from('story_polls').insert({ story_id, question, options }).select('id').single());
  const addQuestion = (name: string, story_id: string, prompt: string) =>
    ask(who(name).client.from('story_questions').insert({ story_id, prompt }).select('id').single());

  // The inner `post` is awaited first, so the poll gets the id of a stored story.
  await addPoll('ben', await post('ben', 'Up before the sun', 5 * HOUR), 'Ten more kilometres?', [
    'Go on',
    'Breakfast',
  ]);
  await post('ben', 'Worth it', 3 * HOUR);
  await addQuestion(
    'clara',
    await post('clara', 'The view from my new desk', 40, 'close_friends'),
    'Which plant survives me?',
  );
  await post('grace', null, 9 * HOUR);

  const story_id = await post('anna', 'Planning the weekend', 2 * HOUR);
  const poll = await addPoll('anna', story_id, 'Where to on Saturday?', ['The lake', 'The ridge']);
  const question = await addQuestion('anna', story_id, 'What should I bake?');
  // `option_index` counts from 0, so the ridge wins by two votes to one. Elif votes but leaves the
  // question unanswered.
  for (const [name, option_index, answer] of [
    ['ben', 1, 'Cardamom buns, obviously'],
    ['clara', 0, 'That rye loaf again'],
    ['elif', 1, null],
  ] as const) {
    const { id: user_id, client } = who(name);
    await ask(client.from('story_views').insert({ story_id, user_id }));
    await ask(client.from('story_poll_votes').insert({ poll_id: poll.id, user_id, option_index }));
    if (answer)
      await ask(client.from('story_question_answers').insert({ question_id: question.id, user_id, answer }));
  }
}

/** Stories whose day is over. */
async function fillGalleries({ who, photo, admin }: World) {
  for (const [name, count] of [
    ['anna', 5],
    ['ben', 4],
  ] as const) {
    // Week 1 was posted 7 days ago and ended 6 days ago. A week 0 would still be running, so the
    // count starts at 1. Both people reach week 4, so each gets one story for close friends and
    // one hidden from the gallery.
    for (let week = 1; week <= count; week++) {
      await ask(
        admin.from('stories').insert({
          user_id: who(name).id,
          media_url: await photo(name),
          media_type: 'image',
          audience: week === 2 ? 'close_friends' : 'everyone',
          gallery_hidden: week === 4,
          created_at: ago(week * 7 * DAY),
          expires_at: ago(week * 7 * DAY - DAY),
        }),
      );
    }
  }
}

async function placePeople({ who }: World) {
  for (const [step, name] of ['anna', 'kira', 'jonas', 'luca'].entries()) {
    const { id, client } = who(name);
    await ask(client.from('users').update({ allow_nearby: true }).eq('id', id));
    // The square spreads the people unevenly northwards: latitudes 59.86, 59.87, 59.90 and 59.95.
    // With a fixed longitude that puts them roughly 0, 1, 4 and 10 km from Anna.
    await ask(client.rpc('update_nearby_location', { p_lat: 59.86 + step * step * 0.01, p_lng: 17.64 }));
  }
}
