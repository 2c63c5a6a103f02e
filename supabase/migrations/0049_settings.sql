-- Settings pages: notification choices, out of office, calendars, backups, themes, what the assistant knows.

-- Tables

create table public.notif_prefs (
  user_id uuid primary key references public.users on delete cascade,
  nudges boolean not null default true,
  live boolean not null default true,
  marketing boolean not null default true,
  email boolean not null default false,
  activity boolean not null default true,
  quiet_start public.quantity,
  quiet_end public.quantity,
  updated_at public.moment not null default clock_timestamp()
);
comment on table public.notif_prefs is 'Which kinds of notifications somebody wants. No row: the defaults.';

create table public.notification_log (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  -- The alert bears their name, so it goes with their account.
  actor_id uuid references public.users on delete cascade,
  device_id text,
  kind text not null,
  title text,
  body text,
  message_id uuid,
  conversation_id uuid,
  -- Until the function "push" has handed it over for one of the person's devices.
  delivered boolean default false,
  error text,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.notification_log is 'An alert about a follow, like or reaction. The kind names who did it: "follow:<id>".';
create index on public.notification_log (user_id, created_at desc);
create index on public.notification_log (actor_id);

create table public.ooo_messages (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  starts_at public.moment not null,
  ends_at public.moment not null,
  auto_reply public.note_text,
  enabled boolean not null default true,
  created_at public.moment not null default clock_timestamp()
);
comment on table public.ooo_messages is 'A time out of office, with the reply that people see meanwhile.';
create index on public.ooo_messages (user_id, ends_at);

create table public.activity_beacons (
  user_id uuid primary key references public.users on delete cascade,
  kind public.short_text,
  detail text check (char_length(detail) <= 80),
  updated_at public.moment not null default clock_timestamp()
);
comment on table public.activity_beacons is 'What somebody is up to, shown beside their name in chats.';

create table public.calendar_subscriptions (
  user_id uuid primary key references public.users on delete cascade,
  ics_url public.note_text not null,
  last_synced_at timestamptz,
  last_attempt_at timestamptz,
  last_error text,
  event_count integer
);
comment on table public.calendar_subscriptions is 'The secret link of an outside calendar, and how its last reading went.';

create table public.busy_windows (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  starts_at timestamptz not null,
  ends_at timestamptz not null,
  source text
);
comment on table public.busy_windows is 'A time in which somebody is busy; "ics" comes from their calendar.';
create index on public.busy_windows (user_id, ends_at);

create table public.backup_schedules (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null unique references public.users on delete cascade,
  cron text not null check (cron in ('daily', 'weekly', 'monthly')),
  next_run_at public.moment,
  last_run_at public.moment,
  enabled boolean not null default true,
  created_at public.moment not null default clock_timestamp()
);
comment on table public.backup_schedules is 'How often somebody''s phone backs up.';

create table public.backup_runs (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  schedule_id uuid references public.backup_schedules on delete set null,
  status text not null check (status in ('succeeded', 'failed')),
  started_at public.moment not null,
  finished_at public.moment,
  size_bytes bigint check (size_bytes between 0 and 10000000000000),
  restore_point public.note_text,
  error text check (char_length(error) <= 500)
);
comment on table public.backup_runs is 'One backup that a phone made or tried to make.';
create index on public.backup_runs (user_id, started_at desc);
create index on public.backup_runs (schedule_id);

create table public.selective_backup_rules (
  user_id uuid not null references public.users on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  include boolean not null default false,
  primary key (user_id, conversation_id)
);
comment on table public.selective_backup_rules is 'A chat that somebody leaves out of backups and exports.';
create index on public.selective_backup_rules (conversation_id);

create table public.themes (
  id uuid primary key default gen_random_uuid(),
  name text not null check (char_length(btrim(name)) between 2 and 40),
  author_id uuid references public.users on delete cascade,
  config jsonb not null default '{}' check (public.json_fits(config, 8000)),
  is_official boolean not null default false,
  is_public boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.themes is 'A look for the app that somebody made, shared or not.';
create index on public.themes (author_id);

create table public.user_installed_packs (
  user_id uuid not null references public.users on delete cascade,
  pack_kind public.short_text not null,
  pack_id uuid not null,
  installed_at public.moment not null default clock_timestamp(),
  primary key (user_id, pack_kind, pack_id)
);
comment on table public.user_installed_packs is 'A theme that somebody added to theirs.';

create table public.ai_memory_facts (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  fact text not null check (char_length(fact) <= 200),
  category public.short_text,
  added_at public.moment not null default clock_timestamp()
);
comment on table public.ai_memory_facts is 'Something the assistant should remember about its user.';
create index on public.ai_memory_facts (user_id, added_at desc);

create table public.ai_topic_preferences (
  user_id uuid not null references public.users on delete cascade,
  topic text not null check (char_length(topic) <= 60),
  weight double precision not null default 1 check (weight between 0 and 100),
  updated_at public.moment not null default clock_timestamp(),
  primary key (user_id, topic)
);
comment on table public.ai_topic_preferences is 'A topic that somebody likes the assistant to bring up.';

create table public.ai_blocked_topics (
  user_id uuid not null references public.users on delete cascade,
  topic text not null check (char_length(topic) <= 60),
  primary key (user_id, topic)
);
comment on table public.ai_blocked_topics is 'A topic that the assistant avoids with this person.';

-- Rules: nearly everything here is its owner's alone.

do $$
declare
  own_table text;
begin
  foreach own_table in array array[
    'notif_prefs', 'notification_log', 'ooo_messages', 'activity_beacons', 'calendar_subscriptions', 'busy_windows',
    'backup_schedules', 'backup_runs', 'selective_backup_rules', 'user_installed_packs',
    'ai_memory_facts', 'ai_topic_preferences', 'ai_blocked_topics'
  ] loop
    execute format('alter table public.%I enable row level security', own_table);
    execute format(
      'create policy "own rows" on public.%I to authenticated
        using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()))', own_table);
  end loop;
end $$;

grant select, insert, update, delete on
  public.notif_prefs, public.backup_schedules, public.backup_runs, public.selective_backup_rules,
  public.user_installed_packs, public.ai_memory_facts, public.ai_topic_preferences, public.ai_blocked_topics,
  public.activity_beacons, public.ooo_messages
  to authenticated;
grant select, delete on public.notification_log to authenticated;
grant select on public.busy_windows to authenticated;
grant select, delete, insert (user_id, ics_url), update (user_id, ics_url) on public.calendar_subscriptions to authenticated;

create policy "people I chat with" on public.activity_beacons for select to authenticated
  using (public.shares_chat_with(user_id));
create policy "who is away now" on public.ooo_messages for select to authenticated
  using (enabled and starts_at <= now() and ends_at >= now() and public.shares_chat_with(user_id));

alter table public.themes enable row level security;
grant select, delete, insert (id, name, author_id, config, is_public) on public.themes to authenticated;
create policy "shared and own" on public.themes for select to authenticated
  using (is_public or author_id = (select auth.uid()));
create policy "make" on public.themes for insert to authenticated with check (author_id = (select auth.uid()));
create policy "remove own" on public.themes for delete to authenticated using (author_id = (select auth.uid()));

-- The store never stands empty.
insert into public.themes (name, config, is_official, is_public) values
  ('Ocean', '{"accent": "#0EA5E9", "mode": "light", "wallpaper": "sky"}', true, true),
  ('Midnight', '{"accent": "#9333EA", "mode": "dark", "wallpaper": "midnight"}', true, true),
  ('Meadow', '{"accent": "#10B981", "mode": "system", "wallpaper": "mint"}', true, true),
  ('Blossom', '{"accent": "#E11D48", "mode": "light", "wallpaper": "rose"}', true, true);

-- Triggers

create trigger refuse_too_many after insert on public.themes for each row
  execute function public.refuse_too_many('author_id', 50, 'You can have up to 50 themes. Delete one to make another.');

create function public.end_out_of_office() returns trigger
language plpgsql set search_path = ''
as $$
begin
  update public.ooo_messages set enabled = false
    where user_id = new.user_id and enabled and starts_at <= now() and ends_at >= now();
  return null;
end $$;
comment on function public.end_out_of_office() is 'The app ends a time away by adding a row that is switched off.';
create trigger end_out_of_office after insert on public.ooo_messages
  for each row when (not new.enabled) execute function public.end_out_of_office();

create function public.forget_calendar() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.busy_windows where user_id = old.user_id and source = 'ics';
  update public.users set live_status = null where id = old.user_id;
  return null;
end $$;
create trigger forget_calendar after delete on public.calendar_subscriptions
  for each row execute function public.forget_calendar();

create function public.log_activity(p_user uuid, p_kind text, p_actor uuid, p_body text,
  p_conversation uuid default null, p_message uuid default null) returns void
language sql security definer set search_path = ''
as $$
  insert into public.notification_log (user_id, actor_id, kind, title, body, conversation_id, message_id)
  select p_user, p_actor, p_kind || ':' || p_actor, coalesce(public.name_for(p_user, a), 'Someone'), p_body,
    p_conversation, p_message
  from public.users a
  where a.id = p_actor and p_user <> p_actor
    and not exists (select from public.notif_prefs where user_id = p_user and not activity)
    -- Doing the same again and again rings once.
    and not exists (
      select from public.notification_log l
      where l.user_id = p_user and l.created_at > now() - interval '1 hour'
        and l.kind = p_kind || ':' || p_actor and l.body = p_body and l.message_id is not distinct from p_message
    );
$$;
comment on function public.log_activity(uuid, text, uuid, text, uuid, uuid) is
  'Tells somebody what another person did, unless they don''t want to hear of such things.';

create function public.tell_follow() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.log_activity(new.followee_id, 'follow', new.follower_id, 'started following you');
  return null;
end $$;
create trigger tell_follow after insert on public.user_follows
  for each row execute function public.tell_follow();

create function public.tell_like() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.log_activity(new.user_id, 'profile_like', new.liker_id, 'liked your profile');
  return null;
end $$;
create trigger tell_like after insert on public.profile_likes
  for each row execute function public.tell_like();

create function public.tell_reaction() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.log_activity(new.author_id, 'reaction', new.user_id,
    'reacted ' || case when new.emoji like 'custom:%' then '✨' else new.emoji end || ' to your message',
    new.conversation_id, new.message_id);
  return null;
end $$;
create trigger tell_reaction after insert on public.reactions
  for each row when (new.author_id <> new.user_id) execute function public.tell_reaction();
