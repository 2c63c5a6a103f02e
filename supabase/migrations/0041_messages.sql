-- Messages, what people do with them, and the lists of chats that are made from them.

create extension if not exists pg_trgm with schema extensions;

-- Tables

create table public.messages (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations on delete cascade,
  sender_id uuid references public.users on delete cascade,
  -- Text, caption, seconds of a voice message, or the JSON of a contact or a place.
  content text,
  media_url text,
  media_type text,
  media_name text,
  alt_text text,
  created_at timestamptz not null default clock_timestamp(),
  edited_at timestamptz,
  reply_to_id uuid references public.messages on delete set null,
  is_forwarded boolean not null default false,
  forwarded_from text,
  forward_count integer not null default 0,
  view_once boolean not null default false,
  view_once_opens integer not null default 0,
  thread_count integer not null default 0,
  thread_root_id uuid,
  parent_thread_id uuid,
  is_system boolean not null default false,
  subtype text,
  client_metadata jsonb check (jsonb_typeof(client_metadata) = 'object'),
  expires_at timestamptz,
  expire_after_read_seconds integer,
  delayed_until timestamptz,
  is_secret boolean not null default false,
  is_exclusive boolean not null default false,
  is_important boolean not null default false,
  bookmarked boolean not null default false
);
comment on table public.messages is 'A message, of a person or of the app.';
-- A phone sends a message again when it lost the answer: the id it gave makes the second one a duplicate.
create index messages_page on public.messages (conversation_id, created_at desc);
create index messages_of_member on public.messages (conversation_id, sender_id, created_at desc);
create index messages_of_sender on public.messages (sender_id, created_at desc);
create index on public.messages (reply_to_id) where reply_to_id is not null;
create index on public.messages (parent_thread_id, created_at) where parent_thread_id is not null;
create index on public.messages (expires_at) where expires_at is not null;
create index messages_read_timers on public.messages (conversation_id, created_at)
  where expire_after_read_seconds is not null and expires_at is null;
create index messages_text on public.messages using gin (content extensions.gin_trgm_ops);

create table public.message_hides (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  message_id uuid not null references public.messages on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  primary key (user_id, message_id)
);
comment on table public.message_hides is 'A message that somebody deleted for themselves only.';
create index on public.message_hides (conversation_id, user_id, message_id);
create index on public.message_hides (message_id);

create table public.message_edits (
  id uuid primary key default gen_random_uuid(),
  message_id uuid not null references public.messages on delete cascade,
  content text,
  edited_at timestamptz not null default clock_timestamp()
);
comment on table public.message_edits is 'The text of a message as it was before an edit.';
create index on public.message_edits (message_id, edited_at desc);

create table public.view_once_openings (
  message_id uuid not null references public.messages on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  opened_at timestamptz not null default clock_timestamp(),
  primary key (message_id, user_id)
);
comment on table public.view_once_openings is 'Somebody has used their one look at a view-once message.';

create table public.view_once_media (
  -- Checked at the end, as the address is put aside before the message is stored.
  message_id uuid primary key references public.messages on delete cascade deferrable initially deferred,
  media_url text not null
);
comment on table public.view_once_media is
  'Where a view-once photo or video lies. Told to its sender, and to everybody else once.';

create table public.reactions (
  id uuid not null default gen_random_uuid(),
  message_id uuid not null references public.messages on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  emoji text not null check (char_length(emoji) between 1 and 64),
  is_super boolean not null default false,
  created_at timestamptz not null default clock_timestamp(),
  -- Copied from the message, for the rules and the list of chats.
  conversation_id uuid,
  author_id uuid,
  -- A live removal tells the key and nothing else, and the app must know which reaction went.
  primary key (message_id, user_id, emoji)
);
comment on table public.reactions is 'Somebody''s emoji, or custom:<id> of a picture, on a message.';
create index on public.reactions (author_id, conversation_id, created_at desc);
create index on public.reactions (user_id);

create table public.pinned_messages (
  conversation_id uuid not null references public.conversations on delete cascade,
  message_id uuid not null references public.messages on delete cascade,
  pinned_at timestamptz not null default clock_timestamp(),
  primary key (conversation_id, message_id)
);
comment on table public.pinned_messages is 'A message pinned for everybody in its chat.';
create index on public.pinned_messages (message_id);

