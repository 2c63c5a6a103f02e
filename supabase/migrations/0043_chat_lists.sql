-- Lists of chats and what moves in them: read marks, counts, clearing, deleting and searching.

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
  if upto is null or newest is null or upto >= newest then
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

create function public.group_size(mine public.my_conv_members) returns integer
language plpgsql stable security definer set search_path = ''
as $$
begin
  return (
    select (select count(*) from public.conv_members m where m.conversation_id = c.id)
    from public.conversations c where c.id = mine.conversation_id and c.type = 'group' and public.is_conv_member(c.id)
  );
end $$;
comment on function public.group_size(public.my_conv_members) is
  'Read as a column: all members of a group, of whom a list of chats loads only some.';
grant execute on function public.group_size(public.my_conv_members) to authenticated;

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
  -- Nothing is left to read, either; that sends no receipt.
  update public.conv_members
    set cleared_at = chat.last_message_at, seen_at = greatest(seen_at, clock_timestamp()), marked_unread = false
    where conversation_id = conv and user_id = me;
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

create function public.is_shut_out(conv uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (
    select from public.blocks b join public.conv_members m on m.user_id = b.blocker_id
    where m.conversation_id = conv and b.blocked_id = auth.uid()
  )
$$;
comment on function public.is_shut_out(uuid) is
  'The other one in a direct chat has blocked the caller, who then takes nothing away from them any more.';

create function public.clear_history_for_everyone(conv uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not exists (select from public.conversations where id = conv and type = 'dm' and public.is_conv_member(conv)) then
    raise exception 'Only direct chats can be cleared for both.' using errcode = 'insufficient_privilege';
  end if;
  if public.is_shut_out(conv) then
    raise exception 'You can''t message this person.' using errcode = 'insufficient_privilege';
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
    c.type = 'dm' and public.is_conv_member(conv) and not public.is_shut_out(conv)
    or c.type in ('group', 'channel') and c.created_by = auth.uid()
  );
  if not found then
    raise exception 'Only the owner can delete this for everyone.' using errcode = 'insufficient_privilege';
  end if;
end $$;
grant execute on function public.delete_chat_for_everyone(uuid) to authenticated;

-- Functions: searching

create function public.containing(words text) returns text
language sql immutable set search_path = ''
as $$ select '%' || regexp_replace(left(btrim(words), 100), '([\\%_])', '\\\1', 'g') || '%' $$;
comment on function public.containing(text) is 'The pattern of a text typed by a person, none of its signs a wildcard. Cut, as a long one is slow.';

create function public.shown_member_count(chat public.conversations) returns integer
language sql stable security definer set search_path = ''
as $$
  select (select count(*)::integer from public.conv_members m where m.conversation_id = chat.id)
  where chat.type <> 'channel' or chat.subscribers_visible is not false or public.is_conv_admin(chat.id)
$$;
comment on function public.shown_member_count(public.conversations) is 'Null for a channel that hides its count.';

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
  cross join lateral public.shown_member_count(c) as size (members)
  where c.is_public and public.is_open_to_all(c) and char_length(btrim(q)) >= 2
    and (c.name ilike public.containing(q) or c.description ilike public.containing(q) or c.invite_slug = lower(btrim(q, ' @')))
    and (not coalesce(owner.exclude_from_indexing, false) or public.is_conv_member(c.id))
    and not public.banned_from(c.id, auth.uid())
  order by c.invite_slug = lower(btrim(q, ' @')) desc nulls last, c.name ilike public.containing(q) desc, size.members desc nulls last, c.created_at desc limit least(lim, 100)
$$;
comment on function public.search_public_chats(text, integer) is 'Groups and channels that anybody may find.';
grant execute on function public.search_public_chats(text, integer) to authenticated;

create function public.public_channels(lim integer default 50, before timestamptz default null)
returns table (
  id uuid,
  name text,
  description text,
  avatar_url text,
  created_at timestamptz,
  subscriber_count integer,
  is_subscribed boolean
)
language sql stable security definer set search_path = '' rows 50
as $$
  select c.id, c.name, c.description, c.avatar_url, c.created_at, public.shown_member_count(c), public.is_conv_member(c.id)
  from public.conversations c
  where c.is_public and c.type = 'channel' and public.is_open_to_all(c)
    and (public_channels.before is null or c.created_at < public_channels.before)
  order by c.created_at desc limit least(lim, 100)
$$;
comment on function public.public_channels(integer, timestamptz) is
  'The directory, newest first. People outside a channel read nothing else of it.';
grant execute on function public.public_channels(integer, timestamptz) to authenticated;

-- Shared media

create index messages_media on public.messages (
  conversation_id, (case media_type when 'file' then 'file' when 'audio' then 'voice' else 'media' end), created_at desc
) where media_type in ('image', 'video', 'file', 'audio');
create index messages_links on public.messages (conversation_id, created_at desc) where content ~* 'https?://';

create function public.shared_media(p_conversation uuid, p_kind text, p_before timestamptz, p_limit integer)
returns setof public.messages
language plpgsql stable security definer set search_path = ''
as $$
begin
  if not public.is_conv_member(p_conversation) then
    return;
  end if;
  -- Each of the two conditions is that of its index, word for word.
  return query execute format(
    $query$
      select m.* from public.messages m
      where m.conversation_id = $1 and %s and m.created_at < $3
        and not m.view_once and not m.is_system and (m.expires_at is null or m.expires_at > now())
        and not exists (select from public.message_hides h where h.user_id = $5 and h.message_id = m.id)
      order by m.created_at desc limit $4
    $query$,
    case p_kind
      when 'link' then $is$m.content ~* 'https?://' and (m.media_type is null or m.media_type in ('image', 'video', 'file'))$is$
      else $is$m.media_type in ('image', 'video', 'file', 'audio')
        and case m.media_type when 'file' then 'file' when 'audio' then 'voice' else 'media' end = $2
        and ($2 <> 'media' or m.media_url is not null)$is$
    end
  ) using p_conversation, p_kind, coalesce(p_before, 'infinity'), p_limit, auth.uid();
end $$;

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
  from public.shared_media(p_conversation, p_kind, p_before, least(p_limit, 200)) m
  order by m.created_at desc
$$;
comment on function public.shared_media_items(uuid, text, timestamptz, integer) is
  'Media, files, links or voice messages of a chat, newest first.';
grant execute on function public.shared_media_items(uuid, text, timestamptz, integer) to authenticated;

create function public.shared_media_months(p_conversation uuid, p_kind text, p_offset_min integer default 0)
returns table (month text, items integer)
language sql stable security definer set search_path = '' rows 12
as $$
  select to_char((m.created_at at time zone 'UTC') + make_interval(mins => p_offset_min), 'YYYY-MM'), count(*)::integer
  from public.shared_media(p_conversation, p_kind, null, null) m
  group by 1 order by 1 desc
$$;
comment on function public.shared_media_months(uuid, text, integer) is 'How much each month holds, in the reader''s time.';
grant execute on function public.shared_media_months(uuid, text, integer) to authenticated;
