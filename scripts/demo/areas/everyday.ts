/*
 * Fills the everyday corners of the app, mostly for Anna: music, trips, wellness, journals,
 * household, notes, places, shopping and recipes. Contacts are written first because some of these
 * are shared with Ben and Clara; the areas then run one after another on the same world. Rows a
 * person could enter go in through that person's client, while the admin client writes trips,
 * recipes and several backdated logs. Dates are counted from today, so the data looks current
 * whenever it is filled in. Parent rows come before their children, which need the new ids.
 */
import { randomUUID } from 'node:crypto';
import { LEGAL_REVISION } from '../../../lib/legal/index.ts';
import { tune } from '../tune.ts';
import { ago, ask, type World } from '../world.ts';

const DAY_MINUTES = 1440;

/** So many days from today, at a local time. */
function at(days: number, hour = 12, minute = 0) {
  const moment = new Date();
  // Date carries values out of range into the next unit, so negative days and days past the end of
  // a month work. The same goes for minutes below: hour 7 with minute -450 is 23:30 the evening
  // before.
  moment.setDate(moment.getDate() + days);
  moment.setHours(hour, minute, 0, 0);
  return moment.toISOString();
}

/**
 * The Swedish locale writes dates as YYYY-MM-DD. Going through local time keeps the local calendar
 * day, where cutting the date out of the ISO string could give the neighbouring day in UTC.
 */
const day = (days: number) => new Date(at(days)).toLocaleDateString('sv');

export async function fill(world: World) {
  // Music and lists are shared among people who know each other.
  const anna = world.who('anna').id;
  // A contact is one-way, so each friendship takes two rows, four in all. The upsert lets pairs
  // that are already there pass.
  const contacts = ['ben', 'clara'].flatMap((name) => [
    { user_id: world.who(name).id, contact_id: anna },
    { user_id: anna, contact_id: world.who(name).id },
  ]);
  await ask(world.admin.from('user_contacts').upsert(contacts));
  for (const part of [music, trips, wellness, journal, household, notebook, places, shopping, recipes])
    await part(world);
}

async function music({ who }: World) {
  const { id, client } = who('anna');
  const files = client.storage.from('chat-media');
  // Makes a short sound file and returns its address. The six pitches are played three times over,
  // 18 in all. The path begins with Anna's id, and the random name keeps one upload from colliding
  // with another.
  async function upload(pitches: number[]) {
    const path = `${id}/${randomUUID()}.wav`;
    await ask(
      files.upload(path, tune([...pitches, ...pitches, ...pitches], 0.6), { contentType: 'audio/wav' }),
    );
    // This only builds the address and sends no request, so it must come after the upload has
    // succeeded.
    return files.getPublicUrl(path).data.publicUrl;
  }
  const drive = {
    name: 'Coast road',
    description: 'For the long stretch after the bridge.',
    is_public: true,
  };
  // The id is read back because the tracks below go into this list. The second playlist gets none
  // and stays empty.
  const playlist = await ask(client.from('playlists').insert(drive).select('id').single());
  await ask(client.from('playlists').insert({ name: 'Slow Sundays' }));
  const tracks = [
    {
      kind: 'file',
      title: 'Morning scale',
      artist: 'Anna',
      track_url: await upload([262, 330, 392, 523, 392, 330]),
    },
    {
      kind: 'link',
      title: 'Salt on the windscreen',
      artist: 'The Lay-bys',
      track_url: 'https://youtu.be/example',
    },
    {
      kind: 'file',
      title: 'Kitchen waltz',
      artist: 'Anna',
      track_url: await upload([294, 370, 440, 370, 494, 440]),
    },
    {
      kind: 'link',
      title: 'Second ferry',
      artist: 'Mira Holt',
      track_url: 'https://open.spotify.com/track/example',
    },
    {
      kind: 'link',
      title: 'Harbour rehearsal, take 3',
      artist: null,
      track_url: 'https://soundcloud.com/example/take-3',
    },
  ];
  // The order of the array becomes the position, counted from 0.
  await ask(
    client
      .from('playlist_tracks')
      .insert(tracks.map((track, position) => ({ ...track, position, playlist_id: playlist.id }))),
  );
  for (const [index, name] of ['anna', 'ben', 'clara'].entries()) {
    // Picks tracks 0, 1 and 3 for Anna, Ben and Clara. Track 2 is skipped, so Anna is the only one
    // playing an uploaded file of hers. Their updates are 4, 29 and 54 minutes old.
    const { title, artist, track_url } = tracks[[0, 1, 3][index]!]!;
    await ask(
      who(name)
        .client.from('now_playing')
        .insert({ title, artist, track_url, visible: true, updated_at: ago(4 + index * 25) }),
    );
  }
}