create table public.message_threads (
  id uuid primary key default gen_random_uuid(),
  root_message_id uuid not null unique references public.messages on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  title text check (char_length(title) <= 200),
  resolved_at timestamptz,
  pinned boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.message_threads is 'A side conversation hanging off one message.';
create index on public.message_threads (conversation_id, pinned desc, created_at desc);
alter table public.messages
  add foreign key (parent_thread_id) references public.message_threads on delete set null;

create table public.message_thread_subscribers (
  thread_id uuid not null references public.message_threads on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  primary key (thread_id, user_id)
);
comment on table public.message_thread_subscribers is 'Somebody follows a thread.';

create table public.starred_messages (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  message_id uuid not null references public.messages on delete cascade,
  created_at timestamptz not null default clock_timestamp(),
  unique (user_id, message_id)
);
comment on table public.starred_messages is 'A message that somebody keeps at hand.';
create index on public.starred_messages (user_id, created_at desc);
create index on public.starred_messages (message_id);

-- What was written down about chats before there were any.
alter table public.user_bans add foreign key (conversation_id) references public.conversations on delete cascade;
alter table public.user_warnings add foreign key (conversation_id) references public.conversations on delete cascade;
alter table public.reports
  add foreign key (conversation_id) references public.conversations on delete set null,
  add foreign key (target_message_id) references public.messages on delete set null;
create index on public.reports (target_message_id) where target_message_id is not null;

-- Functions: who may write

create function public.post_refusal(conversation uuid, sender uuid) returns text
language plpgsql stable security definer set search_path = ''
as $$
declare
  chat public.conversations;
  runs boolean;
  partner public.users;
  last_post timestamptz;
begin
  select * into chat from public.conversations where id = conversation;
  select m.role = 'admin' or chat.created_by = sender into runs
    from public.conv_members m where m.conversation_id = conversation and m.user_id = sender;
  if runs is null then
    return 'You are not in this chat.';
  end if;
  if chat.type = 'dm' then
    select u.* into partner from public.conv_members m join public.users u on u.id = m.user_id
      where m.conversation_id = conversation and m.user_id <> sender;
    return case
      when partner.id is null then 'This account no longer exists.'
      when exists (
        select from public.blocks b
        where (b.blocker_id, b.blocked_id) in ((partner.id, sender), (sender, partner.id))
      ) then 'You can''t message this person.'
      when partner.who_can_message = 'nobody'
        then coalesce(partner.display_name, partner.username, 'This person') || ' isn''t accepting messages.'
    end;
  end if;
  if runs or chat.type = 'saved' then
    return null;
  end if;
  if chat.type = 'channel' or chat.admins_only_post or chat.announce_only then
    return 'Only admins can post here.';
  end if;
  if chat.slow_mode_seconds > 0 then
    select max(x.created_at) into last_post from public.messages x
      where x.conversation_id = conversation and x.sender_id = sender and not x.is_system;
    -- A second of grace, for phones that count down by their own clock.
    if last_post > clock_timestamp() - make_interval(secs => chat.slow_mode_seconds - 1) then
      return 'Slow mode is on. Wait a little before you post again.';
    end if;
  end if;
  return null;
end $$;
comment on function public.post_refusal(uuid, uuid) is 'Why a person can''t post in a chat now. Null when they can.';

create function public.can_post(conversation uuid) returns boolean
language sql stable security definer set search_path = ''
as $$ select public.post_refusal(conversation, auth.uid()) is null $$;
comment on function public.can_post(uuid) is 'Whether the caller may post in the chat now.';
grant execute on function public.can_post(uuid) to authenticated;

create function public.takes_part(conversation uuid) returns boolean
language plpgsql stable security definer set search_path = ''
as $$
begin
  return public.is_conv_member(conversation) and not exists (
    select from public.conversations c
    join public.conv_members m on m.conversation_id = c.id
    join public.blocks b on (b.blocker_id, b.blocked_id) in ((m.user_id, auth.uid()), (auth.uid(), m.user_id))
    where c.id = conversation and c.type = 'dm'
  );
end $$;
comment on function public.takes_part(uuid) is
  'The caller is a member, and in a direct chat neither has blocked the other.';
grant execute on function public.takes_part(uuid) to authenticated;

create function public.view_once_seen_at(message public.messages) returns timestamptz
language sql stable security definer set search_path = ''
as $$
  select min(o.opened_at) from public.view_once_openings o
  where message.view_once and o.message_id = message.id and auth.uid() in (o.user_id, message.sender_id)
$$;
comment on function public.view_once_seen_at(public.messages) is
  'Read as a column: when the caller opened it, or for its sender when anybody did first.';
grant execute on function public.view_once_seen_at(public.messages) to authenticated;

create function public.view_once_url(message public.messages) returns text
language sql stable security definer set search_path = ''
as $$
  select v.media_url from public.view_once_media v
  where message.view_once and v.message_id = message.id and message.sender_id = auth.uid()
$$;
comment on function public.view_once_url(public.messages) is 'Read as a column: the address, for who sent it.';
grant execute on function public.view_once_url(public.messages) to authenticated;

-- Rules

alter table public.messages enable row level security;
alter table public.message_hides enable row level security;
alter table public.message_edits enable row level security;
alter table public.view_once_openings enable row level security;
alter table public.view_once_media enable row level security;
alter table public.reactions enable row level security;
alter table public.pinned_messages enable row level security;
alter table public.message_threads enable row level security;
alter table public.message_thread_subscribers enable row level security;
alter table public.starred_messages enable row level security;

grant select, delete,
  insert (
    id, conversation_id, sender_id, content, media_url, media_type, media_name, alt_text, reply_to_id,
    is_forwarded, forwarded_from, view_once, thread_root_id, parent_thread_id, is_system, subtype, client_metadata
  ),
  update (content, edited_at, media_url, media_type, media_name, alt_text)
  on public.messages to authenticated;
create policy "members read" on public.messages for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));
-- Who may post is decided by prepare_message, which can say why not.
create policy "write as oneself" on public.messages for insert to authenticated
  with check (sender_id = (select auth.uid()));
