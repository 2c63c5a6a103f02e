-- Calls, and who may join which live channel.

-- Tables

create table public.calls (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations on delete cascade,
  caller_id uuid not null default auth.uid() references public.users on delete cascade,
  callee_id uuid not null references public.users on delete cascade,
  type text not null check (type in ('voice', 'video')),
  status text not null default 'ringing' check (status in ('ringing', 'active', 'ended', 'missed', 'declined')),
  started_at timestamptz not null default clock_timestamp(),
  answered_at timestamptz,
  ended_at timestamptz,
  -- Declined by the phone, because its owner was on another call.
  busy boolean not null default false,
  -- Of the callee's phones, the one that answered.
  answered_on uuid,
  announced boolean not null default false,
  -- When either of the two last said that they are still there.
  seen_at timestamptz not null default clock_timestamp()
);
comment on table public.calls is 'A call between two people.';
create index on public.calls (callee_id, started_at desc);
create index on public.calls (caller_id, started_at desc);
create index on public.calls (conversation_id);
create index on public.calls (seen_at) where ended_at is null;

-- Functions: who may call

create function public.call_refusal(conversation uuid, callee uuid) returns text
language sql stable security definer set search_path = ''
as $$
  select case
    when (
      select count(*) from public.conv_members m join public.conversations c on c.id = m.conversation_id
      where c.id = conversation and c.type = 'dm' and m.user_id in (auth.uid(), callee)
    ) <> 2 then 'You can only call people in your direct chats.'
    when public.are_blocked(auth.uid(), callee) or not public.may_reach(u.who_can_call_me, callee, auth.uid())
      then coalesce(public.name_for(auth.uid(), u), 'This person') || ' isn''t accepting calls.'
  end
  from public.users u where u.id = callee
$$;
comment on function public.call_refusal(uuid, uuid) is 'Why the caller can''t ring a person. Null when they can.';

create function public.can_call(conversation uuid, callee uuid) returns boolean
language sql stable security definer set search_path = ''
as $$ select conversation is not null and callee is not null and public.call_refusal(conversation, callee) is null $$;
comment on function public.can_call(uuid, uuid) is 'Whether the caller may ring that person.';
grant execute on function public.can_call(uuid, uuid) to authenticated;

-- Rules

alter table public.calls enable row level security;

grant select, insert (id, conversation_id, caller_id, callee_id, type, status) on public.calls to authenticated;
create policy "both read" on public.calls for select to authenticated
  using ((select auth.uid()) in (caller_id, callee_id));
-- Whom one may ring is decided by admit_call, which can say why not.
create policy "ring" on public.calls for insert to authenticated
  with check (caller_id = (select auth.uid()) and status = 'ringing');

-- Triggers

create function public.rings_too_often(p_caller uuid, p_callee uuid) returns boolean
language sql set search_path = ''
as $$
  select count(*) >= 30 or count(*) filter (where c.callee_id = p_callee and c.started_at > all (
    select heard.started_at from public.calls heard
    where heard.conversation_id = c.conversation_id and heard.started_at > now() - interval '10 minutes'
      and (heard.caller_id = p_callee or heard.answered_at is not null)
  )) >= 5
  from public.calls c
  where c.caller_id = p_caller and c.answered_at is null and c.started_at > now() - interval '10 minutes'
$$;
comment on function public.rings_too_often(uuid, uuid) is
  'Unanswered calls within ten minutes: thirty in all, or five to one person since they last answered or called.';

create function public.admit_call() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  refusal text := public.call_refusal(new.conversation_id, new.callee_id);
begin
  -- The table's rule comes after this trigger, whose answers would tell whom somebody else is calling.
  if new.caller_id is distinct from auth.uid() then
    refusal := 'You can only call as yourself.';
  end if;
  if refusal is not null then
    raise exception '%', refusal using errcode = 'insufficient_privilege';
  end if;
  -- Of two who call each other at once, the later one is asked to answer.
  perform from public.conversations where id = new.conversation_id for no key update;
  if exists (
    select from public.calls c
    where c.caller_id = new.callee_id and c.callee_id = new.caller_id and public.still_rings(c)
  ) then
    raise exception 'They are calling you.' using errcode = 'PT409';
  end if;
  if public.rings_too_often(new.caller_id, new.callee_id) then
    raise exception 'Too many calls without an answer. Try again in a few minutes.' using errcode = 'PT429';
  end if;
  -- Whoever calls again has lost the call before.
  perform public.finish_call(c.id, 'missed') from public.calls c
    where c.conversation_id = new.conversation_id and c.ended_at is null;
  return new;
