/*
 * Fills the demo with things people publish: courses, events, newsletters and wiki pages. The four
 * steps run in turn and pass nothing to each other. Within each step the parent row goes in first,
 * because lessons, answers, issues and comments carry the id the database returns for it.
 * `COURSES` and `LETTERS` hold the content as plain tables, which `addCourses` and
 * `addNewsletters` walk through. Authors write with their own clients, while subscriptions, issues
 * and claps go through `admin`.
 */
import type { TablesInsert } from '../../../lib/database.types.ts';
import { ago, ask, type World } from '../world.ts';

/**
 * Counted in minutes, the unit `ago` is given here.
 */
const DAY = 24 * 60;

export async function fill(world: World) {
  await addCourses(world);
  await addEvents(world);
  await addNewsletters(world);
  await addWiki(world);
}

/**
 * `about` is spread into the course row. The keys of `lessons` are titles, and their order is the
 * order of the lessons; a title that is a bare whole number would jump to the front, as object
 * keys do. A question holds its prompt, its options and the index of the right one from 0, so 1
 * means "a steep slope". `learners` gives the number of lessons each person has finished, which
 * should not exceed the lessons there are.
 */
const COURSES = [
  {
    by: 'anna',
    cover: 'world-map',
    about: {
      title: 'Reading a map without a phone',
      category: 'Outdoors',
      level: 'intermediate',
      description: 'Contours, bearings and what to do when the fog comes down.',
    },
    lessons: {
      'What contour lines tell you':
        'Lines close together mean a **steep** slope.\n\n- A V that points uphill is a valley\n- A V that points downhill is a ridge',
      'Taking a bearing':
        '1. Lay the compass along your route\n2. Turn the ring to north\n3. Follow the arrow, _not_ the needle',
    },
    questions: [['Contour lines close together mean…', ['flat ground', 'a steep slope', 'water'], 1]],
    learners: { ben: 2, clara: 1, hugo: 0 },
  },
  {
    by: 'david',
    cover: 'bicycle',
    about: {
      title: 'Fix a flat tyre',
      category: 'Bicycles',
      level: 'beginner',
      description: 'Ten minutes, two levers, no workshop.',
    },
    lessons: {
      'Finding the hole':
        'Pump up the tube and listen. Then feel along the **inside** of the tyre for the culprit.',
      'Patching it': 'Roughen, glue, wait five minutes, press hard.',
    },
    questions: [],
    learners: { anna: 2, jonas: 1 },
  },
  {
    by: 'kira',
    cover: 'camera',
    about: {
      title: 'Your first roll of film',
      category: 'Photography',
      level: 'beginner',
      description: 'From loading the camera to holding the negatives, in four short evenings.',
    },
    lessons: {
      'Choosing a film': 'Start with **ISO 400**: it forgives dull days and shaky hands.',
      'Loading the camera': 'If the rewind knob turns when you wind on, the film has caught.',
      'Light without a meter':
        '# The sunny sixteen\nOn a clear day, set **f/16** and a shutter speed that matches your film.\n\n## When clouds come\n- Soft shadows: f/11\n- Barely any: f/8\n- None at all: f/5.6\n\n> When in doubt, give film more light, never less.',
      'At the lab': 'Ask for your negatives back, _uncut_.',
    },
    questions: [
      ['Which aperture suits a clear, sunny day?', ['f/2.8', 'f/8', 'f/16'], 2],
      ['You are unsure of the light. What do you do?', ['Give it more', 'Give it less'], 0],
    ],
    learners: { anna: 2, luca: 4, elif: 1 },
  },
  {
    by: 'ines',
    cover: 'tomato',
    about: {
      title: 'Tomatoes on a balcony',
      category: 'Gardening',
      level: null,
      description: 'Six hours of sun and a bucket are enough.',
    },
    lessons: { 'Sowing in March': 'One seed a pot, a fingernail deep, on the warmest window sill.' },
    questions: [],
    learners: { grace: 0 },
  },
] as const;