create policy "edit own" on public.messages for update to authenticated
  using (sender_id = (select auth.uid()) and not is_system);
create policy "delete own, and admins all but the owner's" on public.messages for delete to authenticated
  using (
    sender_id = (select auth.uid())
    or conversation_id in (select conversation_id from public.my_admin_conversations())
      and (conversation_id, sender_id) not in (
        select a.conversation_id, a.owner_id from public.my_admin_conversations() a where a.owner_id is not null
      )
  );

grant select, insert, delete on public.message_hides to authenticated;
create policy "own" on public.message_hides to authenticated
  using (user_id = (select auth.uid()))
  with check (
    user_id = (select auth.uid()) and conversation_id in (select conversation_id from public.my_conversations())
  );

grant select on public.message_edits to authenticated;
create policy "with the message" on public.message_edits for select to authenticated
  using (exists (select from public.messages m where m.id = message_id));

grant select (id, message_id, user_id, emoji, is_super, created_at), delete,
  insert (message_id, user_id, emoji, is_super), update (message_id, user_id, emoji, is_super)
  on public.reactions to authenticated;
create policy "members read" on public.reactions for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));
create policy "react" on public.reactions for insert to authenticated
  with check (user_id = (select auth.uid()) and public.takes_part(conversation_id));
create policy "make own super" on public.reactions for update to authenticated
  using (user_id = (select auth.uid()));
create policy "take back own" on public.reactions for delete to authenticated
  using (user_id = (select auth.uid()));

grant select on public.pinned_messages to authenticated;
create policy "members read" on public.pinned_messages for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));

grant select, insert (root_message_id, conversation_id, title), update (resolved_at, pinned)
  on public.message_threads to authenticated;
create policy "members read" on public.message_threads for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));
create policy "members open" on public.message_threads for insert to authenticated
  with check (exists (
    select from public.messages m
    where m.id = root_message_id and m.conversation_id = message_threads.conversation_id
  ));
create policy "members settle" on public.message_threads for update to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));

grant select, insert, delete on public.message_thread_subscribers to authenticated;
create policy "own" on public.message_thread_subscribers to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from public.message_threads t where t.id = thread_id));

grant select, delete, insert (user_id, message_id) on public.starred_messages to authenticated;
create policy "own" on public.starred_messages to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from public.messages m where m.id = message_id));

-- Triggers: messages

create function public.system_text(message public.messages) returns text
language sql stable security definer set search_path = ''
as $$
  select case
    when message.subtype = 'leave' then named || ' left the group'
    when message.subtype = 'protect' and c.type = 'dm'
      then named || ' turned ' || case when c.restrict_saving then 'on' else 'off' end || ' content protection'
    when message.subtype is null and c.type = 'group' then (
      select string_agg(coalesce(x.display_name, x.username, 'Someone'), ', ') || ' joined the group'
      from public.conv_members m join public.users x on x.id = m.user_id
      where m.conversation_id = c.id and m.added_by = message.sender_id and m.user_id <> message.sender_id
        and m.joined_at > now() - interval '1 minute'
    )
  end
  from public.conversations c
  left join public.users u on u.id = message.sender_id
  cross join lateral (select coalesce(u.display_name, u.username, 'Someone')) as n (named)
  where c.id = message.conversation_id
$$;
comment on function public.system_text(public.messages) is
  'What the app may say in the name of a person who isn''t an admin. Its words are not theirs to choose.';

create function public.prepare_message() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  chat public.conversations;
  refusal text;
