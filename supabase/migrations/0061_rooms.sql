-- Rooms: voice rooms, video rooms, the live chats of groups, and what carries a live stream.
-- People read; only procedures write.

-- Tables

create table public.voice_rooms (
  id uuid primary key default gen_random_uuid(),
  host_id uuid not null references public.users on delete cascade,
  conversation_id uuid references public.conversations on delete cascade,
  kind text not null default 'voice' check (kind in ('voice', 'video', 'stream')),
  title public.short_text,
  invite_only boolean not null default false,
  invite_token uuid not null default gen_random_uuid(),
  -- Who comes listens until a host lets them speak.
  join_muted boolean not null default false,
  admins_only_speak boolean not null default false,
  -- Without a media server everybody sends to everybody, which bounds a room's size.
  on_media_server boolean not null default false,
  announced boolean not null default false,
  started_at timestamptz not null default clock_timestamp(),
  ended_at timestamptz
);
comment on table public.voice_rooms is 'A room to hear or see each other in: of one chat, or standing by itself.';
create index on public.voice_rooms (conversation_id, started_at desc);
create unique index voice_rooms_one_open on public.voice_rooms (conversation_id) where ended_at is null;
create index on public.voice_rooms (started_at desc) where ended_at is null;
create index on public.voice_rooms (host_id);

create table public.voice_room_participants (
  room_id uuid not null references public.voice_rooms on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  -- Of a person's phones, the one that has the seat.
  device uuid,
  may_speak boolean not null default false,
  -- A host's doing. Both outlast leaving and coming back.
  muted boolean not null default false,
  removed boolean not null default false,
  hand_raised_at timestamptz,
  microphone_on boolean not null default false,
  camera_on boolean not null default false,
  joined_at timestamptz not null default clock_timestamp(),
  left_at timestamptz,
  primary key (room_id, user_id)
);
comment on table public.voice_room_participants is 'Somebody is, or was, in a room.';
create index on public.voice_room_participants (user_id);

create table public.voice_room_pulses (
  room_id uuid not null,
  user_id uuid not null,
  seen_at timestamptz not null default clock_timestamp(),
  primary key (room_id, user_id),
  foreign key (room_id, user_id) references public.voice_room_participants on delete cascade
);
comment on table public.voice_room_pulses is
  'When somebody last said that they are still there. Apart from the seats, whose every change the room hears.';