async function trips({ who, admin, photo }: World) {
  // The cast promises exactly four ids to the type checker, so the names on both sides must stay
  // the same in number and order.
  const [anna, ben, clara, grace] = ['anna', 'ben', 'clara', 'grace'].map((name) => who(name).id) as [
    string,
    string,
    string,
    string,
  ];
  // Creates a trip with its guest list and returns its id. The two days are offsets from today:
  // [9, 12] starts in nine days, [-40, -38] is already over.
  async function plan(
    organizer_id: string,
    title: string,
    destination: string,
    days: [number, number],
    answers: Record<string, string>,
    notes?: string,
  ) {
    const trip = { organizer_id, title, destination, starts_on: day(days[0]), ends_on: day(days[1]), notes };
    const { id } = await ask(admin.from('trips').insert(trip).select('id').single());
    // The organiser is added as a yes without being listed in the answers. Keys are unique, so
    // each person gets one row, and an answer given under the organiser's own id would replace the
    // yes.
    const people = Object.entries({ [organizer_id]: 'yes', ...answers });
    await ask(
      admin
        .from('trip_participants')
        .insert(people.map(([user_id, rsvp]) => ({ trip_id: id, user_id, rsvp }))),
    );
    return id;
  }
  // Two trips by others show Anna as a guest: one ahead that she has not answered, and one in the
  // past that she joined.
  await plan(ben, 'Hut to hut', 'The Dolomites', [60, 65], { [anna]: 'invited' });
  await plan(clara, 'Clara turns thirty', 'Ghent', [-40, -38], { [anna]: 'yes' });
  const answers = { [ben]: 'yes', [clara]: 'maybe', [grace]: 'invited' };
  const trip_id = await plan(
    anna,
    'Lisbon weekend',
    'Lisbon, Portugal',
    [9, 12],
    answers,
    'Hand luggage only. Bring shoes for hills.',
  );
  // Adds the Lisbon trip's id to each row, so the lists below can leave it out.
  const ofTrip = <Row>(rows: Row[]) => rows.map((row) => ({ ...row, trip_id }));

  // The train has no fixed time: it starts at local midnight and carries all_day and its date in
  // details. The flight and the ferry have a clock time.
  await ask(
    admin.from('trip_legs').insert(
      ofTrip([
        {
          kind: 'flight',
          from_place: 'Hamburg',
          to_place: 'Lisbon',
          starts_at: at(9, 7, 15),
          details: { note: 'Meet at the gate by 06:30' },
        },
        {
          kind: 'train',
          from_place: 'Lisbon',
          to_place: 'Sintra',
          starts_at: at(10, 0),
          details: { all_day: true, day: day(10) },
        },
        {
          kind: 'ferry',
          from_place: 'Cais do Sodré',
          to_place: 'Cacilhas',
          starts_at: at(11, 18, 20),
          details: {},
        },
      ]),
    ),
  );
  const stay = {
    name: 'Flat with the blue door',
    address: 'Rua das Flores 12, Lisbon',
    booking_ref: 'LX-4821',
  };
  await ask(admin.from('accommodations').insert({ ...stay, trip_id, check_in: day(9), check_out: day(12) }));
  // A null user_id marks things that belong to nobody in particular; the passport and the camera
  // are tied to one person.
  await ask(
    admin.from('packing_list_items').insert(
      ofTrip([
        { item: 'First-aid kit', user_id: null, packed: true },
        { item: 'Sunscreen', user_id: null, packed: false },
        { item: 'Card game', user_id: null, packed: false },
        { item: 'Passport', user_id: anna, packed: true },
        { item: 'Camera', user_id: ben, packed: false },
      ]),
    ),
  );
  // The payer is also among those who share the cost, and is recorded as created_by. Split evenly,
  // the flat comes to about 137.33 each for three and the taxi to 12.50 each for Anna and Clara.
  // Grace has not accepted, so she is in no split.
  await ask(
    admin.from('trip_expenses').insert(
      ofTrip(
        [
          {
            description: 'The flat, three nights',
            amount: 412,
            paid_by: anna,
            split_among: [anna, ben, clara],
            paid_at: ago(3 * DAY_MINUTES),
          },
          {
            description: 'Palace tickets',
            amount: 58.5,
            paid_by: ben,
            split_among: [anna, ben, clara],
            paid_at: ago(300),
          },
          {
            description: 'Airport taxi',
            amount: 25,
            paid_by: clara,
            split_among: [anna, clara],
            paid_at: ago(40),
          },
        ].map((cost) => ({ ...cost, currency: 'EUR', created_by: cost.paid_by })),
      ),
    ),
  );
  // Each photo is uploaded by the person named, one at a time. Anna and Ben appear twice, Clara
  // once.
  for (const name of ['anna', 'ben', 'anna', 'clara', 'ben'])
    await ask(
      who(name)
        .client.from('trip_photos')
        .insert({ trip_id, url: await photo(name) }),
    );
}