begin
  -- Sent again after a lost answer: the key must call it a duplicate, whatever has changed since the first time.
  if exists (select from public.messages m where m.id = new.id) then
    return new;
  end if;

  -- One message after the other gets its time, so that none appears before one that was already read.
  select * into chat from public.conversations where id = new.conversation_id for no key update;
  new.created_at := greatest(clock_timestamp(), chat.last_message_at + interval '1 microsecond');

  if new.is_system then
    if not exists (
      select from public.conv_members m where m.conversation_id = chat.id and m.user_id = new.sender_id
        and (m.role = 'admin' or chat.created_by = m.user_id) and chat.type in ('group', 'channel')
    ) then
      if not public.is_conv_member(chat.id) then
        raise exception 'You are not in this chat.' using errcode = 'insufficient_privilege';
      end if;
      new.content := public.system_text(new);
      if new.content is null then
        raise exception 'Only admins can do this.' using errcode = 'insufficient_privilege';
      end if;
    end if;
  elsif new.sender_id is not null then
    if coalesce(btrim(new.content), '') = '' and new.media_url is null and new.media_type is null then
      raise exception 'Write something first.' using errcode = 'check_violation';
    end if;
    if char_length(new.content) > 100000 then
      raise exception 'This message is too long.' using errcode = 'check_violation';
    end if;
    refusal := public.post_refusal(new.conversation_id, new.sender_id);
    if refusal is not null then
      raise exception '%', refusal using errcode = 'insufficient_privilege';
    end if;
  end if;

  -- What it answers may have been deleted while it waited on the phone.
  if not exists (
    select from public.messages m where m.id = new.reply_to_id and m.conversation_id = new.conversation_id
  ) then
    new.reply_to_id := null;
  end if;
  if new.parent_thread_id is not null then
    select t.root_message_id into new.thread_root_id from public.message_threads t
      where t.id = new.parent_thread_id and t.conversation_id = new.conversation_id;
    if new.thread_root_id is null then
      raise exception 'This thread is gone.' using errcode = 'foreign_key_violation';
    end if;
  else
    new.thread_root_id := null;
  end if;

  new.expires_at := null;
  new.expire_after_read_seconds := null;
  if chat.disappearing_after_seconds >= 3600 then
    new.expires_at := new.created_at + make_interval(secs => chat.disappearing_after_seconds);
  elsif chat.type <> 'saved' then
    new.expire_after_read_seconds := chat.disappearing_after_seconds;
  end if;

  new.view_once := new.view_once and new.media_url is not null;
  if new.view_once then
    insert into public.view_once_media (message_id, media_url) values (new.id, new.media_url);
    -- Still says that there is something to see.
    new.media_url := 'view-once:';
  end if;
  return new;
end $$;
comment on function public.prepare_message() is
  'Who may post, and what the database gives every message: its time, its place in a thread, its end.';
create trigger prepare_message before insert on public.messages
  for each row execute function public.prepare_message();

create function public.message_preview(message public.messages) returns text
language sql immutable set search_path = ''
as $$
  select case
    when message.media_type = 'file' then '📎 File'
    when message.media_type = 'audio' then '🎤 Voice message'
    when message.media_type = 'video' then '📹 Video'
    when message.media_type = 'location' and message.content like '%"live"%' then '📍 Live location'
    when message.media_type = 'location' then '📍 Location'
    when message.media_type = 'contact' then '👤 Contact'
    when message.media_url is not null or message.media_type = 'image' then '📷 Photo'
    else left(message.content, 80)
  end
$$;
comment on function public.message_preview(public.messages) is 'One line for lists of chats.';

create function public.after_message() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  names text[];
begin
  update public.conversations set
    last_message_at = new.created_at,
    last_message_preview = public.message_preview(new),
    last_message_sender_id = new.sender_id
  where id = new.conversation_id;

  if new.thread_root_id is not null then
    update public.messages set thread_count = thread_count + 1 where id = new.thread_root_id;
  end if;

  if new.content like '%@%' and new.media_type is null and not new.is_system then
    -- A name may hold dots and hyphens, and a sentence may end right after it.
    names := array(
      select lower(name) from regexp_matches(new.content, '(?:^|\s)@([A-Za-z0-9_.-]{2,30})', 'g') as found (parts)
      cross join lateral unnest(array[parts[1], rtrim(parts[1], '.-')]) as name
    );
    update public.conv_members m set last_mention_at = new.created_at
    from public.users u, public.conversations c
    where m.conversation_id = new.conversation_id and m.user_id is distinct from new.sender_id
      and u.id = m.user_id and c.id = m.conversation_id
      and (u.username = any (names) or 'all' = any (names) and c.type in ('group', 'channel'));
  end if;
  return null;
end $$;
create trigger after_message after insert on public.messages
  for each row execute function public.after_message();

create function public.keep_edit() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if not public.takes_part(old.conversation_id) then
    raise exception 'You can''t message this person.' using errcode = 'insufficient_privilege';
  end if;
  if old.view_once then
    new.media_url := old.media_url;
    new.media_type := old.media_type;
  end if;
  new.edited_at := clock_timestamp();
  if new.content is distinct from old.content then
    insert into public.message_edits (message_id, content) values (old.id, old.content);
  end if;
  return new;
end $$;
comment on function public.keep_edit() is 'Dates an edit and keeps the text as it was.';
create trigger keep_edit before update of content, edited_at, media_url on public.messages
  for each row when (auth.uid() is not null) execute function public.keep_edit();

create function public.refresh_previews(conversations uuid[]) returns void
language sql security definer set search_path = ''
as $$
  update public.conversations c set
    last_message_at = newest.created_at,
    last_message_preview = public.message_preview(newest),
    last_message_sender_id = newest.sender_id
  from unnest(conversations) as changed (id)
  left join lateral (
    select m.* from public.messages m where m.conversation_id = changed.id order by m.created_at desc limit 1
  ) newest on true
  where c.id = changed.id and c.last_message_at is distinct from newest.created_at