async function addCourses({ who, photo }: World) {
  for (const { by, cover, about, lessons, questions, learners } of COURSES) {
    const teacher = who(by).client;
    // The annotation checks the merged object against the columns of `courses`, including the
    // entry whose `level` is null.
    const course: TablesInsert<'courses'> = {
      ...about,
      cover_url: await photo(by, cover),
      is_published: true,
    };
    const { id: course_id } = await ask(teacher.from('courses').insert(course).select('id').single());
    // Positions count from 1. Lengths grow by three minutes and are stored in seconds: 360, 540,
    // 720, 900.
    const rows = Object.entries(lessons).map(([title, content_md], i) => ({
      course_id,
      position: i + 1,
      title,
      content_md,
      duration_s: (6 + i * 3) * 60,
    }));
    // The ids are used below as if they came back in the order of `rows`, since `slice(0, done)`
    // stands for the first lessons of the course.
    const saved = await ask(teacher.from('course_lessons').insert(rows).select('id'));
    // A course with an empty question list gets no quiz at all.
    if (questions.length) {
      const quiz = await ask(
        teacher.from('quizzes').insert({ course_id, title: 'Final quiz' }).select('id').single(),
      );
      // The options are copied because `as const` makes them read-only, while the insert wants an
      // ordinary array.
      const asked = questions.map(([prompt, options, correct_idx], i) => ({
        quiz_id: quiz.id,
        position: i + 1,
        prompt,
        options: [...options],
        correct_idx,
      }));
      await ask(teacher.from('quiz_questions').insert(asked));
    }
    for (const [name, done] of Object.entries(learners)) {
      const { client } = who(name);
      // Neither this row nor the progress rows name a user, so it matters that they are sent with
      // the learner's own client.
      await ask(client.from('course_enrollments').insert({ course_id }));
      // With `done` at 0 the slice is empty and the person is merely enrolled, like Hugo. Luca's 4
      // covers the whole film course.
      for (const { id } of saved.slice(0, done))
        await ask(client.from('lesson_progress').insert({ lesson_id: id, completed_at: ago(DAY) }));
      // Called for every learner, whether Ben with both lessons done or Hugo with none. Deciding
      // what counts as finished is left to the database function, and its answer isn't read.
      await ask(client.rpc('learn_finish_course', { p_course: course_id }));
    }
  }
  // A bare course with no cover and no lessons. `is_published` is not sent, so the column's
  // default decides.
  await ask(
    who('anna').client.from('courses').insert({ title: 'Sourdough for busy people', category: 'Cooking' }),
  );
}

async function addEvents({ who }: World) {
  // Each entry gives host, title, place, days from now, hour, answers by name and one person to
  // invite, or null. The two invited people have no answer in the same entry, so their invitations
  // stay open.
  for (const [by, title, location_text, days, hour, answers, invitee] of [
    [
      'anna',
      'Sunrise hike to the old tower',
      'North car park',
      3,
      6,
      { anna: 'yes', ben: 'yes', clara: 'yes', david: 'maybe', grace: 'yes', hugo: 'no' },
      'luca',
    ],
    [
      'elif',
      'Karaoke night',
      'The Blue Room, Canal Street 12',
      5,
      20,
      { elif: 'yes', kira: 'yes', jonas: 'maybe' },
      'anna',
    ],
    [
      'grace',
      'Winter bird count',
      'City park, by the pond',
      12,
      9,
      { grace: 'yes', anna: 'maybe', farid: 'yes' },
      null,
    ],
  ] as const) {
    const { client } = who(by);
    // The minus sign turns "ago" into "from now". The time of day is then set in the time zone of
    // the machine running the script: 3 and 6 mean 06:30 local time, three days ahead.
    const start = new Date(ago(-days * DAY));
    start.setHours(hour, 30, 0, 0);
    const { id } = await ask(
      client
        .from('events')
        .insert({ title, location_text, starts_at: start.toISOString() })
        .select('id')
        .single(),
    );
    // Everyone answers through their own client, the host included, as the row carries no user id.
    for (const [name, rsvp] of Object.entries(answers))
      await ask(who(name).client.from('event_attendees').insert({ event_id: id, rsvp }));
    if (invitee) await ask(client.rpc('invite_to_event', { p_event: id, p_user_ids: [who(invitee).id] }));
  }
}

/**
 * An issue lists its title, its age in days, whether it is premium, and its text. A null age marks
 * a draft, and fractions work: 0.2 days is 288 minutes. The first reader also bookmarks the
 * premium issues, so the order of `readers` matters.
 */
const LETTERS = [
  {
    by: 'grace',
    about: { title: 'Field notes', description: 'One bird, one street, one story. Every Friday.' },
    readers: ['anna', 'ben', 'farid'],
    issues: [
      [
        'The heron at the tram stop',
        9,
        false,
        'He comes at seven, like the commuters, and he is just as silent.',
      ],
      [
        'Where the owls sleep',
        2,
        true,
        'Please keep this among us: look into the **ivy** behind the library.',
      ],
      [
        'Why blackbirds sing at night',
        0.2,
        false,
        'It isn’t the street lamps. It is the **noise**: by day nobody would hear them.\n\n# What we counted\n- 14 singers before five in the morning\n- 3 at noon, all in the cemetery\n\n> A city bird is a country bird that has changed its hours.\n\nOpen a window tonight, and tell me what you hear.',
      ],
    ],
  },
  {
    by: 'anna',
    about: { title: 'Crumbs and contours', description: 'A walk and a loaf, once a month.' },
    readers: ['clara', 'hugo'],
    issues: [
      [
        'Rye bread for a rainy ridge',
        6,
        false,
        'A loaf that survives a rucksack needs **half rye** and a night in the fridge.',
      ],
      ['Three huts in three days', null, false, 'Notes so far: the second hut has no water.'],
    ],
  },
  {
    by: 'clara',
    about: { title: 'Mostly stairs', description: 'How buildings get us from here to up there.' },
    readers: ['david'],
    issues: [
      ['The seventeen-centimetre rule', 4, false, 'Two risers and one tread make one stride.'],
      ['My five favourite staircases', 1, true, 'The first is in a car park.'],
    ],
  },
] as const;

