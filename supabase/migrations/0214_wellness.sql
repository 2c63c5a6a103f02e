-- Wellness: a private log of health information, kept with the person's consent. No row is ever seen by anybody else.

create table public.wellness_consents (
  user_id uuid primary key references public.users on delete cascade,
  version public.short_text not null,
  given_at timestamptz not null default clock_timestamp(),
  withdrawn_at timestamptz
);
comment on table public.wellness_consents is 'A consent, and the revision of the legal documents that it was given for.';

create table public.mood_logs (
  id uuid primary key default public.new_id(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  mood text not null check (mood in ('great', 'good', 'okay', 'low', 'awful')),
  intensity integer not null check (intensity between 1 and 5),
  note public.note_text,
  logged_at timestamptz not null default clock_timestamp()
);
comment on table public.mood_logs is 'A check-in.';
create index on public.mood_logs (user_id, logged_at desc);

create table public.sleep_logs (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  sleep_date public.calendar_day not null,
  bedtime public.moment,
  wake_time public.moment,
  -- The night in which the clocks go back makes a day of 25 hours.
  duration_min integer check (duration_min between 1 and 1500),
  quality integer check (quality between 1 and 5),
  primary key (user_id, sleep_date)
);
comment on table public.sleep_logs is 'A night, under the day on which it ended.';

create table public.water_intake (
  user_id uuid not null references public.users on delete cascade,
  intake_date public.calendar_day not null,
  ml public.quantity not null default 0,
  -- The newest change, so that it counts once when it is sent again.
  change_id uuid,
  primary key (user_id, intake_date)
);
comment on table public.water_intake is 'A day''s water. Only wellness_add_water changes it.';

create table public.exercise_logs (
  id uuid primary key default public.new_id(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  activity public.short_text not null,
  duration_min integer not null check (duration_min between 1 and 1440),
  calories public.quantity check (calories > 0),
  logged_at timestamptz not null default clock_timestamp()
);
comment on table public.exercise_logs is 'An activity.';
create index on public.exercise_logs (user_id, logged_at desc);

create table public.meditation_sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  kind public.short_text not null,
  duration_s integer not null check (duration_s between 1 and 86400),
  completed boolean not null default false,
  started_at timestamptz not null default clock_timestamp()
);
comment on table public.meditation_sessions is 'A meditation; guided breathing has the kind "breathing:<pattern>".';
create index on public.meditation_sessions (user_id, started_at desc);

create table public.wellness_goals (
  id uuid primary key default public.new_id(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  kind text not null check (kind in ('water', 'sleep', 'exercise', 'meditation', 'mood')),
  target double precision not null check (target > 0 and target < 1000000),
  unit text not null check (unit in ('ml', 'hours', 'minutes', 'check-ins')),
  start_date public.calendar_day,
  end_date public.calendar_day,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.wellness_goals is 'A daily target.';
create index on public.wellness_goals (user_id);

create table public.crisis_contacts (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  contact_user_id uuid references public.users on delete set null,
  name public.short_text not null check (btrim(name) <> ''),
  phone public.short_text check (phone ~ '^[0-9+*#]{1,24}$'),
  relationship public.short_text,
  position public.quantity not null default 0,
  primary key (user_id, name)
);
comment on table public.crisis_contacts is 'Somebody to call on a hard day. They are not told.';
create unique index on public.crisis_contacts (user_id, lower(name));
create index on public.crisis_contacts (contact_user_id);

-- Rules

alter table public.wellness_consents enable row level security;

alter table public.mood_logs enable row level security;
grant select, delete, insert (id, mood, intensity, note) on public.mood_logs to authenticated;
create policy "own log" on public.mood_logs to authenticated using (user_id = (select auth.uid()));

alter table public.sleep_logs enable row level security;
grant select, delete, insert (sleep_date, bedtime, wake_time, duration_min, quality),
  update (sleep_date, bedtime, wake_time, duration_min, quality) on public.sleep_logs to authenticated;
create policy "own log" on public.sleep_logs to authenticated using (user_id = (select auth.uid()));

alter table public.water_intake enable row level security;
grant select on public.water_intake to authenticated;
create policy "own log" on public.water_intake to authenticated using (user_id = (select auth.uid()));

alter table public.exercise_logs enable row level security;
grant select, delete, insert (id, activity, duration_min, calories) on public.exercise_logs to authenticated;
create policy "own log" on public.exercise_logs to authenticated using (user_id = (select auth.uid()));

alter table public.meditation_sessions enable row level security;
grant select, delete, insert (kind, duration_s, completed) on public.meditation_sessions to authenticated;
create policy "own log" on public.meditation_sessions to authenticated using (user_id = (select auth.uid()));

alter table public.wellness_goals enable row level security;
grant select, delete, insert (id, kind, target, unit), update (target) on public.wellness_goals to authenticated;
create policy "own goals" on public.wellness_goals to authenticated using (user_id = (select auth.uid()));

alter table public.crisis_contacts enable row level security;
grant select, delete, insert (name, phone, relationship, position),
  update (name, phone, relationship) on public.crisis_contacts to authenticated;
create policy "own list" on public.crisis_contacts to authenticated using (user_id = (select auth.uid()));

-- Functions

create function public.wellness_consented() returns boolean
language sql stable security definer set search_path = ''
as $$ select exists (select from public.wellness_consents where user_id = auth.uid() and withdrawn_at is null) $$;
grant execute on function public.wellness_consented() to authenticated;

create function public.give_wellness_consent(p_version text) returns void
language sql security definer set search_path = ''
as $$
  insert into public.wellness_consents (user_id, version) values (auth.uid(), p_version)
  on conflict (user_id) do update set version = excluded.version, given_at = excluded.given_at, withdrawn_at = null
$$;
grant execute on function public.give_wellness_consent(text) to authenticated;

create function public.withdraw_wellness_consent(p_delete_logs boolean) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.wellness_consents set withdrawn_at = clock_timestamp() where user_id = auth.uid() and withdrawn_at is null;
  if p_delete_logs then
    delete from public.mood_logs where user_id = auth.uid();
    delete from public.sleep_logs where user_id = auth.uid();
    delete from public.water_intake where user_id = auth.uid();
    delete from public.exercise_logs where user_id = auth.uid();
    delete from public.meditation_sessions where user_id = auth.uid();
    delete from public.wellness_goals where user_id = auth.uid();
    delete from public.crisis_contacts where user_id = auth.uid();
  end if;
end $$;
grant execute on function public.withdraw_wellness_consent(boolean) to authenticated;

create function public.wellness_add_water(p_day date, p_ml integer, p_change uuid default null) returns integer
language sql security definer set search_path = ''
as $$
  insert into public.water_intake as water (user_id, intake_date, ml, change_id)
  values (auth.uid(), p_day, greatest(p_ml, 0), p_change)
  on conflict (user_id, intake_date) do update set change_id = p_change,
    ml = case when water.change_id = p_change then water.ml else greatest(water.ml + coalesce(p_ml, 0), 0) end
  returning water.ml::integer
$$;
comment on function public.wellness_add_water(date, integer, uuid) is 'Adds to a day''s water, or takes away down to nothing. Gives the new total.';
grant execute on function public.wellness_add_water(date, integer, uuid) to authenticated;
