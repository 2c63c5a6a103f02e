-- Safety: blocks, bans, warnings, reports and data requests, and the check before every request.

-- Tables

create table public.blocks (
  blocker_id uuid not null references public.users (id) on delete cascade,
  blocked_id uuid not null references public.users (id) on delete cascade check (blocked_id <> blocker_id),
  created_at timestamptz not null default clock_timestamp(),
  primary key (blocker_id, blocked_id)
);
comment on table public.blocks is 'One person who wants nothing from another.';
create index on public.blocks (blocked_id);

create table public.user_bans (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  banned_by uuid references public.users (id) on delete set null,
  conversation_id uuid,
  reason text,
  expires_at timestamptz,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.user_bans is 'A suspension: of the whole account, or from one chat. Without an end it is for good.';
create index on public.user_bans (banned_by) where banned_by is not null;
create index on public.user_bans (conversation_id) where conversation_id is not null;
create index on public.user_bans (user_id, conversation_id);

create table public.user_warnings (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  warned_by uuid references public.users (id) on delete set null,
  conversation_id uuid,
  reason text,
  expires_at timestamptz,
  created_at timestamptz not null default clock_timestamp(),
  seen_at timestamptz
);
comment on table public.user_warnings is 'A warning from the team or a chat''s admins; unseen until acknowledged.';
create index on public.user_warnings (conversation_id) where conversation_id is not null;
create index on public.user_warnings (user_id);
create index on public.user_warnings (warned_by) where warned_by is not null;
create index on public.user_warnings (user_id) where seen_at is null;

create table public.reports (
  id uuid primary key default gen_random_uuid(),
  reporter_id uuid not null references public.users (id) on delete cascade,
  target_user_id uuid references public.users (id) on delete set null,
  target_message_id uuid,
  conversation_id uuid,
  category public.short_text not null,
  reason text check (char_length(reason) <= 500),
  excerpt text check (char_length(excerpt) <= 2000),
  status text not null default 'open',
  reviewer_id uuid references public.users (id) on delete set null,
  reviewed_at timestamptz,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.reports is 'Something a person reported to the team.';
create index on public.reports (conversation_id) where conversation_id is not null;
create index on public.reports (reporter_id);
create index on public.reports (reviewer_id) where reviewer_id is not null;
create index on public.reports (target_user_id) where target_user_id is not null;
create index on public.reports (status, created_at);

create table public.dsar_requests (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  kind text not null check (kind in ('export', 'rectify', 'erase')),
  status text not null default 'pending' check (status in ('pending', 'in_progress', 'completed', 'rejected')),
  payload_url text,
  requested_at timestamptz not null default clock_timestamp(),
  completed_at timestamptz
);
comment on table public.dsar_requests is 'A request for one''s own data: a copy, a correction or its erasure.';
create index on public.dsar_requests (user_id, requested_at desc);

-- Rules

alter table public.blocks enable row level security;
alter table public.user_bans enable row level security;
alter table public.user_warnings enable row level security;
alter table public.reports enable row level security;
alter table public.dsar_requests enable row level security;

grant select, delete on public.blocks to authenticated;
grant insert (blocker_id, blocked_id) on public.blocks to authenticated;
-- Both sides read a block: the app must know that it can't write before it tries.
create policy "both sides" on public.blocks for select to authenticated
  using (blocker_id = (select auth.uid()) or blocked_id = (select auth.uid()));
create policy "block" on public.blocks for insert to authenticated
  with check (blocker_id = (select auth.uid()));
create policy "unblock" on public.blocks for delete to authenticated
  using (blocker_id = (select auth.uid()));

-- Who warned, banned or reviewed is not told: they would be the next target.
grant select (id, user_id, conversation_id, reason, expires_at, created_at) on public.user_bans to authenticated;
create policy "own bans" on public.user_bans for select to authenticated
  using (user_id = (select auth.uid()));

grant select (id, user_id, conversation_id, reason, expires_at, created_at, seen_at)
  on public.user_warnings to authenticated;
create policy "own warnings" on public.user_warnings for select to authenticated
  using (user_id = (select auth.uid()));

grant select (
  id, reporter_id, target_user_id, target_message_id, conversation_id, category, reason, excerpt, status, reviewed_at,
  created_at
) on public.reports to authenticated;
grant insert (id, reporter_id, target_user_id, target_message_id, conversation_id, category, reason, excerpt)
  on public.reports to authenticated;
create policy "own reports" on public.reports for select to authenticated
  using (reporter_id = (select auth.uid()));
create policy "report" on public.reports for insert to authenticated
  with check (reporter_id = (select auth.uid()));

grant select on public.dsar_requests to authenticated;
grant insert (id, user_id, kind) on public.dsar_requests to authenticated;
create policy "own requests" on public.dsar_requests for select to authenticated
  using (user_id = (select auth.uid()));
create policy "request" on public.dsar_requests for insert to authenticated
  with check (user_id = (select auth.uid()));

-- Functions: who may reach whom

create function public.are_blocked(a uuid, b uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (
    select from public.blocks
    where (blocker_id = a and blocked_id = b) or (blocker_id = b and blocked_id = a)
  ) and (auth.uid() is null or auth.uid() in (a, b));
$$;
comment on function public.are_blocked(uuid, uuid) is
  'Either has blocked the other. People get an answer about themselves only.';
grant execute on function public.are_blocked(uuid, uuid) to authenticated;

create function public.is_contact(p_owner uuid, p_other uuid) returns boolean
language plpgsql stable security definer set search_path = ''
as $$
begin
  return exists (select from public.user_follows where follower_id = p_owner and followee_id = p_other)
    or exists (select from public.user_contacts where user_id = p_owner and contact_id = p_other and confirmed)
    or exists (
      select from public.conversations c join public.messages m on m.conversation_id = c.id and m.sender_id = p_owner
      where c.dm_pair = public.dm_key(p_owner, p_other)
    );
end $$;
comment on function public.is_contact(uuid, uuid) is
  'The other is a contact of the owner: followed, in the owner''s phone contacts, or written to by the owner.';

create function public.may_reach(p_audience text, p_owner uuid, p_other uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select p_owner = p_other or (
    not exists (
      select from public.blocks
      where (blocker_id = p_owner and blocked_id = p_other) or (blocker_id = p_other and blocked_id = p_owner)
    )
    and case p_audience
      when 'everyone' then true
      when 'contacts_only' then public.is_contact(p_owner, p_other)
      else false
    end
  );
$$;
comment on function public.may_reach(text, uuid, uuid) is
  'Whether a setting such as who_can_call_me lets the other person through to its owner.';

create function public.name_for(p_viewer uuid, person public.users) returns text
language plpgsql stable security definer set search_path = ''
as $$
begin
  if (person.require_contact_match or person.anonymous_in_groups) and not public.may_know(person.id, p_viewer) then
    return null;
  end if;
  return coalesce(person.display_name, person.username);
end $$;
comment on function public.name_for(uuid, public.users) is
  'The name by which somebody may know a person. Null when the person hides from them, or for everybody''s eyes.';

-- Functions: the check before every request

-- These run for every request: in plpgsql, which keeps its plans.

create function public.suspended() returns boolean
language plpgsql stable security definer set search_path = ''
as $$
begin
  return exists (
    select from public.user_bans
    where user_id = auth.uid() and conversation_id is null and (expires_at is null or expires_at > now())
  );
end $$;
comment on function public.suspended() is 'The caller''s account is suspended now.';
grant execute on function public.suspended() to authenticated;

create function public.may_enter() returns boolean
language plpgsql stable security definer set search_path = ''
as $$
begin
  return not (public.suspended() or public.second_factor_owed() or public.auth_session_ended());
end $$;
comment on function public.may_enter() is 'For what doesn''t pass check_request: files and live events.';
grant execute on function public.may_enter() to authenticated;

create function public.check_request() returns void
language plpgsql stable security definer set search_path = ''
as $$
declare
  request text := coalesce(current_setting('request.method', true), '') || ' '
    || coalesce(substring(current_setting('request.path', true) from '(?:rpc/)?[^/]+$'), '');
begin
  if auth.uid() is null
    -- The screens shown instead of the app need to say why, and sign out without leaving pushes behind.
    or request in ('GET user_bans', 'HEAD user_bans', 'DELETE push_tokens') then
    return;
  end if;
  -- Where the REST layer allows it, this tries a write out, with all that is checked at its commit, and undoes it.
  if current_setting('request.headers', true) ~* '"prefer": ?"[^:]*rollback' then
    raise exception 'A request can''t be rolled back.' using errcode = 'PT400';
  end if;
  if public.suspended() then
    raise exception 'Your account is suspended.' using errcode = 'PT403';
  end if;
  if request = 'POST rpc/check_device_session' then
    return;
  end if;
  if public.second_factor_owed() then
    raise sqlstate 'PGRST' using
      message = '{"code": "MFA01", "message": "Finish signing in with your second factor."}',
      detail = '{"status": 403, "headers": {}}';
  end if;
  if public.auth_session_ended() then
    raise exception 'This device was signed out of your account.' using errcode = 'PT401';
  end if;
end $$;
comment on function public.check_request() is
  'Runs before every REST request: refuses suspended accounts, half-finished sign-ins and ended sessions.';
grant execute on function public.check_request() to anon, authenticated, service_role;

create function public.may_handle_push_token(p_token text) returns boolean
language sql stable security definer set search_path = ''
as $$
  select not (public.second_factor_owed() or public.auth_session_ended()) or exists (
    select from public.user_sessions
    where user_id = auth.uid() and auth_session_id = public.my_auth_session() and push_token = p_token
  );
$$;
comment on function public.may_handle_push_token(text) is
  'A sign-in that isn''t whole may stop the pushes to its own device, and learns nothing of the others.';
grant execute on function public.may_handle_push_token(text) to authenticated;
create policy "only its own device" on public.push_tokens as restrictive to authenticated
  using (public.may_handle_push_token(token)) with check (true);

-- The hosted service is told by a setting of its login role; the embedded one calls the function itself.
do $$
begin
  if exists (select from pg_roles where rolname = 'authenticator') then
    alter role authenticator set pgrst.db_pre_request = 'public.check_request';
    notify pgrst, 'reload config';
  end if;
end $$;

create function public.acknowledge_warnings(p_ids uuid[]) returns void
language sql security definer set search_path = ''
as $$
  update public.user_warnings set seen_at = clock_timestamp()
  where id = any (p_ids) and user_id = auth.uid() and seen_at is null;
$$;
grant execute on function public.acknowledge_warnings(uuid[]) to authenticated;

-- Triggers

create function public.refuse_too_many_a_day() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  person uuid := to_jsonb(new) ->> tg_argv[0];
  made integer;
begin
  perform pg_advisory_xact_lock(hashtext(tg_table_name), hashtext(person::text));
  execute format(
    'select count(*) from public.%I where %I = $1 and %I > now() - interval ''1 day''', tg_table_name, tg_argv[0], tg_argv[1]
  ) into made using person;
  if made > tg_argv[2]::integer then
    raise exception 'You have sent many of these today. Try again tomorrow.' using errcode = 'PT429';
  end if;
  return null;
end $$;
comment on function public.refuse_too_many_a_day() is
  'After an insert, for rows that the operator has to read: the person''s column, the time''s column, and how many.';
create trigger refuse_too_many_a_day after insert on public.reports
  for each row execute function public.refuse_too_many_a_day('reporter_id', 'created_at', 100);
create trigger refuse_too_many_a_day after insert on public.dsar_requests
  for each row execute function public.refuse_too_many_a_day('user_id', 'requested_at', 10);