async function wellness({ who, admin }: World) {
  const { id: user_id, client } = who('anna');
  // Consent to the current legal revision is recorded before any health data is written.
  await ask(client.rpc('give_wellness_consent', { p_version: LEGAL_REVISION }));
  // Ordered from worst to best, so a score from 1 to 5 maps to index score - 1: 4 gives good.
  const moods = ['awful', 'low', 'okay', 'good', 'great'];
  // Each row holds water in millilitres, sleep in minutes and a score from 1 to 5. The index is
  // the number of days back, so the first row is today.
  const week = [
    [1250, 450, 4],
    [2250, 480, 5],
    [2000, 390, 3],
    [2500, 495, 4],
    [1500, 360, 2],
    [2000, 465, 4],
    [1750, 510, 5],
  ] as const;
  for (const [back, [ml, slept, score]] of week.entries()) {
    // Today uses a minute ago, because an evening time could still lie ahead. Earlier days start
    // from 19:00 plus a varying offset below 150 minutes: one day back gives 19:47, four days back
    // 188 % 150 = 38, so 19:38.
    const logged_at = back ? at(-back, 19, (back * 47) % 150) : ago(1);
    await ask(client.rpc('wellness_add_water', { p_day: day(-back), p_ml: ml }));
    // Waking is fixed at 7:00 and bedtime is counted back from it in minutes. 450 minutes give
    // 23:30 the evening before, 390 give 00:30 on the same day.
    const night = {
      bedtime: at(-back, 7, -slept),
      wake_time: at(-back, 7),
      duration_min: slept,
      quality: score,
    };
    // The night is filed under the day of waking, not the day of going to bed.
    await ask(client.from('sleep_logs').insert({ ...night, sleep_date: day(-back) }));
    // Only the first three days have an entry here. Beyond them the lookup is undefined, which
    // becomes null.
    const note = ['Long walk before work', null, 'Too many meetings'][back] ?? null;
    await ask(
      admin.from('mood_logs').insert({ user_id, mood: moods[score - 1]!, intensity: score, note, logged_at }),
    );
    // Exercise and meditation happen on even days back only: 0, 2, 4 and 6. Water, sleep and mood
    // above are logged for all seven.
    if (back % 2) continue;
    await ask(
      admin
        .from('exercise_logs')
        .insert({ user_id, activity: back ? 'Cycling' : 'Walk', duration_min: 35 + back * 5, logged_at }),
    );
    const session = {
      kind: 'breathing:calm',
      duration_s: back ? 180 : 300,
      completed: true,
      started_at: logged_at,
    };
    await ask(admin.from('meditation_sessions').insert({ ...session, user_id }));
  }
  // With a target of 2000, four of the seven days reach the water goal, and today, at 1250, is
  // still short.
  await ask(
    client.from('wellness_goals').insert([
      { kind: 'water', target: 2000, unit: 'ml' },
      { kind: 'exercise', target: 30, unit: 'minutes' },
    ]),
  );
  await ask(
    client.from('crisis_contacts').insert([
      { name: 'Mum', phone: '+447700900123', relationship: null, position: 0 },
      { name: 'Clara', phone: '+447700900456', relationship: 'Best friend', position: 1 },
    ]),
  );
}

