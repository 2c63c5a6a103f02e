/*
 * Fills the working tools: shared documents with a whiteboard, a file drive, forms, projects,
 * workflows and Anna's own lists. Most steps stand alone, but `projects` hands the id of the
 * kitchen project to `workflows`, where a step creates a task in it. `personalLists` reads a
 * message from the "Flat 4b" chat, so the conversations must be filled before this area runs.
 * Small helpers inside the functions insert a parent row and return its id for the rows that hang
 * on it.
 */
import { ago, ask, type World } from '../world.ts';

const HOUR = 60;
const DAY = 24 * HOUR;
/**
 * When rows inserted together have different keys, the client normally sends null for the missing
 * ones. This option lets the column defaults apply instead, for example to `required`, which just
 * one of the picnic questions sets.
 */
const ALL_COLUMNS = { defaultToNull: false };

export async function fill(world: World) {
  await documents(world);
  await drive(world);
  await forms(world);
  // The inner call finishes first, as its result is an argument of the outer one.
  await workflows(world, await projects(world));
  await personalLists(world);
}

async function documents({ who }: World) {
  // Creates a document, shares it, then saves its versions in the order given. Sharing comes
  // before saving because a collaborator may be the one who saves, as Ben does in the hut tour.
  // Each save carries the complete text, not a difference, so the last entry is what the document
  // ends up with.
  async function start(
    owner: string,
    title: string,
    people: Record<string, string>,
    saves: [by: string, body: string][],
  ) {
    const { client } = who(owner);
    const { id } = await ask(client.from('live_documents').insert({ title }).select('id').single());
    for (const [name, permission] of Object.entries(people))
      await ask(
        client.from('live_doc_collaborators').insert({ document_id: id, user_id: who(name).id, permission }),
      );
    for (const [by, body] of saves)
      await ask(
        who(by).client.rpc('save_live_doc', { p_doc: id, p_title: title, p_body: body, p_force: true }),
      );
    return id;
  }

  await start('clara', 'Stair details, second floor', { anna: 'view' }, [
    ['clara', 'Oak treads, 28 cm deep, open risers.\nThe handrail goes on across the landing.'],
  ]);
  await start('ben', 'Flat rules', { anna: 'edit' }, [
    ['ben', 'Bins go out on Tuesday night.\nWhoever finishes the coffee buys coffee.'],
  ]);
  const route =
    'Three days, two huts, one lake.\n\nFriday: train at 7:12, up through the larch wood, 900 m.\nSaturday: along the ridge. No water after the second saddle.\nSunday: down to the lake, swim, last bus at 17:40.';
  const hike = await start('anna', 'Hut tour in June', { ben: 'edit', grace: 'view' }, [
    ['anna', route],
    ['ben', `${route}\n\nBring: sheet sleeping bag, cash for the huts, ear plugs.`],
  ]);

  const board = await ask(
    who('anna').client.from('shared_whiteboards').insert({ document_id: hike }).select('id').single(),
  );
  // Returns a closed outline as one flat list x, y, x, y, rounded to whole numbers. The last of
  // the 37 points lies at 36 / 5.7 ≈ 6.32 radians, just past a full turn of 6.28, so the ends
  // overlap slightly. `oval(660, 850, 190, 60)` starts at 850, 850.
  const oval = (x: number, y: number, across: number, down: number) =>
    Array.from({ length: 37 }, (_, i) => [x + across * Math.cos(i / 5.7), y + down * Math.sin(i / 5.7)])
      .flat()
      .map(Math.round);
  // The hand-written paths use the same flat form: twelve numbers are six points. They are copied
  // on insert because `as const` makes them read-only.
  for (const [by, color, width, path] of [
    ['anna', '#111827', 6, [60, 700, 280, 330, 400, 490, 580, 210, 760, 520, 940, 690]],
    ['anna', '#EF4444', 12, [130, 740, 300, 470, 410, 570, 580, 340, 680, 600, 640, 760]],
    ['ben', '#3B82F6', 6, oval(660, 850, 190, 60)],
    ['ben', '#F59E0B', 12, oval(840, 160, 60, 60)],
  ] as const)
    await ask(
      who(by)
        .client.from('whiteboard_strokes')
        .insert({ whiteboard_id: board.id, color, width, path: [...path] }),
    );
}

