-- Outside calendars. The function "calendar-sync" reads them: for the person who asks, and those queued here.

create table public.calendar_syncs (
  user_id uuid primary key references public.calendar_subscriptions on delete cascade
);
comment on table public.calendar_syncs is 'A calendar that is due to be read again.';
alter table public.calendar_syncs enable row level security;

create table public.calendar_reads (
  user_id uuid primary key references public.users on delete cascade,
  counted_since timestamptz not null default clock_timestamp(),
  reads integer not null default 1
);
comment on table public.calendar_reads is
  'How often somebody''s calendar was read lately. Apart from the link, which they can remove and save again.';
alter table public.calendar_reads enable row level security;

create function public.may_read_calendar(p_user uuid) returns boolean
language sql security definer set search_path = ''
as $$
  insert into public.calendar_reads as r (user_id) values (p_user)
  on conflict (user_id) do update set
    reads = case when r.counted_since > now() - interval '5 minutes' then r.reads + 1 else 1 end,
    counted_since = case when r.counted_since > now() - interval '5 minutes' then r.counted_since else now() end
  returning reads <= 5;
$$;
comment on function public.may_read_calendar(uuid) is 'Counts a reading. False from the sixth in five minutes on.';

create function public.queue_calendar_syncs() returns void
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.calendar_syncs (user_id)
  select s.user_id from public.calendar_subscriptions s join public.users u on u.id = s.user_id
  where u.calendar_sync_enabled and coalesce(s.last_attempt_at < now() - interval '30 minutes', true)
  on conflict do nothing;
  if found then
    perform pg_notify('calendar_syncs', '');
  end if;
end $$;
insert into public.scheduled_jobs (name, every) values ('queue_calendar_syncs', 'minute');

create function public.take_calendar_syncs(p_limit integer) returns setof uuid
language sql security definer set search_path = ''
as $$
  with taken as (
    delete from public.calendar_syncs
    where user_id in (select user_id from public.calendar_syncs limit p_limit for update skip locked)
    returning user_id
  )
  update public.calendar_subscriptions set last_attempt_at = now()
  where user_id in (select user_id from taken) returning user_id;
$$;

create function public.store_calendar(p_user uuid, p_link text, p_windows jsonb, p_error text default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  -- The link may have been changed or removed while it was read.
  update public.calendar_subscriptions set
    last_attempt_at = now(),
    last_error = p_error,
    last_synced_at = case when p_error is null then now() else last_synced_at end,
    event_count = case when p_error is null then jsonb_array_length(p_windows) else event_count end
  where user_id = p_user and ics_url = p_link;
  if not found or p_error is not null then
    return;
  end if;
  delete from public.busy_windows where user_id = p_user and source = 'ics';
  insert into public.busy_windows (user_id, starts_at, ends_at, source)
  select p_user, w.starts_at, w.ends_at, 'ics'
  from jsonb_to_recordset(p_windows) as w (starts_at timestamptz, ends_at timestamptz);
  update public.users set live_status = null where id = p_user;
end $$;
comment on function public.store_calendar(uuid, text, jsonb, text) is
  'The outcome of reading a calendar. After a failure the busy times of the last reading stay.';

create trigger forget_former_calendar after update of ics_url on public.calendar_subscriptions
  for each row when (new.ics_url <> old.ics_url) execute function public.forget_calendar();

create function public.stop_calendar_sync() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.busy_windows where user_id = new.id and source = 'ics';
  return new;
end $$;
-- Its name puts it before the trigger that works out the live status.
create trigger users_2_stop_calendar_sync before update of calendar_sync_enabled on public.users
  for each row when (old.calendar_sync_enabled and not new.calendar_sync_enabled)
  execute function public.stop_calendar_sync();
