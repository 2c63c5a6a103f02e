-- Live streams. Sound, picture and audience of each are those of the room with the same id.

-- Tables

create table public.live_streams (
  id uuid primary key references public.voice_rooms on delete cascade,
  host_id uuid not null references public.users on delete cascade,
  conversation_id uuid references public.conversations on delete cascade,
  title public.short_text,
  status text not null default 'live' check (status in ('live', 'ended')),
  access text not null default 'everyone' check (access in ('everyone', 'subscribers', 'paid')),
  price_coins integer check (price_coins between 1 and 100000),
  started_at timestamptz not null default clock_timestamp(),
  ended_at timestamptz,
  check ((access = 'paid') = (price_coins is not null))
);
comment on table public.live_streams is 'Somebody shows something live: to everybody, to subscribers, or for coins.';
create index on public.live_streams (conversation_id);
create index on public.live_streams (started_at desc) where status = 'live';
create index on public.live_streams (host_id);

create table public.stream_unlocks (
  stream_id uuid not null references public.live_streams on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  primary key (stream_id, user_id)
);
comment on table public.stream_unlocks is 'Somebody has paid for a stream.';
create index on public.stream_unlocks (user_id);

create table public.stream_messages (
  id uuid primary key default gen_random_uuid(),
  stream_id uuid not null references public.live_streams on delete cascade,
  sender_id uuid not null default auth.uid() references public.users on delete cascade,
  -- Only coins that have moved write the other two.
  kind text not null default 'text' check (kind in ('text', 'tip', 'gift')),
  content text not null check (char_length(btrim(content)) > 0 and char_length(content) <= 300),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.stream_messages is 'A line in the chat beside a stream.';
create index on public.stream_messages (stream_id, created_at desc);
create index on public.stream_messages (sender_id, created_at desc);

-- Rules

alter table public.live_streams enable row level security;
alter table public.stream_unlocks enable row level security;
alter table public.stream_messages enable row level security;

grant select on public.live_streams to authenticated;
create policy "open ones, and those of my chats" on public.live_streams for select to authenticated
  using (
    conversation_id is null and public.sees_host(host_id)
    or conversation_id in (select conversation_id from public.my_conversations())
  );

grant select, insert (id, stream_id, content) on public.stream_messages to authenticated;
create policy "the audience reads" on public.stream_messages for select to authenticated
  using (stream_id in (select room_id from public.my_rooms() where seated) and public.sees_host(sender_id));
create policy "the audience writes" on public.stream_messages for insert to authenticated
  with check (stream_id in (select room_id from public.my_rooms() where seated));

-- Functions

create function public.may_watch(p_stream uuid) returns boolean
language plpgsql stable security definer set search_path = ''
as $$
declare
  stream public.live_streams;
begin
  select * into stream from public.live_streams where id = p_stream;
  if stream.host_id = auth.uid() or stream.access = 'everyone' then
    return true;
  elsif stream.access = 'paid' then
    return exists (select from public.stream_unlocks where stream_id = p_stream and user_id = auth.uid());
  end if;
  return exists (
    select from public.tier_subscriptions s
    where s.creator_id = stream.host_id and s.subscriber_id = auth.uid() and s.expires_at > now()
  );
end $$;

create function public.go_live(p_title text, p_access text, p_price integer default null) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  room public.voice_rooms;
begin
  perform public.close_room(id) from public.live_streams where host_id = auth.uid() and status = 'live';
  insert into public.voice_rooms (host_id, kind, title, admins_only_speak)
    values (auth.uid(), 'stream', nullif(btrim(p_title), ''), true) returning * into room;
  insert into public.live_streams (id, host_id, title, access, price_coins)
    values (room.id, room.host_id, room.title, p_access, case when p_access = 'paid' then p_price end);
  return room.id;
end $$;
grant execute on function public.go_live(text, text, integer) to authenticated;

create function public.unlock_stream(p_stream uuid, p_device uuid) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  stream public.live_streams;
  answer text := public.join_room(p_stream, p_device);
begin
  select * into stream from public.live_streams where id = p_stream and access = 'paid';
  if answer <> 'locked' or not found then
    return answer;
  end if;
  insert into public.stream_unlocks (stream_id, user_id) values (p_stream, auth.uid());
  answer := public.join_room(p_stream, p_device);
  if answer <> 'joined' then
    delete from public.stream_unlocks where stream_id = p_stream and user_id = auth.uid();
    return answer;
  end if;
  perform public.lock_wallets(auth.uid(), stream.host_id);
  perform public.move_coins(auth.uid(), 'unlock', -stream.price_coins, coalesce(stream.title, 'Live stream'));
  perform public.move_coins(stream.host_id, 'unlock', stream.price_coins, coalesce(stream.title, 'Live stream'));
  return answer;
end $$;
comment on function public.unlock_stream(uuid, uuid) is
  'Pays and takes a seat in one step, so that nobody pays twice, or for a stream that is full or over. Answers as join_room.';
grant execute on function public.unlock_stream(uuid, uuid) to authenticated;

-- Triggers

create function public.admit_stream_message() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- One line: a column of empty ones would push everybody else's out of sight.
  new.content := btrim(regexp_replace(new.content, '[\s\u0085\u2028\u2029]+', ' ', 'g'));
  perform pg_advisory_xact_lock(hashtext(tg_table_name), hashtext(new.sender_id::text));
  if new.kind = 'text' and (
    select count(*) from public.stream_messages
    where sender_id = new.sender_id and kind = 'text' and created_at > now() - interval '10 seconds'
  ) >= 5 then
    raise exception 'You are writing too fast. Wait a few seconds.' using errcode = 'PT429';
  end if;
  return new;
end $$;
create trigger admit_stream_message before insert on public.stream_messages
  for each row execute function public.admit_stream_message();

alter publication supabase_realtime add table public.live_streams, public.stream_messages;