$$;
comment on function public.refresh_previews(uuid[]) is 'Makes the summaries of chats follow their newest message.';

create function public.after_messages_deleted() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.refresh_previews(array(select distinct conversation_id from gone));
  update public.messages m set thread_count = greatest(0, m.thread_count - replies.lost)
  from (select thread_root_id, count(*) as lost from gone where thread_root_id is not null group by 1) replies
  where m.id = replies.thread_root_id;
  return null;
end $$;
create trigger after_messages_deleted after delete on public.messages
  referencing old table as gone for each statement execute function public.after_messages_deleted();

create function public.place_reaction() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  select m.conversation_id, m.sender_id into new.conversation_id, new.author_id
    from public.messages m where m.id = new.message_id;
  if new.conversation_id is null then
    raise exception 'This message is gone.' using errcode = 'foreign_key_violation';
  end if;
  return new;
end $$;
create trigger place_reaction before insert or update on public.reactions
  for each row execute function public.place_reaction();

create function public.mark_pins_changed() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  update public.conversations set pins_updated_at = clock_timestamp()
    where id = coalesce(new.conversation_id, old.conversation_id);
  return null;
end $$;
comment on function public.mark_pins_changed() is 'Open chats read their pins again when this time moves.';
create trigger mark_pins_changed after insert or delete on public.pinned_messages
  for each row execute function public.mark_pins_changed();

-- Functions: one message

create function public.bump_forward_count(msg uuid) returns void
language sql security definer set search_path = ''
as $$
  update public.messages set forward_count = forward_count + 1
  where id = msg and public.is_conv_member(conversation_id)
$$;
comment on function public.bump_forward_count(uuid) is 'Counts a forward of somebody''s message.';
grant execute on function public.bump_forward_count(uuid) to authenticated;

create function public.open_view_once(msg uuid) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  message public.messages;
  address text := (select v.media_url from public.view_once_media v where v.message_id = msg);
begin
  select * into message from public.messages where id = msg and public.is_conv_member(conversation_id) for update;
  if message.id is null or not message.view_once then
    raise exception 'This message is gone.';
  end if;
  if message.sender_id = auth.uid() then
    raise exception 'You sent this yourself.' using errcode = 'insufficient_privilege';
  end if;
  insert into public.view_once_openings (message_id, user_id) values (msg, auth.uid()) on conflict do nothing;
  if not found then
    raise exception 'You have already opened this.' using errcode = 'insufficient_privilege';
  end if;
  update public.messages set view_once_opens = view_once_opens + 1 where id = msg;
  return address;
end $$;
comment on function public.open_view_once(uuid) is 'Uses up the caller''s one look, and tells where to look.';
grant execute on function public.open_view_once(uuid) to authenticated;

