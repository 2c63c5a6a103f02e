-- The private journal, its writing streak and the prompts for an empty page.

create table public.journals (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  title public.short_text not null check (btrim(title) <> ''),
  description public.note_text,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.journals is 'One of a person''s journals.';
create index on public.journals (owner_id, created_at desc);

create table public.journal_entries (
  id uuid primary key default public.new_id(),
  journal_id uuid not null references public.journals on delete cascade,
  author_id uuid not null default auth.uid() references public.users on delete cascade,
  title public.short_text,
  body public.long_text not null,
  mood text check (mood in ('great', 'good', 'meh', 'low', 'angry')),
  weather public.short_text,
  location public.short_text,
  entry_for public.calendar_day not null default current_date,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.journal_entries is 'An entry, under the writer''s own calendar day.';
create index on public.journal_entries (journal_id, entry_for desc);
create index on public.journal_entries (author_id);

create table public.journal_streaks (
  user_id uuid primary key default auth.uid() references public.users on delete cascade,
  current_streak public.quantity not null default 0,
  longest_streak public.quantity not null default 0,
  last_entry_date public.calendar_day,
  updated_at public.moment not null default clock_timestamp()
);
comment on table public.journal_streaks is 'Days in a row with an entry. The phone counts them: it alone knows when its day ends.';

create table public.journal_prompts (
  id uuid primary key default gen_random_uuid(),
  prompt public.short_text not null,
  category public.short_text,
  active boolean not null default true
);
comment on table public.journal_prompts is 'A question offered to somebody who has not written yet.';

insert into public.journal_prompts (category, prompt) values
  ('gratitude', 'Which small thing made today easier than it could have been?'),
  ('people', 'Who crossed your mind today, and what would you like to tell them?'),
  ('reflection', 'If today were a chapter, what would its title be, and why?'),
  ('plans', 'What could you do tonight that you will be glad of in the morning?'),
  ('senses', 'Describe where you are right now by its sounds alone.'),
  ('reflection', 'What took more of your energy this week than it deserved?'),
  ('memories', 'Which meal from your childhood would you like to sit down to again?'),
  ('growth', 'What can you do now that you could not do a year ago?');

-- Rules

alter table public.journals enable row level security;
grant select, delete, insert (id, title, description), update (title, description) on public.journals to authenticated;
create policy "own journals" on public.journals to authenticated using (owner_id = (select auth.uid()));

alter table public.journal_entries enable row level security;
grant select, insert (id, journal_id, title, body, mood, weather, location, entry_for) on public.journal_entries to authenticated;
create policy "in own journals" on public.journal_entries to authenticated
  using (journal_id in (select id from public.journals));

alter table public.journal_streaks enable row level security;
grant select, insert (current_streak, longest_streak, last_entry_date),
  update (current_streak, longest_streak, last_entry_date, updated_at) on public.journal_streaks to authenticated;
create policy "own streak" on public.journal_streaks to authenticated using (user_id = (select auth.uid()));

alter table public.journal_prompts enable row level security;
grant select on public.journal_prompts to authenticated;
create policy "for everybody" on public.journal_prompts for select to authenticated using (active);