async function drive({ who, photo }: World) {
  async function store(
    owner: string,
    name: string,
    type: string,
    content: string | ArrayBuffer,
    folder_id?: string,
  ) {
    const { id, client } = who(owner);
    // The path starts with the owner's id, and each run of unusual characters becomes one
    // underscore: "Roll 14, frame 9.jpg" is stored as `Roll_14_frame_9.jpg`. The row keeps the
    // readable name. Two names that shrink to the same path would collide.
    const url = `${id}/${name.replace(/[^\w.-]+/g, '_')}`;
    // The upload comes before the row, so a failed upload leaves no entry pointing at nothing.
    await ask(client.storage.from('drive').upload(url, content, { contentType: type }));
    return (
      await ask(
        client.from('user_files').insert({ name, url, mime_type: type, folder_id }).select('id').single(),
      )
    ).id;
  }
  const share = (owner: string, file_id: string, name: string) =>
    ask(
      who(owner)
        .client.from('user_file_shares')
        .insert({ file_id, shared_with: who(name).id }),
    );
  // Folders are created for Anna only. Without `parent_id` the field is not sent.
  const folder = async (name: string, parent_id?: string) =>
    (await ask(who('anna').client.from('user_folders').insert({ name, parent_id }).select('id').single())).id;
  // Downloads the demo picture, because the drive needs the bytes and not just a URL.
  const picture = async (name: string) => (await fetch(await photo(name))).arrayBuffer();

  await folder('Recipes');
  // "Flat" is created first, and its id makes it the parent of "Bills".
  const bills = await folder('Bills', await folder('Flat'));
  await store('anna', 'Electricity.csv', 'text/csv', 'Month,kWh\nJanuary,212\nFebruary,198\n', bills);
  await store('anna', 'Packing list.txt', 'text/plain', 'Boots\nMap\nRain jacket\nHead torch\n');
  await share('anna', await store('anna', 'From the ridge.jpg', 'image/jpeg', await picture('anna')), 'ben');
  await share(
    'kira',
    await store('kira', 'Roll 14, frame 9.jpg', 'image/jpeg', await picture('kira')),
    'anna',
  );
}

async function forms({ who }: World) {
  const { client } = who('anna');
  const start = (title: string, description: string) =>
    ask(client.from('forms').insert({ title, description }).select('id').single());

  const feedback = await start('How was the bread workshop?', 'Be frank.');
  // Anonymity is switched on by a second write, after the form exists.
  await ask(client.from('forms').update({ is_anonymous: true }).eq('id', feedback.id));
  await ask(
    client
      .from('form_questions')
      .insert({ form_id: feedback.id, prompt: 'What should be different next time?', kind: 'long_text' }),
  );

  const picnic = await start('Summer picnic', 'By the river, rain or shine. Tell me by Friday.');
  const asked = [
    {
      prompt: 'Which days work for you?',
      kind: 'checkbox',
      options: ['Saturday 14th', 'Sunday 15th', 'Saturday 21st'],
      required: true,
    },
    { prompt: 'What do you eat?', kind: 'multiple_choice', options: ['Everything', 'Vegetarian', 'Vegan'] },
    { prompt: 'What will you bring?', kind: 'short_text' },
    { prompt: 'How keen are you on games?', kind: 'scale' },
  ];
  // The place in the list becomes the position, counted from 0.
  const rows = asked.map((question, position) => ({ ...question, position, form_id: picnic.id }));
  // The answers below find their question by index, so the ids must come back sorted by position.
  const questions = await ask(
    client.from('form_questions').insert(rows, ALL_COLUMNS).select('id').order('position'),
  );
  // After the name come the answers in the order of `asked`. There must not be more of them than
  // questions.
  for (const [name, ...given] of [
    ['ben', ['Saturday 14th', 'Sunday 15th'], 'Everything', 'Jollof rice for twelve', '5'],
    ['clara', ['Sunday 15th'], 'Vegetarian', 'Lemon tart', '3'],
    ['elif', ['Sunday 15th', 'Saturday 21st'], 'Vegetarian', 'The violin, if it stays dry', '4'],
    ['farid', ['Sunday 15th'], 'Vegan', 'Blankets and a dog', '5'],
  ] as [string, ...(string | string[])[]][]) {
    // A list goes into `answer_multi` and a single value into `answer`. Ben's two days take the
    // first form; his "5" on the scale takes the second, as a string.
    const p_answers = given.map((value, i) => ({
      question_id: questions[i]!.id,
      [Array.isArray(value) ? 'answer_multi' : 'answer']: value,
    }));
    await ask(who(name).client.rpc('submit_form_response', { p_form: picnic.id, p_answers }));
  }
}

