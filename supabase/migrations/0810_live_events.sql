-- What people hear live beside new and changed rows.
--
-- A deleted row can't be asked who may see it, so its key would be told to anybody who follows its table. And a row
-- with private columns is told to all its readers whichever column changed. Both go through live_events instead:
-- ordinary new rows, which pass their rule for each listener.

alter publication supabase_realtime set (publish = 'insert, update');

create table public.live_events (
  id uuid primary key default gen_random_uuid(),
  -- Who hears it: one person, or the people of a chat, a room, a board or a list.
  audience uuid not null,
  -- For a deletion the name of its table; `detail` then lists the keys that went.
  kind text not null,
  detail jsonb not null default '{}',
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.live_events is 'Something that happened a moment ago, kept just long enough to be heard.';
create index on public.live_events (created_at);

alter table public.live_events enable row level security;
grant select on public.live_events to authenticated;
create policy "its audience hears it" on public.live_events for select to authenticated
  using (case kind
    when 'whiteboard_strokes' then audience in (select whiteboard_id from public.my_whiteboards())
    when 'shopping_list_items' then exists (select from public.shopping_lists l where l.id = audience)
    when 'voice_room_participants' then
      detail @> jsonb_build_array(jsonb_build_object('user_id', (select auth.uid())))
      or audience in (select room_id from public.my_rooms() where seated)
      or exists (select from public.voice_rooms r where r.id = audience and r.conversation_id is not null)
    else audience = (select auth.uid()) or public.is_conv_member(audience)
  end);

alter publication supabase_realtime add table public.live_events;

create function public.forget_live_events() returns void
language sql security definer set search_path = ''
as $$ delete from public.live_events where created_at < now() - interval '2 minutes' $$;
insert into public.scheduled_jobs (name, every) values ('forget_live_events', 'minute');

create function public.chats_to_follow() returns uuid[]
language sql stable security definer set search_path = ''
as $$
  select array(
    select c.id from public.conv_members m join public.conversations c on c.id = m.conversation_id
    where m.user_id = auth.uid() order by coalesce(c.last_message_at, m.joined_at) desc limit 5000
  )
$$;
comment on function public.chats_to_follow() is 'The caller''s chats, as many of the liveliest as one connection can follow.';
grant execute on function public.chats_to_follow() to authenticated;

-- Deletions

create function public.tell_deletions() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- Some hundred keys an event: clearing a long chat is a few events, each of which fits into a live message.
  execute format(
    'insert into public.live_events (audience, kind, detail)
     select audience, $1, jsonb_agg(key) from (
       select %1$I as audience, jsonb_build_object(%2$s) as key, row_number() over (partition by %1$I) / 500 as part
       from gone where %1$I is not null
     ) keys group by audience, part',
    tg_argv[0], (select string_agg(format('%1$L, %1$I', name), ', ') from unnest(tg_argv[1:]) as name)
  ) using tg_table_name::text;
  return null;
end $$;
comment on function public.tell_deletions() is 'Arguments: the column that names the audience, then the columns to tell.';

create trigger tell_deletions after delete on public.messages referencing old table as gone
  for each statement execute function public.tell_deletions('conversation_id', 'id');
create trigger tell_deletions after delete on public.reactions referencing old table as gone
  for each statement execute function public.tell_deletions('conversation_id', 'message_id', 'user_id', 'emoji');
create trigger tell_deletions after delete on public.scheduled_voice_chats referencing old table as gone
  for each statement execute function public.tell_deletions('conversation_id', 'id');
create trigger tell_deletions after delete on public.voice_room_participants referencing old table as gone
  for each statement execute function public.tell_deletions('room_id', 'user_id');
create trigger tell_deletions after delete on public.whiteboard_strokes referencing old table as gone
  for each statement execute function public.tell_deletions('whiteboard_id', 'id');
create trigger tell_deletions after delete on public.shopping_list_items referencing old table as gone
  for each statement execute function public.tell_deletions('list_id', 'id');

-- Memberships

create function public.tell_membership() returns trigger
language plpgsql security definer set search_path = '' set timezone = 'UTC'
as $$
declare
  marks constant text[] := '{last_read_at,seen_at,last_mention_at}';
begin
  if tg_op = 'INSERT' then
    insert into public.live_events (audience, kind, detail)
      values (new.user_id, 'joined', jsonb_build_object('chat', new.conversation_id, 'at', new.joined_at));
  elsif tg_op = 'DELETE' or to_jsonb(new) - marks <> to_jsonb(old) - marks or new.seen_at < old.seen_at then
    insert into public.live_events (audience, kind) values (old.user_id, 'membership');
  elsif new is distinct from old then
    -- Moves with nearly every message, so it says all that a list needs and nobody has to ask.
    insert into public.live_events (audience, kind, detail) values (new.user_id, 'marks', jsonb_build_object(
      'chat', new.conversation_id, 'readAt', coalesce(new.seen_at, new.last_read_at), 'mentionAt', new.last_mention_at));
  end if;

  if tg_op = 'UPDATE' and new.last_read_at is distinct from old.last_read_at then
    insert into public.live_events (audience, kind, detail)
      select c.id, 'read', jsonb_build_object('by', new.user_id, 'at', new.last_read_at)
      from public.conversations c where c.id = new.conversation_id and c.type = 'dm';
  end if;
  return null;
end $$;
comment on function public.tell_membership() is
  'A member hears of their own row. Of another''s, only the partner in a direct chat hears, and only the receipt.';
create trigger tell_membership after insert or update or delete on public.conv_members
  for each row execute function public.tell_membership();

-- What a chat's row in a list shows

create function public.tell_chat() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.live_events (audience, kind)
    select chat::uuid, tg_argv[1] from (select coalesce(to_jsonb(new), to_jsonb(old)) ->> tg_argv[0]) as named (chat)
    where chat is not null;
  return null;
end $$;
comment on function public.tell_chat() is 'Arguments: the column that names the chat, and the kind of event.';

-- Not for a new message, which is heard by itself.
create trigger tell_summary after update on public.conversations for each row
  when (
    (new.name, new.avatar_url, new.last_message_at, new.last_message_preview)
      is distinct from (old.name, old.avatar_url, old.last_message_at, old.last_message_preview)
    and coalesce(new.last_message_at, '-infinity') <= coalesce(old.last_message_at, '-infinity')
  )
  execute function public.tell_chat('id', 'summary');
create trigger tell_live after insert or delete or update of ended_at on public.voice_rooms
  for each row execute function public.tell_chat('conversation_id', 'live');
create trigger tell_live after insert or update of status on public.live_streams
  for each row execute function public.tell_chat('conversation_id', 'live');