create table public.scheduled_voice_chats (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations on delete cascade,
  created_by uuid default auth.uid() references public.users on delete set null,
  title public.short_text,
  starts_at public.moment not null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.scheduled_voice_chats is 'A live chat that a group has planned.';
create index on public.scheduled_voice_chats (conversation_id, starts_at);
create index on public.scheduled_voice_chats (created_by);

-- Functions: who may what

create function public.can_go_live(conversation uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select conversation is null or public.is_conv_admin(conversation)
    and exists (select from public.conversations c where c.id = conversation and c.type in ('group', 'channel'))
$$;
comment on function public.can_go_live(uuid) is 'In a group or channel an admin opens rooms.';
grant execute on function public.can_go_live(uuid) to authenticated;

create function public.my_rooms() returns table (room_id uuid, seated boolean)
language sql stable security definer set search_path = '' rows 20
as $$ select p.room_id, p.left_at is null from public.voice_room_participants p where p.user_id = auth.uid() $$;
comment on function public.my_rooms() is 'The rooms that the caller is or was in.';
grant execute on function public.my_rooms() to authenticated;

create function public.runs_room(room public.voice_rooms, person uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select case when room.conversation_id is null then room.host_id = person else exists (
    select from public.conv_members m
    where m.conversation_id = room.conversation_id and m.user_id = person and m.role = 'admin'
  ) and not public.banned_from(room.conversation_id, person) end
$$;

create function public.welcome_in_room(room public.voice_rooms, person uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select case when room.conversation_id is null then not exists (
    select from public.blocks b
    where (b.blocker_id, b.blocked_id) in ((room.host_id, person), (person, room.host_id))
  ) else exists (
    select from public.conv_members m where m.conversation_id = room.conversation_id and m.user_id = person
  ) and not public.banned_from(room.conversation_id, person) end
$$;
comment on function public.welcome_in_room(public.voice_rooms, uuid) is
  'A chat''s room is for its members; any other for all between whom and the host there is no block.';

create function public.sees_host(p_host uuid) returns boolean
language sql stable security definer set search_path = ''
as $$ select not public.are_blocked(auth.uid(), p_host) $$;
grant execute on function public.sees_host(uuid) to authenticated;

create function public.room_to_run(p_room uuid) returns public.voice_rooms
language plpgsql security definer set search_path = ''
as $$
declare
  room public.voice_rooms;
begin
  select * into room from public.voice_rooms r where id = p_room and public.runs_room(r, auth.uid()) for update;
  if not found then
    raise exception 'Only a host can do this.' using errcode = 'insufficient_privilege';
  end if;
  return room;
end $$;

-- Rules

alter table public.voice_rooms enable row level security;
alter table public.voice_room_participants enable row level security;
alter table public.voice_room_pulses enable row level security;
alter table public.scheduled_voice_chats enable row level security;

grant select (
  id, host_id, conversation_id, kind, title, invite_only, join_muted, admins_only_speak, started_at, ended_at
) on public.voice_rooms to authenticated;
create policy "of my chats, open ones, and where I was let in" on public.voice_rooms for select to authenticated
  using (case when conversation_id is not null
    then conversation_id in (select conversation_id from public.my_conversations())
    else host_id = (select auth.uid()) or id in (select room_id from public.my_rooms())
      or not invite_only and ended_at is null and public.sees_host(host_id)
  end);

grant select (room_id, user_id, may_speak, muted, hand_raised_at, microphone_on, camera_on, joined_at, left_at)
  on public.voice_room_participants to authenticated;
create policy "those inside, and the chat's members" on public.voice_room_participants for select to authenticated
  using (
    user_id = (select auth.uid()) or room_id in (select room_id from public.my_rooms() where seated)
    or exists (select from public.voice_rooms r where r.id = room_id and r.conversation_id is not null)
  );

grant select, delete, insert (id, conversation_id, title, starts_at) on public.scheduled_voice_chats to authenticated;
create policy "members read" on public.scheduled_voice_chats for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));
create policy "admins plan" on public.scheduled_voice_chats for insert to authenticated
  with check (public.can_go_live(conversation_id));
create policy "admins call it off" on public.scheduled_voice_chats for delete to authenticated
  using (conversation_id in (select conversation_id from public.my_admin_conversations()));

create function public.may_join_room_channel(topic text) returns boolean
language sql stable security definer set search_path = ''
as $$
  select not public.suspended() and exists (
    select from public.voice_room_participants me join public.voice_rooms r on r.id = me.room_id
    where me.user_id = auth.uid() and me.left_at is null and public.welcome_in_room(r, me.user_id) and (
      topic = 'chatter:' || r.id or exists (
        select from public.voice_room_participants other
        where other.room_id = r.id and other.left_at is null and topic = concat_ws(':',
          'room-link', r.id, least(me.user_id, other.user_id), greatest(me.user_id, other.user_id))
      )
    )
  )
$$;
comment on function public.may_join_room_channel(text) is
  'A room''s reactions for all inside. A broadcast names no sender that can be trusted, so each pair has its own channel.';
grant execute on function public.may_join_room_channel(text) to authenticated;

create policy "join the channels of my room" on realtime.messages for select to authenticated
  using (public.may_join_room_channel((select realtime.topic())));
create policy "send to the channels of my room" on realtime.messages for insert to authenticated
  with check (public.may_join_room_channel((select realtime.topic())));

-- Functions: a room begins and ends

create function public.close_room(p_room uuid, p_by uuid default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  room public.voice_rooms;
begin
  update public.voice_rooms set ended_at = clock_timestamp() where id = p_room and ended_at is null returning * into room;
  if found then
    update public.voice_room_participants set left_at = room.ended_at where room_id = p_room and left_at is null;
    update public.live_streams set status = 'ended', ended_at = room.ended_at where id = p_room;
    perform public.log_group_action(room.conversation_id, 'live_ended', p_actor => p_by);
  end if;
end $$;

create function public.start_room(
  p_kind text, p_title text default null, p_conversation uuid default null, p_invite_only boolean default false,
  p_plan uuid default null
) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  room public.voice_rooms;
  planned_title text;
begin
  if p_kind not in ('voice', 'video') or not public.can_go_live(p_conversation) then
    raise exception 'No live chat right now. An admin can start one.' using errcode = 'insufficient_privilege';
  end if;
  -- It is the one that is named, or was planned for about now.
  with begun as (
    delete from public.scheduled_voice_chats
    where conversation_id = p_conversation and (id = p_plan or starts_at < now() + interval '15 minutes')
    returning title, starts_at
  ) select title into planned_title from begun order by starts_at desc limit 1;
  insert into public.voice_rooms (host_id, conversation_id, kind, title, invite_only, join_muted, admins_only_speak)
  values (
    auth.uid(), p_conversation, p_kind, coalesce(planned_title, nullif(btrim(p_title), '')),
    p_invite_only and p_conversation is null, p_kind = 'voice' and p_conversation is null,
    exists (select from public.conversations c where c.id = p_conversation and c.type = 'channel')
  ) on conflict (conversation_id) where ended_at is null do nothing returning * into room;
  if not found then
    -- Another admin was quicker.
    return (select id from public.voice_rooms where conversation_id = p_conversation and ended_at is null);
  end if;
  perform public.log_group_action(p_conversation, 'live_started');
  return room.id;
end $$;
grant execute on function public.start_room(text, text, uuid, boolean, uuid) to authenticated;

create function public.end_room(p_room uuid) returns void
language sql security definer set search_path = ''
as $$ select public.close_room((public.room_to_run(p_room)).id, auth.uid()) $$;
grant execute on function public.end_room(uuid) to authenticated;

create function public.tidy_room(room public.voice_rooms) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.voice_room_participants p set left_at = clock_timestamp()
  where p.room_id = room.id and p.left_at is null and not (
    public.welcome_in_room(room, p.user_id) and exists (
      select from public.voice_room_pulses b
      where (b.room_id, b.user_id) = (p.room_id, p.user_id)
        -- A hidden page may get to speak only once a minute.
        and b.seen_at > now() - interval '90 seconds'
    )
  );
  -- A new room's host may still be on the way in.
  if (
    room.started_at < now() - interval '1 minute'
    or exists (select from public.voice_room_participants p where p.room_id = room.id and p.user_id = room.host_id)
  ) and not exists (
    select from public.voice_room_participants p
    where p.room_id = room.id and p.left_at is null and (room.kind <> 'stream' or p.user_id = room.host_id)
  ) then
    perform public.close_room(room.id);
  end if;
end $$;
comment on function public.tidy_room(public.voice_rooms) is
  'Frees the seats of those who vanished or no longer belong. An empty room ends, and a stream without its host.';

create function public.end_deserted_rooms() returns void
language sql security definer set search_path = ''
as $$
  select public.tidy_room(r) from public.voice_rooms r where r.ended_at is null;
  delete from public.scheduled_voice_chats where starts_at < now() - interval '1 hour';
  -- Who was where is nobody's business for long.
  delete from public.voice_rooms where ended_at < now() - interval '7 days';
$$;
insert into public.scheduled_jobs (name, every) values ('end_deserted_rooms', 'minute');

create function public.announce_room(p_room uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  room public.voice_rooms;
  host public.users;
begin
  update public.voice_rooms set announced = true
    where id = p_room and host_id = auth.uid() and ended_at is null and not announced and not invite_only
    returning * into room;
  if not found then
    return;
  end if;
  select * into host from public.users where id = room.host_id;
  perform public.queue_push(null, told.id, jsonb_build_object(
    'title', case
      when room.kind = 'stream' then '🔴 ' || known.name || ' is live'
      when room.conversation_id is null then '🎙️ ' || known.name || ' started a room'
      else '🎙️ Voice chat in '
        || coalesce((select c.name from public.conversations c where c.id = room.conversation_id), 'your group') end,
    'body', coalesce(room.title, case room.kind when 'stream' then 'Tap to watch now' else 'Tap to join' end),
    'tag', 'room:' || room.id, 'ttl', 3600,
    'data', jsonb_build_object('kind', case room.kind when 'stream' then 'live' else 'voice_room' end, 'id', room.id)))
  from (
    select f.follower_id as id from public.user_follows f
    where room.conversation_id is null and f.followee_id = host.id
      and coalesce((select n.live from public.notif_prefs n where n.user_id = f.follower_id), true)
    union
    select m.user_id from public.conv_members m
    where m.conversation_id = room.conversation_id and not coalesce(m.muted_until > now(), false)
  ) told
  cross join lateral (select coalesce(public.name_for(told.id, host), 'Someone')) as known (name)
  where told.id <> host.id and not public.are_blocked(host.id, told.id);
end $$;
comment on function public.announce_room(uuid) is 'Tells the chat''s members, or else the host''s followers, once.';
grant execute on function public.announce_room(uuid) to authenticated;

-- Functions: a seat

create function public.join_room(p_room uuid, p_device uuid, p_invite text default null) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  me uuid := auth.uid();
  room public.voice_rooms;
  seat public.voice_room_participants;
  runs boolean;
begin
  select * into room from public.voice_rooms where id = p_room for update;
  select * into seat from public.voice_room_participants where room_id = p_room and user_id = me;
  runs := public.runs_room(room, me);
  -- One answer for all of these: that there is such a room is not for everybody to know.
  if room.id is null or room.ended_at is not null or not public.welcome_in_room(room, me)
    or room.invite_only and not runs and seat.user_id is null and p_invite is distinct from room.invite_token::text
  then
    return 'over';
  elsif seat.removed and not runs then
    return 'removed';
  elsif room.kind = 'stream' and not public.may_watch(p_room) then
    return 'locked';
  elsif not room.on_media_server and me <> room.host_id and (
    -- The host's own seat is always kept.
    select count(*) from public.voice_room_participants p
    where p.room_id = p_room and p.left_at is null and p.user_id not in (me, room.host_id)
  ) >= (case room.kind when 'stream' then 8 else 7 end) then
    return 'full';
  end if;

  insert into public.voice_room_participants as p (room_id, user_id, device, may_speak)
  values (p_room, me, p_device, runs or not (room.join_muted or room.admins_only_speak))
  on conflict (room_id, user_id) do update set
    device = p_device, may_speak = runs or p.may_speak, muted = p.muted and not runs, removed = false,
    hand_raised_at = null, microphone_on = false, camera_on = false, joined_at = clock_timestamp(), left_at = null;
  insert into public.voice_room_pulses (room_id, user_id) values (p_room, me)
    on conflict (room_id, user_id) do update set seen_at = clock_timestamp();
  return 'joined';
end $$;
comment on function public.join_room(uuid, uuid, text) is '"joined", or why not: "over", "removed", "locked", "full".';
grant execute on function public.join_room(uuid, uuid, text) to authenticated;

create function public.leave_room(p_room uuid, p_device uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  room public.voice_rooms;
begin
  select * into room from public.voice_rooms where id = p_room for update;
  update public.voice_room_participants set left_at = clock_timestamp()
    where room_id = p_room and user_id = auth.uid() and device = p_device and left_at is null;
  if found then
    perform public.tidy_room(room);
  end if;
end $$;
grant execute on function public.leave_room(uuid, uuid) to authenticated;

create function public.stay_in_room(p_room uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.voice_room_pulses set seen_at = clock_timestamp() where room_id = p_room and user_id = auth.uid();
  -- Among peers a seat that stands is a connection that stands. A large room waits for the job.
  if found then
    perform public.tidy_room(r) from public.voice_rooms r
      where r.id = p_room and r.ended_at is null and not r.on_media_server;
  end if;
end $$;
comment on function public.stay_in_room(uuid) is 'A phone says that it is still there.';
grant execute on function public.stay_in_room(uuid) to authenticated;

create function public.set_my_seat(
  p_room uuid, p_microphone boolean default null, p_camera boolean default null, p_hand boolean default null
) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  room public.voice_rooms;
begin
  select * into room from public.voice_rooms where id = p_room for update;
  update public.voice_room_participants set
    microphone_on = coalesce(p_microphone, microphone_on),
    camera_on = coalesce(p_camera, camera_on),
    hand_raised_at = case when p_hand is null then hand_raised_at
      when p_hand and not may_speak then coalesce(hand_raised_at, clock_timestamp()) end
  where room_id = p_room and user_id = auth.uid() and left_at is null
    and (may_speak or p_microphone is not true and p_camera is not true)
    and (room.kind <> 'voice' or p_camera is not true);
  if not found then
    raise exception 'You can''t do this in this room right now.' using errcode = 'insufficient_privilege';
  end if;
  if p_camera and not room.on_media_server and (
    select count(*) from public.voice_room_participants where room_id = p_room and left_at is null and camera_on
  ) > 4 then
    raise exception 'Four cameras are on already.' using errcode = 'check_violation';
  end if;
end $$;
comment on function public.set_my_seat(uuid, boolean, boolean, boolean) is 'What is null stays as it is.';
grant execute on function public.set_my_seat(uuid, boolean, boolean, boolean) to authenticated;

create function public.room_state(p_room uuid, p_device uuid default null) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  me uuid := auth.uid();
  room public.voice_rooms;
  seat public.voice_room_participants;
begin
  select * into room from public.voice_rooms where id = p_room;
  select * into seat from public.voice_room_participants where room_id = p_room and user_id = me;
  if seat.user_id is null or room.ended_at is not null then
    return '{"out": "over"}';
  elsif seat.removed or not public.welcome_in_room(room, me) then
    return '{"out": "removed"}';
  elsif seat.device <> p_device then
    return '{"out": "elsewhere"}';
  elsif seat.left_at is not null then
    return '{"out": "lost"}';
  end if;
  return jsonb_build_object(
    'id', room.id, 'kind', room.kind, 'title', room.title, 'hostId', room.host_id,
    'conversationId', room.conversation_id, 'joinMuted', room.join_muted, 'adminsOnlySpeak', room.admins_only_speak,
    'invite', case when room.invite_only and room.host_id = me then room.invite_token end,
    'inviteOnly', room.invite_only,
    'count', (select count(*) from public.voice_room_participants where room_id = p_room and left_at is null),
    'people', (
      select jsonb_agg(jsonb_build_object(
        'id', u.id, 'name', coalesce(public.name_for(me, u), 'Someone'),
        'avatarUrl', case when public.name_for(me, u) is not null then u.avatar_url end,
        'isHost', public.runs_room(room, u.id), 'maySpeak', p.may_speak, 'muted', p.muted,
        'handRaised', p.hand_raised_at is not null, 'microphoneOn', p.microphone_on, 'cameraOn', p.camera_on
      ) order by p.hand_raised_at, p.joined_at)
      from (
        -- Of a crowd: the caller, the stage, the hands, and who came first.
        select * from public.voice_room_participants where room_id = p_room and left_at is null
        order by user_id <> me, not microphone_on, not may_speak, hand_raised_at, joined_at limit 200
      ) p join public.users u on u.id = p.user_id
    )
  );
end $$;
comment on function public.room_state(uuid, uuid) is 'The room as somebody inside sees it, or why they are out.';
grant execute on function public.room_state(uuid, uuid) to authenticated;

create function public.list_rooms(p_kind text)
returns table (id uuid, title text, invite_only boolean, host_name text, host_avatar text, people bigint)
language sql stable security definer set search_path = ''
as $$
  select r.id, r.title, r.invite_only, coalesce(public.name_for(auth.uid(), u), 'Someone'),
    case when public.name_for(auth.uid(), u) is not null then u.avatar_url end,
    (select count(*) from public.voice_room_participants p where p.room_id = r.id and p.left_at is null)
  from public.voice_rooms r join public.users u on u.id = r.host_id
  where r.kind = p_kind and r.ended_at is null and r.conversation_id is null and public.welcome_in_room(r, auth.uid())
    and (not r.invite_only or r.host_id = auth.uid() or r.id in (select room_id from public.my_rooms()))
  order by r.started_at desc limit 100
$$;
grant execute on function public.list_rooms(text) to authenticated;

-- Functions: running a room

create function public.moderate_room(p_room uuid, p_action text, p_user uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  room public.voice_rooms := public.room_to_run(p_room);
begin
  if public.runs_room(room, p_user) or p_action not in ('allow', 'mute', 'unmute', 'remove')
    or room.kind = 'stream' and p_action <> 'remove'
  then
    raise exception 'You can''t do this to this person.' using errcode = 'insufficient_privilege';
  end if;
  update public.voice_room_participants set
    may_speak = p_action in ('allow', 'unmute'), muted = p_action = 'mute', removed = p_action = 'remove',
    -- Nobody but its owner switches a microphone on.
    microphone_on = false, camera_on = false, hand_raised_at = null,
    left_at = case when p_action = 'remove' then coalesce(left_at, clock_timestamp()) end
  -- Stepping out for a moment saves nobody from being removed.
  where room_id = p_room and user_id = p_user and (left_at is null or p_action = 'remove');
  if not found then
    raise exception 'They have left the room.' using errcode = 'check_violation';
  end if;
  perform public.log_group_action(room.conversation_id, 'live_' || rtrim(p_action, 'e') || 'ed', p_user);
end $$;
grant execute on function public.moderate_room(uuid, text, uuid) to authenticated;

create function public.set_room_rules(p_room uuid, p_join_muted boolean, p_admins_only_speak boolean) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  room public.voice_rooms := public.room_to_run(p_room);
begin
  if room.kind = 'stream' then
    raise exception 'In a stream only its host speaks.' using errcode = 'check_violation';
  end if;
  update public.voice_rooms set join_muted = p_join_muted, admins_only_speak = p_admins_only_speak where id = p_room;
  if p_admins_only_speak <> room.admins_only_speak then
    update public.voice_room_participants p set
      may_speak = not (p_admins_only_speak or p_join_muted or p.muted),
      microphone_on = false, camera_on = false, hand_raised_at = null
    where p.room_id = p_room and not public.runs_room(room, p.user_id) and p.may_speak = p_admins_only_speak;
  end if;
  perform public.log_group_action(room.conversation_id, 'live_settings', null,
    jsonb_build_object('join_muted', p_join_muted, 'admins_only_speak', p_admins_only_speak));
end $$;
grant execute on function public.set_room_rules(uuid, boolean, boolean) to authenticated;

-- Triggers

create function public.pace_rooms() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform pg_advisory_xact_lock(hashtext(tg_table_name), hashtext(new.host_id::text));
  if (
    select count(*) from public.voice_rooms where host_id = new.host_id and started_at > now() - interval '10 minutes'
  ) >= 10 then
    raise exception 'You have gone live too often. Try again in a few minutes.' using errcode = 'PT429';
  end if;
  return new;
end $$;
comment on function public.pace_rooms() is 'Each room takes a place in everybody''s list, and may ring many phones.';
create trigger pace_rooms before insert on public.voice_rooms
  for each row execute function public.pace_rooms();

create trigger refuse_too_many after insert on public.scheduled_voice_chats for each row
  execute function public.refuse_too_many('conversation_id', 50, 'A chat can have up to 50 planned live chats.');

create function public.forget_voice_chat_reminders() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.user_reminders where target_kind = 'voice_chat' and target_id = old.id and notified_at is null;
  return null;
end $$;
create trigger forget_voice_chat_reminders after delete on public.scheduled_voice_chats
  for each row execute function public.forget_voice_chat_reminders();

alter publication supabase_realtime
  add table public.voice_rooms, public.voice_room_participants, public.scheduled_voice_chats;