/** Answers with the id of Anna's own project. */
async function projects({ who }: World): Promise<string> {
  async function start(
    owner: string,
    project: { name: string; description: string; color: string },
    members: string[],
  ) {
    const { client } = who(owner);
    const { id } = await ask(client.from('projects').insert(project).select('id').single());
    await ask(
      client
        .from('project_members')
        .insert(members.map((name) => ({ project_id: id, user_id: who(name).id }))),
    );
    return id;
  }
  await start(
    'ines',
    { name: 'Courtyard garden', description: 'Six raised beds by May.', color: '#10B981' },
    ['anna', 'grace'],
  );
  const kitchen = await start(
    'anna',
    { name: 'New kitchen', description: 'Done before the housewarming. Really.', color: '#3B82F6' },
    ['ben', 'clara'],
  );

  const { client } = who('anna');
  // The columns are only read here, so they must already exist once the project has been inserted.
  // The tasks below use indexes 0 to 2, which takes at least three columns.
  const columns = await ask(
    client.from('kanban_columns').select('id').eq('project_id', kitchen).order('position'),
  );
  // A negative `dueInDays` is overdue, null means no due date, and 0 minutes means that no time
  // was logged.
  const tasks: [
    column: number,
    title: string,
    assignee: string,
    dueInDays: number | null,
    minutes: number,
  ][] = [
    [0, 'Order the worktop', 'anna', -1, 0],
    [0, 'Compare three quotes for the plumbing', 'ben', 3, 45],
    [0, 'Choose tiles', 'clara', null, 0],
    [1, 'Paint the ceiling', 'ben', 1, 150],
    [2, 'Measure the room', 'clara', null, 30],
  ];
  // The position runs through the whole list instead of restarting in each column. The ceiling
  // gets 3 as the sole task of its column; the order within a column still holds.
  for (const [position, [column, title, assignee, days, minutes]] of tasks.entries()) {
    const task = {
      title,
      position,
      project_id: kitchen,
      column_id: columns[column]!.id,
      assignee_id: who(assignee).id,
    };
    // A due date of -1 becomes `ago(DAY)`, which is yesterday, and 3 lies three days ahead. A 0
    // would count as no date.
    const { id } = await ask(
      client
        .from('project_tasks')
        .insert({ ...task, due_at: days ? ago(-days * DAY) : null })
        .select('id')
        .single(),
    );
    // Tasks in the third column are also marked as done, a day ago.
    if (column === 2)
      await ask(
        client
          .from('project_tasks')
          .update({ done_at: ago(DAY) })
          .eq('id', id),
      );
    // The assignee logs the time personally. The entry ends a day ago and reaches back by its
    // length: 45 minutes run from `ago(1485)` to `ago(1440)`.
    if (minutes)
      await ask(
        who(assignee)
          .client.from('task_time_entries')
          .insert({ task_id: id, started_at: ago(DAY + minutes), ended_at: ago(DAY) }),
      );
  }
  return kitchen;
}

