-- What the list of chats needs beside its rows, in few requests.

create function public.my_chat_notes() returns jsonb
language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'aliases', (
      select coalesce(jsonb_object_agg(conversation_id, btrim(alias)), '{}') from public.conv_user_state
      where user_id = auth.uid() and btrim(alias) <> ''),
    'labels', array(
      select jsonb_build_object('id', id, 'name', name, 'color', color, 'position', position, 'created_at', created_at)
      from public.user_custom_labels where user_id = auth.uid() order by position, created_at),
    'links', (
      select coalesce(jsonb_object_agg(conversation_id, labels), '{}') from (
        select conversation_id, array_agg(label_id order by label_id) as labels from public.chat_label_links
        where user_id = auth.uid() group by conversation_id
      ) linked),
    'locked', array(select conversation_id from public.user_pin_codes where user_id = auth.uid()),
    'priority', array(select sender_id from public.user_priority_senders where user_id = auth.uid())
  )
$$;
comment on function public.my_chat_notes() is 'The caller''s nicknames, labels, locked chats and priority people.';
grant execute on function public.my_chat_notes() to authenticated;

create function public.newest_is_system(mine public.my_conv_members) returns boolean
language plpgsql stable security definer set search_path = ''
as $$
begin
  return (
    select m.is_system from public.messages m
    where m.conversation_id = mine.conversation_id and public.is_conv_member(mine.conversation_id)
    order by m.created_at desc limit 1
  );
end $$;
comment on function public.newest_is_system(public.my_conv_members) is
  'Read as a column: whether a chat''s newest message is a line of the app, which names no sender.';
grant execute on function public.newest_is_system(public.my_conv_members) to authenticated;

create function public.chat_list_state() returns table (
  conversation_id uuid,
  unread_count integer,
  reaction_count integer,
  reaction_emoji text,
  preview_hidden boolean,
  visible_preview text,
  removed boolean,
  -- What runs in it now: 'voice' or 'stream'.
  live text,
  -- The newest message that was there when this was counted: a list adds what arrives live after it, and nothing twice.
  counted_to timestamptz
)
-- The planner takes every chat for one of middling length, and would read a long one whole.
language sql stable security definer set search_path = '' set enable_bitmapscan = off rows 100
as $$
  select
    m.conversation_id,
    case when c.last_message_at > read.mark then (
      -- A row shows "999+" from a thousand on, so only the newest ones are looked at.
      select least(count(*), 1000)::integer from (
        select x.id, x.sender_id, x.expires_at from public.messages x
        where x.conversation_id = c.id and x.created_at > read.mark order by x.created_at desc limit 2000
      ) x
      where x.sender_id is distinct from m.user_id and (x.expires_at is null or x.expires_at > now())
        and not exists (select from public.message_hides h where h.user_id = m.user_id and h.message_id = x.id)
    ) else 0 end,
    reacted.times,
    reacted.emoji,
    c.last_message_at is distinct from newest.created_at,
    case when c.last_message_at is distinct from newest.created_at then public.message_preview(newest) end,
    m.removed_at is not null and (c.last_message_at is null or c.last_message_at <= m.removed_at),
    (
      select case when s.status = 'live' then 'stream' else 'voice' end
      from public.voice_rooms r left join public.live_streams s on s.id = r.id
      where r.conversation_id = c.id and r.ended_at is null
    ),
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