async function journal({ who, admin }: World) {
  const { id: author_id, client } = who('anna');
  await ask(client.from('journals').insert({ title: 'Travel notes' }));
  const { id: journal_id } = await ask(
    client.from('journals').insert({ title: 'Morning pages' }).select('id').single(),
  );
  // Listed from newest to oldest, since the index is used as the number of days back.
  const entries = [
    {
      title: 'Frost',
      mood: 'good',
      body: 'Walked the long way round the lake. Nobody out but one heron and me.',
    },
    { title: null, mood: 'great', body: 'Booked the flat in Lisbon. It has a blue door, which settled it.' },
    {
      title: 'One of those days',
      mood: 'meh',
      body: 'Five meetings, no lunch. Tomorrow I keep the morning free.',
    },
  ];
  // The admin client sets author and creation time directly. Entries are 20, 1460 and 2900 minutes
  // old, one for each of the last three days.
  await ask(
    admin.from('journal_entries').insert(
      entries.map((entry, back) => ({
        ...entry,
        journal_id,
        author_id,
        entry_for: day(-back),
        created_at: ago(back * DAY_MINUTES + 20),
      })),
    ),
  );
  // The current streak of 3 has to agree with the three entries above, the last of them today.
  // Change the number together with the list.
  await ask(
    client.from('journal_streaks').insert({ current_streak: 3, longest_streak: 11, last_entry_date: day(0) }),
  );
}

async function household({ who }: World) {
  const { client } = who('anna');
  // Adds one member and returns the id, so that care tasks can point to it. Optional columns such
  // as birthdate or is_pet come in through more.
  const add = async (name: string, relationship: string, more = {}) =>
    (
      await ask(
        client
          .from('household_members')
          .insert({ name, relationship, ...more })
          .select('id')
          .single(),
      )
    ).id;
  const leo = await add('Leo', 'son', { birthdate: '2018-04-09' });
  await add('Grandma Ilse', 'grandmother');
  const max = await add('Max', 'dog', { is_pet: true });
  // One task of each sort: the pill was due 90 minutes ago, the lesson is three days ahead at
  // 16:00, and the plants have neither a date nor a member.
  await ask(
    client.from('care_schedules').insert([
      { task_name: 'Give Max his pill', frequency: 'daily', subject_member_id: max, next_due_at: ago(90) },
      { task_name: 'Swimming lesson', frequency: 'weekly', subject_member_id: leo, next_due_at: at(3, 16) },
      { task_name: 'Water the plants', frequency: 'as-needed', subject_member_id: null, next_due_at: null },
    ]),
  );
}

async function notebook({ who }: World) {
  const pages = [
    ['Gift ideas', 'Ben: a strap for the camera.\nClara: the pottery course she keeps mentioning.'],
    ['Balcony', 'Tomatoes on the left, herbs by the door. Measure the railing before buying boxes.'],
    ['Books people told me to read', ''],
  ] as const;
  // The text is wrapped in an object because content holds structured data. The last page has a
  // title but an empty body.
  await ask(
    who('anna')
      .client.from('notebook_pages')
      .insert(pages.map(([title, body], ordering) => ({ title, content: { body }, ordering }))),
  );
}