async function workflows({ who, chats }: World, kitchen: string) {
  const { client } = who('anna');
  const start = (name: string, description: string) =>
    ask(client.from('workflows').insert({ name, description }).select('id').single());
  // Steps get their position from their place in the array, so the array order is the order of the
  // workflow.
  const addSteps = (workflow_id: string, steps: [string, Record<string, string | number>][]) =>
    ask(
      client.from('workflow_steps').insert(
        steps.map(([action_kind, action_config], position) => ({
          workflow_id,
          position,
          action_kind,
          action_config,
        })),
      ),
    );

  const bread = await start('Bake bread', 'From the first fold to the oven.');
  await addSteps(bread.id, [
    ['create_reminder', { title: 'Shape the loaves', in_minutes: 3 * HOUR }],
    ['create_reminder', { title: 'Heat the oven', in_minutes: DAY }],
  ]);
  // The steps have to be stored before the run starts. The Monday workflow below is set up but not
  // run.
  await ask(client.rpc('run_workflow', { p_workflow: bread.id }));

  const monday = await start('Monday kick-off', 'Gets the flat moving.');
  await addSteps(monday.id, [
    [
      'send_message',
      { conversation_id: chats.get('Flat 4b')!, label: 'Flat 4b', text: 'New week! Who is home for dinner?' },
    ],
    [
      'create_task',
      { project_id: kitchen, label: 'New kitchen', title: 'Update the budget', due_in_days: 3 },
    ],
    ['create_reminder', { title: 'Go through the board', in_minutes: HOUR }],
  ]);
}

async function personalLists({ who, chats }: World) {
  const { id, client } = who('anna');
  // Picks the oldest plain text message in the flat's chat that Anna didn't write. It becomes a
  // task and the target of a reminder, so if none matches, `message!.content` throws.
  const [message] = await ask(
    client
      .from('messages')
      .select('id, content')
      .eq('conversation_id', chats.get('Flat 4b')!)
      .neq('sender_id', id)
      .is('media_type', null)
      .eq('is_system', false)
      .order('created_at')
      .limit(1),
  );
  // The set covers one task two days overdue, one due tomorrow, one taken from the chat and one
  // with nothing but a title.
  const tasks = [
    { title: 'Return the library books', due_at: ago(2 * DAY) },
    { title: 'Book the huts', notes: 'Four beds, half board.', due_at: ago(-DAY) },
    { title: message!.content!, notes: 'From the chat of the flat', message_id: message!.id },
    { title: 'Renew the passport' },
  ];
  await ask(client.from('message_tasks').insert(tasks, ALL_COLUMNS));
  // The finished task is found by its title, as the insert returned no ids. Any other task of this
  // name within reach would be marked as well.
  await ask(
    client
      .from('message_tasks')
      .update({ done_at: ago(3 * HOUR) })
      .eq('title', 'Renew the passport'),
  );

  await ask(
    client.from('user_reminders').insert({
      title: 'Answer the flat',
      due_at: ago(-2 * DAY),
      target_kind: 'message',
      target_id: message!.id,
    }),
  );
  // Hour 33 rolls over to 09:00 tomorrow, local time, so the first firing lies ahead at whatever
  // hour the script runs. `setHours` returns a number, hence the outer `new Date`.
  const nine = new Date(new Date().setHours(24 + 9, 0, 0, 0)).toISOString();
  // The time above was built in the machine's zone, so the name of that zone is stored with it.
  const tz = Intl.DateTimeFormat().resolvedOptions().timeZone;
  for (const [title, rrule] of [
    ['Pay the rent', 'FREQ=MONTHLY'],
    ['Feed the sourdough', 'FREQ=DAILY'],
  ] as const)
    await ask(
      client.from('recurring_reminders').insert({ title, rrule, tz, anchor_at: nine, next_fire_at: nine }),
    );

  // The last link has neither title nor notes, so these rows also need `ALL_COLUMNS`.
  const links = [
    {
      url: 'https://www.example.org/trails/ridge-walk',
      title: 'The ridge walk, stage by stage',
      tags: ['hiking', 'june'],
    },
    {
      url: 'https://bread.example.com/rye',
      title: 'Rye without tears',
      tags: ['baking'],
      notes: 'Halve the salt.',
    },
    { url: 'https://tiles.example.net/green', tags: ['from-chat'] },
  ];
  await ask(client.from('saved_external_urls').insert(links, ALL_COLUMNS));
  const replies = [
    { shortcut: 'omw', content: 'On my way, ten minutes!' },
    {
      shortcut: 'door',
      content: 'Fourth floor, on the left. The bell is broken, so call me when you are downstairs.',
    },
  ];
  await ask(client.from('saved_replies').insert(replies));
}
