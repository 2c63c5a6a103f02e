-- Calls, voice rooms, live streams, and who may join which live channel.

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
  ended_at timestamptz
);
comment on table public.calls is 'A call between two people.';
create index on public.calls (callee_id, started_at desc);
create index on public.calls (caller_id, started_at desc);
create index on public.calls (conversation_id);

create table public.voice_rooms (
  id uuid primary key default gen_random_uuid(),
  host_id uuid not null default auth.uid() references public.users on delete cascade,
  conversation_id uuid references public.conversations on delete cascade,
  title text check (char_length(title) <= 200),
  started_at timestamptz not null default clock_timestamp(),
  ended_at timestamptz
);
comment on table public.voice_rooms is 'A room to talk in: of one chat, or open to everybody.';
create index on public.voice_rooms (conversation_id, started_at desc);
create unique index voice_rooms_one_open on public.voice_rooms (conversation_id) where ended_at is null;
create index on public.voice_rooms (started_at desc) where ended_at is null;
create index on public.voice_rooms (host_id);

create table public.voice_room_participants (
  room_id uuid not null references public.voice_rooms on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  joined_at timestamptz not null default clock_timestamp(),
  left_at timestamptz,
  primary key (room_id, user_id)
);
comment on table public.voice_room_participants is 'Somebody is, or was, in a voice room.';
create index on public.voice_room_participants (user_id);

create table public.live_streams (
  id uuid primary key default gen_random_uuid(),
  host_id uuid not null default auth.uid() references public.users on delete cascade,
  conversation_id uuid references public.conversations on delete cascade,
  title text check (char_length(title) <= 200),
  status text not null default 'live' check (status in ('live', 'ended')),
  started_at timestamptz not null default clock_timestamp(),
  ended_at timestamptz
);
comment on table public.live_streams is 'Somebody shows something live: to one chat, or to everybody.';
create index on public.live_streams (conversation_id);
create index on public.live_streams (started_at desc) where status = 'live';
create index on public.live_streams (host_id);

-- Functions: who may call, and who may go live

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

create function public.can_go_live(conversation uuid) returns boolean
language sql stable security definer set search_path = ''
as $$ select conversation is null or public.is_conv_admin(conversation) $$;
comment on function public.can_go_live(uuid) is 'In a group or channel an admin opens rooms and streams.';
grant execute on function public.can_go_live(uuid) to authenticated;

-- Rules

alter table public.calls enable row level security;
alter table public.voice_rooms enable row level security;
alter table public.voice_room_participants enable row level security;
alter table public.live_streams enable row level security;

grant select, insert (id, conversation_id, caller_id, callee_id, type, status),
  update (status, answered_at, ended_at) on public.calls to authenticated;
create policy "both read" on public.calls for select to authenticated
  using ((select auth.uid()) in (caller_id, callee_id));
-- Whom one may ring is decided by admit_call, which can say why not.
create policy "ring" on public.calls for insert to authenticated
  with check (caller_id = (select auth.uid()) and status = 'ringing');
create policy "both answer and end" on public.calls for update to authenticated
  using ((select auth.uid()) in (caller_id, callee_id));

grant select, insert (id, host_id, conversation_id, title), update (title, ended_at)
  on public.voice_rooms to authenticated;
create policy "open ones, and those of my chats" on public.voice_rooms for select to authenticated
  using (conversation_id is null or conversation_id in (select conversation_id from public.my_conversations()));
create policy "open a room" on public.voice_rooms for insert to authenticated
  with check (host_id = (select auth.uid()) and public.can_go_live(conversation_id));
create policy "host and admins run it" on public.voice_rooms for update to authenticated
  using (
    host_id = (select auth.uid()) or conversation_id in (select conversation_id from public.my_admin_conversations())
  )
  with check (
    ended_at is not null or conversation_id is null
    or conversation_id in (select conversation_id from public.my_conversations())
  );

grant select, delete, insert (room_id, user_id, joined_at, left_at), update (room_id, user_id, joined_at, left_at)
  on public.voice_room_participants to authenticated;
create policy "with the room" on public.voice_room_participants for select to authenticated
  using (exists (select from public.voice_rooms r where r.id = room_id));
create policy "go in" on public.voice_room_participants for insert to authenticated
  with check (
    user_id = (select auth.uid())
    and exists (select from public.voice_rooms r where r.id = room_id and r.ended_at is null)
  );
create policy "go out and in again" on public.voice_room_participants for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from public.voice_rooms r where r.id = room_id));
create policy "be forgotten" on public.voice_room_participants for delete to authenticated
  using (user_id = (select auth.uid()));

grant select, insert (id, host_id, conversation_id, title, status), update (title, status, ended_at)
  on public.live_streams to authenticated;
create policy "open ones, and those of my chats" on public.live_streams for select to authenticated
  using (conversation_id is null or conversation_id in (select conversation_id from public.my_conversations()));
create policy "go live" on public.live_streams for insert to authenticated
  with check (host_id = (select auth.uid()) and public.can_go_live(conversation_id));
create policy "host ends it" on public.live_streams for update to authenticated
  using (host_id = (select auth.uid()))
  with check (
    host_id = (select auth.uid()) and (
      status = 'ended' or conversation_id is null
      or conversation_id in (select conversation_id from public.my_conversations())
    )
  );

-- Triggers

create function public.admit_call() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  refusal text := public.call_refusal(new.conversation_id, new.callee_id);
begin
  if refusal is not null then
    raise exception '%', refusal using errcode = 'insufficient_privilege';
  end if;
  return new;
end $$;
create trigger admit_call before insert on public.calls
  for each row execute function public.admit_call();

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
    where topic = 'calls:user:' || c.callee_id and c.caller_id = auth.uid() and c.started_at > now() - interval '1 day'
      and not public.are_blocked(c.caller_id, c.callee_id)
  )
$$;
comment on function public.may_send_to_channel(text) is 'Also to somebody whom the caller is ringing.';
grant execute on function public.may_send_to_channel(text) to authenticated;

create policy "join own channels" on realtime.messages for select to authenticated
  using (public.may_join_channel((select realtime.topic())));
create policy "send to own channels" on realtime.messages for insert to authenticated
  with check (public.may_send_to_channel((select realtime.topic())));

alter publication supabase_realtime
  add table public.calls, public.voice_rooms, public.voice_room_participants, public.live_streams;