async function places({ who }: World) {
  // The rows do not share the same keys: the bench has no address and the last house no
  // coordinates. When rows are inserted together, supabase-js fills such gaps with null by
  // default.
  const saved = [
    { kind: 'home', name: 'Home', address: 'Lindenweg 4, Hamburg', latitude: 53.5753, longitude: 9.9591 },
    {
      kind: 'favourite',
      name: 'The bench by the lake',
      latitude: 53.5689,
      longitude: 10.0076,
      notes: 'Best just before sunset',
    },
    {
      kind: 'favourite',
      name: "Gran's house",
      address: 'Am Deich 17, Stade',
      notes: 'Key under the red pot',
    },
  ];
  await ask(who('anna').client.from('places').insert(saved));
}

async function shopping({ who }: World) {
  const { client } = who('anna');
  await ask(client.from('shopping_lists').insert({ title: 'Hardware shop' }));
  const { id } = await ask(
    client.from('shopping_lists').insert({ title: 'Groceries' }).select('id').single(),
  );
  // The list must be shared before Ben ticks items off through his own client at the end.
  await ask(
    client
      .from('shopping_lists')
      .update({ shared_with: [who('ben').id] })
      .eq('id', id),
  );
  const items = [
    ['Coffee', null],
    ['Lemons', '4'],
    ['Oat milk', '2 l'],
    ['Red lentils', '500 g'],
    ['Dog biscuits', null],
  ] as const;
  await ask(
    client
      .from('shopping_list_items')
      .insert(items.map(([name, quantity]) => ({ list_id: id, name, quantity }))),
  );
  await ask(
    who('ben').client.from('shopping_list_items').update({ checked: true }).in('name', ['Coffee', 'Lemons']),
  );
}

/**
 * The facts are spread straight into the recipe row, so their keys must be column names. What a
 * recipe leaves out, such as cuisine for the pancakes, is left to the table's default.
 */
const RECIPES = [
  {
    by: 'anna',
    facts: {
      title: 'Red lentil soup with lemon',
      description: 'One pot, and better the next day.',
      cuisine: 'Turkish',
      servings: 4,
      prep_time_min: 10,
      cook_time_min: 25,
      is_public: true,
    },
    ingredients: ['250 g red lentils', '1 onion', '2 carrots', '1 tsp cumin', '1.2 l stock', '1 lemon'],
    steps: [
      'Soften the chopped onion and carrots in oil.',
      'Add cumin, lentils and stock, and simmer for 20 minutes.',
      'Blend, then add lemon until it tastes awake.',
    ],
  },
  {
    by: 'anna',
    facts: { title: 'Leo’s pancakes', servings: 2, cook_time_min: 15 },
    ingredients: ['1 banana', '2 eggs', '4 tbsp oats'],
    steps: ['Mash everything together.', 'Fry small rounds on a low heat.'],
  },
  {
    by: 'ben',
    facts: {
      title: 'Pan bread for the hut',
      description: 'No oven, no yeast, no excuses.',
      cuisine: 'Camping',
      servings: 3,
      is_public: true,
    },
    ingredients: ['300 g flour', '200 g yoghurt', '2 tsp baking powder', 'Salt'],
    steps: ['Knead to a soft dough and flatten into six rounds.', 'Bake in a dry pan, three minutes a side.'],
  },
];

async function recipes({ who, admin }: World) {
  for (const { by, facts, ingredients, steps } of RECIPES) {
    const { id: recipe_id } = await ask(
      admin
        .from('recipes')
        .insert({ ...facts, owner_id: who(by).id })
        .select('id')
        .single(),
    );
    // Ingredients are numbered from 0, while the steps below start at 1.
    await ask(
      admin
        .from('recipe_ingredients')
        .insert(ingredients.map((name, ordering) => ({ recipe_id, name, ordering }))),
    );
    await ask(
      admin
        .from('recipe_steps')
        .insert(steps.map((instruction, index) => ({ recipe_id, instruction, step_number: index + 1 }))),
    );
  }
}
