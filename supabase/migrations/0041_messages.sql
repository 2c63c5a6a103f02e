-- Messages and what people do with them.

create extension if not exists pg_trgm with schema extensions;

-- Tables

create table public.messages (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations on delete cascade,
  sender_id uuid references public.users on delete cascade,
  -- Text, caption, seconds of a voice message, or the JSON of a contact or a place.
  content public.long_text,
  media_url text check (nullif(media_url, 'view-once:')::public.media_address <> '' and char_length(media_url) <= 500),
  media_type public.short_text,
  media_name public.note_text,
  alt_text public.note_text,
  created_at timestamptz not null default clock_timestamp(),
  edited_at public.moment,
  reply_to_id uuid references public.messages on delete set null,
  is_forwarded boolean not null default false,
  forwarded_from public.note_text,
  forward_count integer not null default 0,
  view_once boolean not null default false,
  view_once_opens integer not null default 0,
  thread_count integer not null default 0,
  thread_root_id uuid,
  parent_thread_id uuid,
  is_system boolean not null default false,
  subtype public.short_text,
  client_metadata jsonb check (jsonb_typeof(client_metadata) = 'object') check (public.json_fits(client_metadata, 8000)),
  expires_at timestamptz,
  expire_after_read_seconds integer,
  delayed_until timestamptz,
  is_secret boolean not null default false,
  is_exclusive boolean not null default false,
  is_important boolean not null default false,
  bookmarked boolean not null default false,
  -- Everybody in the chat loads what comes along with a text.
  check (octet_length(concat(
    media_url, media_type, media_name, alt_text, forwarded_from, subtype, client_metadata
  )) < 20000)
);
comment on table public.messages is 'A message, of a person or of the app.';
-- Not compressed: a search has to read the whole text, so all of it counts towards its writer's allowance.
alter table public.messages alter content set storage external;
-- A phone sends a message again when it lost the answer: the id it gave makes the second one a duplicate.
create index messages_page on public.messages (conversation_id, created_at desc, id desc);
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
create index on public.view_once_openings (user_id);

create table public.view_once_media (
  -- Checked at the end, as the address is put aside before the message is stored.
  message_id uuid primary key references public.messages on delete cascade deferrable initially deferred,
  file text not null check (char_length(file) <= 200)
);
comment on table public.view_once_media is
  'Where a view-once photo or video lies: "view-once:" and its name in that bucket, which opens to its sender only.';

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
  resolved_at public.moment,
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
create index on public.message_thread_subscribers (user_id);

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
  select m.role = 'admin' or chat.created_by is not distinct from sender into runs
    from public.conv_members m where m.conversation_id = conversation and m.user_id = sender;
  if runs is null then
    return 'You are not in this chat.';
  elsif public.banned_from(conversation, sender) then
    return 'You are banned from this chat.';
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
        then coalesce(public.name_for(sender, partner), 'This person') || ' isn''t accepting messages.'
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

create function public.view_once_seen_at(message public.messages) returns timestamptz
language sql stable security definer set search_path = ''
as $$
  select min(o.opened_at) from public.view_once_openings o join public.messages m on m.id = o.message_id
  where message.view_once and o.message_id = message.id and auth.uid() in (o.user_id, m.sender_id)
$$;
comment on function public.view_once_seen_at(public.messages) is
  'Read as a column: when the caller opened it, or for its sender when anybody did first.';
grant execute on function public.view_once_seen_at(public.messages) to authenticated;

-- These can be called by themselves too, with a row that somebody made up: only its id is taken from it.
create function public.view_once_url(message public.messages) returns text
language sql stable security definer set search_path = ''
as $$
  select v.file from public.view_once_media v join public.messages m on m.id = v.message_id
  where message.view_once and v.message_id = message.id and m.sender_id = auth.uid()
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

grant select (id, message_id, user_id, emoji, is_super, created_at, conversation_id), delete,
  insert (message_id, user_id, emoji, is_super), update (message_id, user_id, emoji, is_super)
  on public.reactions to authenticated;
create policy "members read" on public.reactions for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));
create policy "react" on public.reactions for insert to authenticated
  with check (user_id = (select auth.uid()) and public.takes_part(conversation_id));
create policy "make own super" on public.reactions for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and public.takes_part(conversation_id));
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
  with check (public.takes_part(conversation_id) and exists (
    select from public.messages m
    where m.id = root_message_id and m.conversation_id = message_threads.conversation_id
  ));