create function public.pin_message(p_conversation_id uuid, p_message_id uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not public.can_pin_in_conversation(p_conversation_id, auth.uid()) then
    raise exception 'Only admins can pin messages here.' using errcode = 'insufficient_privilege';
  end if;
  insert into public.pinned_messages (conversation_id, message_id)
    select m.conversation_id, m.id from public.messages m
    where m.id = p_message_id and m.conversation_id = p_conversation_id
    on conflict do nothing;
end $$;
grant execute on function public.pin_message(uuid, uuid) to authenticated;

create function public.unpin_message(p_conversation_id uuid, p_message_id uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not public.can_pin_in_conversation(p_conversation_id, auth.uid()) then
    raise exception 'Only admins can unpin messages here.' using errcode = 'insufficient_privilege';
  end if;
  delete from public.pinned_messages where conversation_id = p_conversation_id and message_id = p_message_id;
end $$;
grant execute on function public.unpin_message(uuid, uuid) to authenticated;

create function public.unpin_all_messages(p_conversation_id uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not public.can_pin_in_conversation(p_conversation_id, auth.uid()) then
    raise exception 'Only admins can unpin messages here.' using errcode = 'insufficient_privilege';
  end if;
  delete from public.pinned_messages where conversation_id = p_conversation_id;
end $$;
grant execute on function public.unpin_all_messages(uuid) to authenticated;

create function public.purge_expired_messages() returns integer
language plpgsql security definer set search_path = ''
as $$
declare
  gone integer;
begin
  delete from public.messages where expires_at <= now();
  get diagnostics gone = row_count;
  return gone;
end $$;
comment on function public.purge_expired_messages() is 'Deletes messages whose time has come, whoever calls.';
grant execute on function public.purge_expired_messages() to anon, authenticated;

-- Functions: read marks

create function public.mark_chat_read(conv uuid, upto timestamptz default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  me uuid := auth.uid();
  newest timestamptz;
  was timestamptz;
begin
  -- Waits for a message that is just being stored: it must not be marked read unseen.
  select last_message_at into newest from public.conversations where id = conv for share;
  select coalesce(seen_at, last_read_at, '-infinity') into was
    from public.conv_members where conversation_id = conv and user_id = me for update;
  if was is null then
    return;
  end if;
  -- Who has seen the newest message has seen the reactions since, too.
  if upto is null or upto >= newest then
    upto := clock_timestamp();
  end if;
  update public.conv_members m set
    seen_at = greatest(was, upto),
    last_read_at = case when u.show_read_receipts then greatest(m.last_read_at, upto) else m.last_read_at end,
    marked_unread = false
  from public.users u
  where m.conversation_id = conv and m.user_id = me and u.id = me;

  -- "After reading" counts from when the last of the others has read it: nobody loses a message unseen.
  update public.messages x set expires_at = now() + make_interval(secs => x.expire_after_read_seconds)
  where x.conversation_id = conv and x.expire_after_read_seconds is not null and x.expires_at is null
    and x.sender_id <> me and x.created_at <= upto
    and not exists (
      select from public.conv_members m
      where m.conversation_id = conv and m.user_id <> x.sender_id
        and coalesce(m.seen_at, m.last_read_at, '-infinity') < x.created_at
    );
end $$;
comment on function public.mark_chat_read(uuid, timestamptz) is
  'Moves the caller''s read marks forward: the own one always, the one that others see while receipts are on.';
grant execute on function public.mark_chat_read(uuid, timestamptz) to authenticated;

create function public.mark_all_chats_read() returns void
language sql security definer set search_path = ''
as $$
  select public.mark_chat_read(m.conversation_id)
  from public.conv_members m join public.conversations c on c.id = m.conversation_id
  where m.user_id = auth.uid()
    and (m.marked_unread or c.last_message_at > coalesce(m.seen_at, m.last_read_at, '-infinity'))
  order by m.conversation_id
$$;
grant execute on function public.mark_all_chats_read() to authenticated;

create function public.mark_chat_unread_from(conv uuid, before timestamptz) returns void
language sql security definer set search_path = ''
as $$
  update public.conv_members set seen_at = mark_chat_unread_from.before
  where conversation_id = conv and user_id = auth.uid()
$$;
comment on function public.mark_chat_unread_from(uuid, timestamptz) is
  'Puts the caller''s own read mark back. What others see stays.';
grant execute on function public.mark_chat_unread_from(uuid, timestamptz) to authenticated;

-- Functions: lists of chats

create function public.my_inbox(archived boolean default false, lim integer default 50, skip integer default 0)
returns setof public.my_conv_members
language sql stable security definer set search_path = '' rows 50
as $$
  select m.* from public.my_conv_members m join public.conversations c on c.id = m.conversation_id
  where (m.archived_at is not null) = archived and (m.removed_at is null or c.last_message_at > m.removed_at)
  order by c.type = 'saved' desc, m.pinned_at desc nulls last, c.last_message_at desc nulls last, c.id desc
  limit lim offset skip
$$;
comment on function public.my_inbox(boolean, integer, integer) is
  'A page of the caller''s chats: the saved one, pinned ones, then by newest message.';
grant execute on function public.my_inbox(boolean, integer, integer) to authenticated;

create function public.chat_list_state() returns table (
  conversation_id uuid,
  unread_count integer,
  reaction_count integer,
  reaction_emoji text,
  preview_hidden boolean,
  visible_preview text,
  removed boolean,
  -- The newest message that was there when this was counted: a list adds what arrives live after it, and nothing twice.
  counted_to timestamptz
)
language sql stable security definer set search_path = '' rows 100
as $$
  select
    m.conversation_id,
    case when c.last_message_at > read.mark then (
      select count(*)::integer from public.messages x
      where x.conversation_id = c.id and x.created_at > read.mark and x.sender_id is distinct from m.user_id
        and (x.expires_at is null or x.expires_at > now())
        and not exists (select from public.message_hides h where h.user_id = m.user_id and h.message_id = x.id)
    ) else 0 end,
    reacted.times,
    reacted.emoji,
    c.last_message_at is distinct from newest.created_at,
    case when c.last_message_at is distinct from newest.created_at then public.message_preview(newest) end,
    m.removed_at is not null and (c.last_message_at is null or c.last_message_at <= m.removed_at),
    c.last_message_at
  from public.conv_members m
  join public.conversations c on c.id = m.conversation_id
  cross join lateral (select greatest(coalesce(m.seen_at, m.last_read_at, '-infinity'), m.cleared_at)) as read (mark)
  left join lateral (
    select x.* from public.messages x
    where x.conversation_id = c.id and x.created_at > coalesce(m.cleared_at, '-infinity')
      and (x.expires_at is null or x.expires_at > now())
      and not exists (select from public.message_hides h where h.user_id = m.user_id and h.message_id = x.id)
    order by x.created_at desc limit 1
  ) newest on true
  cross join lateral (
    select count(*)::integer, (array_agg(r.emoji order by r.created_at desc))[1]
    from public.reactions r
    where r.author_id = m.user_id and r.conversation_id = c.id and r.created_at > read.mark and r.user_id <> m.user_id
  ) as reacted (times, emoji)
  where m.user_id = auth.uid()
$$;
comment on function public.chat_list_state() is
  'For each chat of the caller: what is unread and new, and the line to show when its newest message isn''t theirs to see.';
grant execute on function public.chat_list_state() to authenticated;

-- Functions: clearing and deleting chats

create function public.clear_history_for_me(conv uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  me uuid := auth.uid();
  chat public.conversations;
  before timestamptz;
begin
  select * into chat from public.conversations where id = conv for share;
  select coalesce(m.cleared_at, '-infinity') into before
    from public.conv_members m where m.conversation_id = conv and m.user_id = me;
  if before is null then
    raise exception 'You are not in this chat.' using errcode = 'insufficient_privilege';
  end if;
  if chat.type = 'saved' then
    delete from public.messages where conversation_id = conv;
    return;
  end if;
  insert into public.message_hides (user_id, message_id, conversation_id)
    select me, m.id, conv from public.messages m where m.conversation_id = conv and m.created_at > before
    on conflict do nothing;
  -- Lets the list of chats pass over what was hidden without looking at each message.
  update public.conv_members set cleared_at = chat.last_message_at where conversation_id = conv and user_id = me;
end $$;
comment on function public.clear_history_for_me(uuid) is 'Hides all present messages from the caller only.';
grant execute on function public.clear_history_for_me(uuid) to authenticated;

create function public.clear_all_chats_for_me() returns integer
language plpgsql security definer set search_path = ''
as $$
declare
  chats uuid[] := array(
    select c.id from public.conv_members m join public.conversations c on c.id = m.conversation_id
    where m.user_id = auth.uid() and c.type <> 'saved' order by c.id
  );
begin
  perform public.clear_history_for_me(id) from unnest(chats) as id;
  return cardinality(chats);
end $$;
comment on function public.clear_all_chats_for_me() is 'Saved Messages stay.';
grant execute on function public.clear_all_chats_for_me() to authenticated;

create function public.clear_history_for_everyone(conv uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not exists (select from public.conversations where id = conv and type = 'dm' and public.is_conv_member(conv)) then
    raise exception 'Only direct chats can be cleared for both.' using errcode = 'insufficient_privilege';
  end if;
  delete from public.messages where conversation_id = conv;
end $$;
grant execute on function public.clear_history_for_everyone(uuid) to authenticated;

create function public.delete_chat_for_me(conv uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.conversations where id = conv and type in ('group', 'channel')) then
    raise exception 'Leave the group instead.' using errcode = 'insufficient_privilege';
  end if;
  perform public.clear_history_for_me(conv);
  update public.conv_members set removed_at = clock_timestamp(), pinned_at = null
    where conversation_id = conv and user_id = auth.uid();
end $$;
comment on function public.delete_chat_for_me(uuid) is
  'Clears a direct chat and takes it off the caller''s lists until a new message comes.';
grant execute on function public.delete_chat_for_me(uuid) to authenticated;

create function public.delete_chat_for_everyone(conv uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.conversations c where c.id = conv and (
    c.type = 'dm' and public.is_conv_member(conv) or c.type in ('group', 'channel') and c.created_by = auth.uid()
  );
  if not found then
    raise exception 'Only the owner can delete this for everyone.' using errcode = 'insufficient_privilege';
  end if;
end $$;
grant execute on function public.delete_chat_for_everyone(uuid) to authenticated;

-- Functions: searching

create function public.containing(words text) returns text
language sql immutable set search_path = ''
as $$ select '%' || regexp_replace(btrim(words), '([\\%_])', '\\\1', 'g') || '%' $$;
comment on function public.containing(text) is 'The pattern of a text typed by a person, none of its signs a wildcard.';

create function public.search_my_messages(q text, kind text default null, before timestamptz default null, lim integer default 30)
returns table (
  id uuid,
  conversation_id uuid,
  conv_type text,
  chat_title text,
  sender_id uuid,
  sender_name text,
  other_user_id uuid,
  content text,
  created_at timestamptz
)
language sql stable security definer set search_path = '' rows 30
as $$
  select x.id, x.conversation_id, c.type,
    case c.type
      when 'saved' then 'Saved Messages'
      when 'dm' then coalesce(partner.display_name, partner.username, 'Member')
      else coalesce(c.name, initcap(c.type))
    end,
    x.sender_id, coalesce(s.display_name, s.username), partner.id, x.content, x.created_at
  from public.messages x
  join public.conversations c on c.id = x.conversation_id
  left join public.users s on s.id = x.sender_id
  left join lateral (
    select u.* from public.conv_members m join public.users u on u.id = m.user_id
    where c.type = 'dm' and m.conversation_id = c.id and m.user_id <> auth.uid()
  ) partner on true
  where btrim(q) <> '' and x.content ilike public.containing(q)
    and x.conversation_id in (select mine.conversation_id from public.my_conversations() mine)
    and (kind is null or c.type = kind)
    and (search_my_messages.before is null or x.created_at < search_my_messages.before)
    and not x.view_once and not x.is_system
    and (x.media_type is null or x.media_type not in ('call', 'location', 'contact', 'audio'))
    and (x.expires_at is null or x.expires_at > now())
    and not exists (select from public.message_hides h where h.user_id = auth.uid() and h.message_id = x.id)
  order by x.created_at desc limit least(lim, 100)
$$;
grant execute on function public.search_my_messages(text, text, timestamptz, integer) to authenticated;

create function public.search_public_chats(q text, lim integer default 20)
returns table (
  id uuid,
  name text,
  type text,
  avatar_url text,
  description text,
  member_count integer,
  needs_approval boolean,
  is_member boolean
)
language sql stable security definer set search_path = '' rows 20
as $$
  select c.id, c.name, c.type, c.avatar_url, c.description, size.members,
    coalesce(c.join_requires_approval, false), public.is_conv_member(c.id)
  from public.conversations c
  left join public.users owner on owner.id = c.created_by
  cross join lateral (select count(*)::integer from public.conv_members m where m.conversation_id = c.id) as size (members)
  where c.is_public and public.is_open_to_all(c) and char_length(btrim(q)) >= 2
    and (c.name ilike public.containing(q) or c.description ilike public.containing(q))
    and (not coalesce(owner.exclude_from_indexing, false) or public.is_conv_member(c.id))
    and not public.banned_from(c.id, auth.uid())
  order by c.name ilike public.containing(q) desc, size.members desc, c.created_at desc limit least(lim, 100)
$$;
comment on function public.search_public_chats(text, integer) is 'Groups and channels that anybody may find.';
grant execute on function public.search_public_chats(text, integer) to authenticated;

create function public.public_channels(lim integer default 50, before timestamptz default null)
returns table (
  id uuid,
  name text,
  description text,
  created_at timestamptz,
  subscriber_count integer,
  is_subscribed boolean
)
language sql stable security definer set search_path = '' rows 50
as $$
  select c.id, c.name, c.description, c.created_at,
    (select count(*)::integer from public.conv_members m where m.conversation_id = c.id), public.is_conv_member(c.id)
  from public.conversations c
  where c.is_public and c.type = 'channel' and public.is_open_to_all(c)
    and (public_channels.before is null or c.created_at < public_channels.before)
  order by c.created_at desc limit least(lim, 100)
$$;
comment on function public.public_channels(integer, timestamptz) is
  'The directory, newest first. People outside a channel read nothing else of it.';
grant execute on function public.public_channels(integer, timestamptz) to authenticated;

create function public.shared_media(p_conversation uuid, p_kind text) returns setof public.messages
language sql stable security definer set search_path = ''
as $$
  select m.* from public.messages m
  where m.conversation_id = p_conversation and public.is_conv_member(p_conversation)
    and case p_kind
      when 'media' then m.media_type in ('image', 'video') and m.media_url is not null
      when 'file' then m.media_type = 'file'
      when 'voice' then m.media_type = 'audio'
      when 'link' then m.content ~* 'https?://' and (m.media_type is null or m.media_type in ('image', 'video', 'file'))
    end
    and not m.view_once and not m.is_system and (m.expires_at is null or m.expires_at > now())
    and not exists (select from public.message_hides h where h.user_id = auth.uid() and h.message_id = m.id)
$$;

create function public.shared_media_items(
  p_conversation uuid,
  p_kind text,
  p_before timestamptz default null,
  p_limit integer default 60
) returns table (
  id uuid,
  created_at timestamptz,
  sender_id uuid,
  media_url text,
  media_type text,
  media_name text,
  content text
)
language sql stable security definer set search_path = '' rows 60
as $$
  select m.id, m.created_at, m.sender_id, m.media_url, m.media_type, m.media_name, m.content
  from public.shared_media(p_conversation, p_kind) m
  where p_before is null or m.created_at < p_before
  order by m.created_at desc limit least(p_limit, 200)
$$;
comment on function public.shared_media_items(uuid, text, timestamptz, integer) is
  'Media, files, links or voice messages of a chat, newest first.';
grant execute on function public.shared_media_items(uuid, text, timestamptz, integer) to authenticated;

create function public.shared_media_months(p_conversation uuid, p_kind text, p_offset_min integer default 0)
returns table (month text, items integer)
language sql stable security definer set search_path = '' rows 12
as $$
  select to_char((m.created_at at time zone 'UTC') + make_interval(mins => p_offset_min), 'YYYY-MM'), count(*)::integer
  from public.shared_media(p_conversation, p_kind) m
  group by 1 order by 1 desc
$$;
comment on function public.shared_media_months(uuid, text, integer) is 'How much each month holds, in the reader''s time.';
grant execute on function public.shared_media_months(uuid, text, integer) to authenticated;

alter publication supabase_realtime add table public.messages, public.reactions;