async function addNewsletters({ who, photo, admin }: World) {
  for (const { by, about, readers, issues } of LETTERS) {
    const letter: TablesInsert<'newsletters'> = { ...about, cover_url: await photo(by) };
    const { id: newsletter_id } = await ask(
      who(by).client.from('newsletters').insert(letter).select('id').single(),
    );
    // The last look lies three days back, so issues aged 2, 1 and 0.2 days are newer than it, and
    // those aged 4, 6 and 9 are older.
    const subscriptions = readers.map((name) => ({
      newsletter_id,
      user_id: who(name).id,
      seen_at: ago(3 * DAY),
    }));
    await ask(admin.from('newsletter_subscriptions').insert(subscriptions));
    for (const [title, days, is_premium, body_md] of issues) {
      // A null age passes through as null. So would 0, which is no date, so a fresh issue needs a
      // small fraction instead.
      const published_at = days && ago(days * DAY);
      const issue = {
        newsletter_id,
        title,
        body_md,
        is_premium,
        published_at,
        cover_url: is_premium ? null : await photo(by),
      };
      const { id } = await ask(admin.from('newsletter_issues').insert(issue).select('id').single());
      // Drafts stop here, so only published issues collect claps and bookmarks.
      if (!published_at) continue;
      // The claps rise with the place in the list: 2, 7 and 12 for three readers.
      await ask(
        admin
          .from('post_claps')
          .insert(readers.map((name, i) => ({ issue_id: id, user_id: who(name).id, count: 2 + i * 5 }))),
      );
      if (is_premium) await ask(who(readers[0]).client.from('post_bookmarks').insert({ issue_id: id }));
    }
  }
}

async function addWiki({ who, chats }: World) {
  // Resolves to the id of the new page. The chat has to exist in `chats` under exactly this name,
  // because the `!` only silences the compiler.
  async function addPage(chat: string, by: string, title: string, body_md: string, category?: string) {
    const { client } = who(by);
    const conversation_id = chats.get(chat)!;
    // A category is inserted anew on each call and never looked up, so passing the same name twice
    // would ask for two.
    const filed = category
      ? await ask(
          client.from('wiki_categories').insert({ conversation_id, name: category }).select('id').single(),
        )
      : null;
    // Without a category `category_id` is undefined and drops out of the request. In the slug each
    // run of characters other than ASCII letters, digits and underscores becomes one hyphen, so
    // "Cafés that don’t mind mud" turns into `caf-s-that-don-t-mind-mud`.
    const page = {
      conversation_id,
      category_id: filed?.id,
      title,
      body_md,
      slug: title.toLowerCase().replace(/\W+/g, '-'),
    };
    return (await ask(client.from('wiki_pages').insert(page).select('id').single())).id;
  }

  // Kept in a constant because Clara's edit below has to repeat it.
  const list = '# Always\n- Water, **two litres**\n- A rain jacket\n- Something to share at the top';
  const page_id = await addPage('Sunday hikers', 'anna', 'What to pack', list, 'Before you go');
  await addPage(
    'Sunday hikers',
    'ben',
    'The lake loop',
    '14 km, 420 m up. Take the 8:12 bus and start _anticlockwise_.',
    'Routes',
  );
  await addPage('Sunday hikers', 'ines', 'Cafés that don’t mind mud', '1. The mill\n2. The station kiosk');
  await addPage('Flat 4b', 'jonas', 'Bins and cleaning', '- Paper: Tuesday\n- Everything else: Friday');
  await addPage(
    'City Birds',
    'grace',
    'How to report a sighting',
    'Tell us **what**, **where** and **when**.',
  );

  // Anna subscribes before the edit and the comments, so both happen to a page she already
  // follows.
  await ask(who('anna').client.from('wiki_subscriptions').insert({ page_id }));
  const body_md = `${list}\n\n## In winter\n1. A head torch\n2. Spare gloves\n\n> We turn back when the slowest of us says so.`;
  // The update replaces the whole text, which is why the new body starts with the old list.
  await ask(who('clara').client.from('wiki_pages').update({ body_md }).eq('id', page_id));
  for (const [name, body] of [
    ['david', 'Blister plasters! Learned that the hard way.'],
    ['anna', 'Good point, I’ll bring a box for everybody.'],
  ] as const)
    await ask(who(name).client.from('wiki_page_comments').insert({ page_id, body }));
}