create policy "members settle" on public.message_threads for update to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()))
  with check (public.takes_part(conversation_id));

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
    when message.subtype = 'protect' and c.type = 'dm'
      then named || ' turned ' || case when c.restrict_saving then 'on' else 'off' end || ' content protection'
    when message.subtype is null and c.type = 'group' then (
      select string_agg(coalesce(public.name_for(null, x), 'Someone'), ', ') || ' joined the group'
      from public.conv_members m join public.users x on x.id = m.user_id
      where m.conversation_id = c.id and m.added_by = message.sender_id and m.user_id <> message.sender_id
        -- Those of an earlier add have had their line.
        and m.joined_at > greatest(now() - interval '1 minute', (
          select max(said.created_at) from public.messages said
          where said.conversation_id = c.id and said.sender_id = message.sender_id and said.is_system
            and said.subtype is null and said.created_at > now() - interval '1 minute'
        ))
    )
  end
  from public.conversations c
  left join public.users u on u.id = message.sender_id
  cross join lateral (select left(coalesce(public.name_for(null, u), 'Someone'), 30)) as n (named)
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
  -- Held, or it could be deleted before the key is asked, and this one would get in unchecked.
  perform from public.messages m where m.id = new.id for key share;
  if found then
    new.media_url := case when not new.view_once then new.media_url end;
    return new;
  end if;

  -- One message after the other gets its time, so that none appears before one that was already read.
  select * into chat from public.conversations where id = new.conversation_id for no key update;
  new.created_at := greatest(clock_timestamp(), chat.last_message_at + interval '1 microsecond');

  if new.is_system and new.subtype = 'leave' then
    if pg_trigger_depth() = 1 then
      raise exception 'This is said when somebody leaves.' using errcode = 'insufficient_privilege';
    end if;
  elsif new.is_system then
    if not exists (
      select from public.conv_members m where m.conversation_id = chat.id and m.user_id = new.sender_id
        and (m.role = 'admin' or chat.created_by = m.user_id) and chat.type in ('group', 'channel')
        and not public.banned_from(chat.id, m.user_id)
    ) then
      if not public.takes_part(chat.id) then
        raise exception 'You are not in this chat.' using errcode = 'insufficient_privilege';
      end if;
      new.content := public.system_text(new);
      new.media_url := null;
      new.media_type := null;
      new.media_name := null;
      new.alt_text := null;
      new.forwarded_from := null;
      new.client_metadata := null;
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
    -- Else somebody could have a file that they saw once opened again.
    if (new.media_url ~ ('^view-once:' || new.sender_id || '/[\w-][\w.-]*$')) is not true then
      raise exception 'This file can''t be sent to be seen once.' using errcode = 'check_violation';
    end if;
    insert into public.view_once_media (message_id, file) values (new.id, new.media_url);
    -- Still says that there is something to see.
    new.media_url := 'view-once:';
  end if;
  return new;
end $$;
comment on function public.prepare_message() is
  'Who may post, and what the database gives every message: its time, its place in a thread, its end.';
create trigger prepare_message before insert on public.messages
  for each row execute function public.prepare_message();

create function public.tell_of_leaving() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- Not when the chat or the account goes. A subscriber could come and go all day, to post their name in a channel.
  insert into public.messages (conversation_id, sender_id, is_system, subtype, content)
    select c.id, u.id, true, 'leave', left(coalesce(public.name_for(null, u), 'Someone'), 30) || ' left the group'
    from public.conversations c, public.users u
    where c.id = old.conversation_id and u.id = old.user_id
      and (c.type = 'group' or c.type = 'channel' and old.role = 'admin');
  return null;
end $$;
create trigger tell_of_leaving after delete on public.conv_members
  for each row when (old.user_id = auth.uid()) execute function public.tell_of_leaving();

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
    raise exception '%', public.post_refusal(old.conversation_id, auth.uid()) using errcode = 'insufficient_privilege';
  end if;
  if char_length(new.content) > 100000 then
    raise exception 'This message is too long.' using errcode = 'check_violation';
  end if;
  if old.view_once then
    new.media_url := old.media_url;
    new.media_type := old.media_type;
  end if;
  new.edited_at := clock_timestamp();
  if new.content is distinct from old.content then
    insert into public.message_edits (message_id, content) values (old.id, old.content);
  end if;
  update public.conversations set last_message_preview = public.message_preview(new)
    where id = new.conversation_id and last_message_at = new.created_at;
  return new;
end $$;
comment on function public.keep_edit() is
  'Dates an edit, keeps the text as it was, and lets lists of chats show the new one.';
create trigger keep_edit
  before update of content, edited_at, media_url, media_type, media_name, alt_text on public.messages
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
language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.messages where id = msg and public.is_conv_member(conversation_id)) then
    if public.use_today(auth.uid(), 'forwards of ' || msg, 1) <= 20 then
      update public.messages set forward_count = forward_count + 1 where id = msg;
    end if;
  end if;
end $$;
comment on function public.bump_forward_count(uuid) is 'Counts a forward of somebody''s message: of one person, 20 a day.';
grant execute on function public.bump_forward_count(uuid) to authenticated;

create function public.open_view_once(msg uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  message public.messages;
begin
  select * into message from public.messages where id = msg and public.is_conv_member(conversation_id) for update;
  if message.id is null or not message.view_once or message.expires_at <= now() then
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
end $$;
comment on function public.open_view_once(uuid) is 'Uses up the caller''s one look. The function open-view-once then gives an address.';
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
  -- More than this at once would keep everybody waiting. The rest follows with the next call.
  delete from public.messages where id = any (array(
    select id from public.messages where expires_at <= now() order by expires_at limit 10000
  ));
  get diagnostics gone = row_count;
  return gone;
end $$;
comment on function public.purge_expired_messages() is 'Deletes messages whose time has come, whoever calls.';
grant execute on function public.purge_expired_messages() to anon, authenticated;

alter publication supabase_realtime add table public.messages, public.reactions;