end $$;
create trigger admit_call before insert on public.calls
  for each row execute function public.admit_call();

create function public.guard_call_log() returns trigger
language plpgsql set search_path = ''
as $$
begin
  if current_setting('app.logs_call', true) is distinct from new.id::text then
    raise exception 'Only a call leaves this kind of message.' using errcode = 'insufficient_privilege';
  end if;
  return new;
end $$;
create trigger guard_call_log before insert on public.messages
  for each row when (new.media_type = 'call') execute function public.guard_call_log();
create trigger guard_call_log_edit before update of content, media_type, media_url on public.messages
  for each row when ('call' in (old.media_type, new.media_type)) execute function public.guard_call_log();

-- A call's states: ringing, then active and ended, or missed, or declined. There is no way back.

create function public.still_rings(call public.calls) returns boolean
language sql stable set search_path = ''
as $$ select call.status = 'ringing' and call.started_at > now() - interval '1 minute' $$;

create function public.finish_call(p_call uuid, p_unanswered text, p_at timestamptz default clock_timestamp())
returns void
language plpgsql security definer set search_path = ''
as $$
declare
  over public.calls;
  seconds integer;
begin
  update public.calls set
    status = case when status = 'active' then 'ended' else p_unanswered end, ended_at = greatest(p_at, answered_at)
  where id = p_call and ended_at is null returning * into over;
  if not found then
    return;
  end if;
  seconds := floor(extract(epoch from over.ended_at - over.answered_at));
  perform set_config('app.logs_call', over.id::text, true);
  begin
    insert into public.messages (id, conversation_id, sender_id, media_type, subtype, content)
    values (over.id, over.conversation_id, over.caller_id, 'call', over.status, case over.status
      when 'ended' then initcap(over.type) || ' call · ' || case
        when seconds >= 3600 then seconds / 3600 || ':' || to_char(seconds / 60 % 60, 'FM00')
        else (seconds / 60)::text end || ':' || to_char(seconds % 60, 'FM00')
      else initcap(over.status) || ' ' || over.type || ' call'
    end);
  exception when insufficient_privilege or unique_violation then
    -- One has blocked the other meanwhile, say: the call ends all the same.
  end;
  perform set_config('app.logs_call', '', true);
end $$;
comment on function public.finish_call(uuid, text, timestamptz) is 'Ends a call once, and leaves its line in the chat.';

create function public.answer_call(p_call uuid, p_device uuid) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  mine public.calls;
begin
  select * into mine from public.calls where id = p_call and callee_id = auth.uid() for update;
  if mine.status = 'active' then
    return case when mine.answered_on = p_device then 'answered' else 'elsewhere' end;
  end if;
  if not found or not public.still_rings(mine) or public.are_blocked(mine.caller_id, mine.callee_id) then
    return 'over';
  end if;
  update public.calls
    set status = 'active', answered_at = clock_timestamp(), seen_at = clock_timestamp(), answered_on = p_device
    where id = p_call;
  return 'answered';
end $$;
comment on function public.answer_call(uuid, uuid) is '"answered", "elsewhere" (another phone was quicker) or "over".';
grant execute on function public.answer_call(uuid, uuid) to authenticated;

create function public.decline_call(p_call uuid, p_busy boolean default false) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  -- A phone that is late must not end what another one has answered.
  update public.calls set busy = coalesce(p_busy, false)
    where id = p_call and callee_id = auth.uid() and status = 'ringing';
  if found then
    perform public.finish_call(p_call, 'declined');
  end if;
end $$;
grant execute on function public.decline_call(uuid, boolean) to authenticated;

create function public.end_call(p_call uuid) returns void
language sql security definer set search_path = ''
as $$
  select public.finish_call(id, case when caller_id = auth.uid() then 'missed' else 'declined' end)
  from public.calls where id = p_call and auth.uid() in (caller_id, callee_id)
$$;
grant execute on function public.end_call(uuid) to authenticated;

create function public.keep_call(p_call uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  mine public.calls;
begin
  update public.calls set seen_at = clock_timestamp()
    where id = p_call and auth.uid() in (caller_id, callee_id) and status = 'active' returning * into mine;
  if found and public.are_blocked(mine.caller_id, mine.callee_id) then
    perform public.finish_call(p_call, 'missed');
  end if;
end $$;
comment on function public.keep_call(uuid) is 'A phone says that its call goes on.';
grant execute on function public.keep_call(uuid) to authenticated;

create function public.announce_call(p_call uuid) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  mine public.calls;
  name text;
begin
  update public.calls c set announced = true
    where id = p_call and caller_id = auth.uid() and public.still_rings(c) and not announced returning * into mine;
  if not found then
    return null;
  end if;
  select coalesce(public.name_for(mine.callee_id, u), 'Someone') into name from public.users u where id = mine.caller_id;
  perform public.queue_push(null, mine.callee_id, jsonb_build_object(
    'title', name, 'body', 'Incoming ' || mine.type || ' call', 'channel', 'incoming_call', 'ttl', 45, 'asked', true,
    -- The tag of the line that it leaves: "Missed call" takes its place.
    'tag', 'msg:' || mine.id,
    'data', jsonb_build_object('kind', 'call', 'callId', mine.id, 'type', mine.type, 'callerId', mine.caller_id,
      'callerName', name, 'conversationId', mine.conversation_id)));
  return mine.callee_id;
end $$;
comment on function public.announce_call(uuid) is 'Rings the callee''s closed apps, once. Gives the callee.';
grant execute on function public.announce_call(uuid) to authenticated;

create function public.end_deserted_calls() returns void
language sql security definer set search_path = ''
as $$
  select public.finish_call(c.id, 'missed', c.seen_at) from public.calls c
  where c.ended_at is null
    and case c.status when 'active' then c.seen_at < now() - interval '2 minutes' else not public.still_rings(c) end
$$;
insert into public.scheduled_jobs (name, every) values ('end_deserted_calls', 'minute');

-- Private live channels. Their names say who belongs in them.

create function public.may_join_channel(topic text) returns boolean
language plpgsql stable security definer set search_path = ''
as $$
declare
  me uuid := auth.uid();
  place text := substring(topic from '([^:]*)$');
begin
  if me is null or public.suspended() then
    return false;
  end if;
  if place !~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then
    return false;
  end if;
  return case topic
    when 'tolvek:presence:' || place then public.takes_part(place::uuid)
    when 'calls:user:' || place then place::uuid = me
    when 'call:' || place then exists (
      select from public.calls c where c.id = place::uuid and me in (c.caller_id, c.callee_id)
    )
    else false
  end;
end $$;
comment on function public.may_join_channel(text) is
  'Presence in a chat for its members; a person''s own calls; a call for the two in it.';
grant execute on function public.may_join_channel(text) to authenticated;

create function public.may_send_to_channel(topic text) returns boolean
language sql stable security definer set search_path = ''
as $$
  select public.may_join_channel(topic) or exists (
    select from public.calls c
    where topic = 'calls:user:' || c.callee_id and c.caller_id = auth.uid() and public.still_rings(c)
      and not public.are_blocked(c.caller_id, c.callee_id)
  )
$$;
comment on function public.may_send_to_channel(text) is 'Also to somebody whom the caller is ringing.';
grant execute on function public.may_send_to_channel(text) to authenticated;

create policy "join own channels" on realtime.messages for select to authenticated
  using (public.may_join_channel((select realtime.topic())));
create policy "send to own channels" on realtime.messages for insert to authenticated
  with check (public.may_send_to_channel((select realtime.topic())));

alter publication supabase_realtime add table public.calls;
