-- Notifications for phones and browsers on which the app isn't open. What happened is queued here; the function
-- "push" takes it, and only then is it worked out who wants to hear of it.

create table public.pushes (
  id bigint generated always as identity primary key,
  message_id uuid references public.messages on delete cascade,
  -- Or a note for one person, as the function sends it.
  user_id uuid references public.users on delete cascade,
  note jsonb,
  created_at timestamptz not null default clock_timestamp(),
  check (num_nonnulls(message_id, user_id) = 1)
);
comment on table public.pushes is 'Something that phones haven''t been told yet.';
create index on public.pushes (message_id);
create index on public.pushes (user_id);
alter table public.pushes enable row level security;

create function public.queue_push(p_message uuid, p_user uuid default null, p_note jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  -- Where nobody has a phone or browser to tell, a message costs nothing more.
  if exists (select from public.push_tokens t where p_user is null or t.user_id = p_user) then
    insert into public.pushes (message_id, user_id, note) values (p_message, p_user, p_note);
    perform pg_notify('pushes', '');
  end if;
end $$;

create function public.push_message() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.queue_push(new.id);
  return null;
end $$;
create trigger push_message after insert on public.messages
  for each row when (
    new.sender_id is not null and not new.is_system
    -- Of calls, only a missed one is news.
    and (new.media_type is distinct from 'call' or new.subtype = 'missed')
  ) execute function public.push_message();

create function public.push_activity() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  kind text := split_part(new.kind, ':', 1);
  actor text := split_part(new.kind, ':', 2);
  hidden boolean := (select hide_notification_preview from public.users where id = new.user_id);
begin
  perform public.queue_push(null, new.user_id, jsonb_build_object(
    'title', case when hidden then 'Vantiro' else new.title end,
    'body', case when hidden then 'New activity' else new.body end,
    'tag', new.kind || coalesce(':' || new.message_id, ''),
    'logId', new.id,
    'data', case when kind = 'reaction' then jsonb_build_object('kind', kind, 'conversationId', new.conversation_id)
      else jsonb_build_object('kind', kind, 'userId', actor) end));
  return null;
end $$;
create trigger push_activity after insert on public.notification_log
  for each row execute function public.push_activity();

create function public.push_reminder() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.queue_push(null, new.user_id, jsonb_build_object(
    'title', '⏰ Reminder', 'body', new.title, 'tag', 'reminder:' || new.id, 'asked', true,
    'data', jsonb_build_object('url', '/reminders')));
  return null;
end $$;
create trigger push_reminder after update of fired_at on public.user_reminders
  for each row when (new.fired_at is not null) execute function public.push_reminder();

-- Who wants to hear of it

create function public.local_time(p_timezone text) returns timestamp
language plpgsql stable set search_path = ''
as $$
begin
  return now() at time zone coalesce(p_timezone, 'UTC');
exception when invalid_parameter_value then
  return now() at time zone 'UTC';
end $$;
comment on function public.local_time(text) is 'The clock on somebody''s wall. A zone that nobody knows counts as UTC.';

create function public.wants_quiet(person public.users) returns boolean
language sql stable security definer set search_path = ''
as $$
  select coalesce(person.snooze_until > now(), false)
    or exists (
      select from public.snooze_records s
      where s.user_id = person.id and s.resource_kind = 'all' and s.snoozed_until > now()
    )
    or person.notify_silent_on_dnd and coalesce(case
      when person.dnd_start_minute <= person.dnd_end_minute
        then minute >= person.dnd_start_minute and minute < person.dnd_end_minute
      else minute >= person.dnd_start_minute or minute < person.dnd_end_minute
    end and person.dnd_start_minute is not null and person.dnd_end_minute is not null, false)
  from (
    select extract(hour from clock) * 60 + extract(minute from clock) as minute
    from public.local_time(person.timezone) clock
  ) as today;
$$;
comment on function public.wants_quiet(public.users) is 'Snoozed, or within the quiet hours of their own day.';

create function public.is_kept_by_call(person public.users) returns boolean
language sql stable set search_path = ''
as $$ select not person.notify_during_call and coalesce(person.in_call_until > now(), false) $$;
comment on function public.is_kept_by_call(public.users) is 'In a call, and not to be disturbed there by anybody.';

create function public.holds_word(p_text text, p_words text[]) returns boolean
language sql immutable set search_path = ''
as $$
  -- This runs for each member of a chat, with text and words of anybody's choosing: all three lengths are bounded.
  with beginning as materialized (select lower(left(p_text, 4000)) as text)
  select exists (
    select from beginning, unnest(p_words[:200]) word
    where btrim(word) <> '' and position(lower(left(btrim(word), 50)) in beginning.text) > 0
  );
$$;

create function public.unread_messages(member public.conv_members, p_until timestamptz) returns setof public.messages
language sql stable security definer set search_path = ''
as $$
  select * from public.messages
  where conversation_id = member.conversation_id and created_at <= p_until
    and created_at > greatest(coalesce(member.seen_at, member.joined_at), member.cleared_at)
    and sender_id is distinct from member.user_id and not is_system
  order by created_at desc limit 100;
$$;
comment on function public.unread_messages(public.conv_members, timestamptz) is 'The newest hundred up to a time.';

create function public.count_unread(member public.conv_members, p_until timestamptz) returns text
language sql stable security definer set search_path = ''
as $$
  select case count(*) when 0 then 'New messages' when 1 then '1 new message' when 100 then '99+ new messages'
    else count(*) || ' new messages' end
  from public.unread_messages(member, p_until);
$$;

create function public.unread_to_sum_up(member public.conv_members, p_until timestamptz) returns text
language sql stable security definer set search_path = ''
as $$
  -- Now and then as they pile up: each summary costs the operator money.
  select case when count(*) in (3, 10, 25, 50) then string_agg(
    coalesce(public.name_for(member.user_id, sender), 'Someone') || ': '
      || case when m.media_type is null then left(m.content, 300) else public.message_preview(m) end,
    E'\n' order by m.created_at) end
  from public.unread_messages(member, p_until) m join public.users sender on sender.id = m.sender_id;
$$;

-- An app that runs decides by the same rules, in lib/chat/bannerRules.ts.
create function public.message_notes(p_message uuid) returns table (user_id uuid, note jsonb)
language sql stable security definer set search_path = ''
as $$
  select member.user_id, jsonb_strip_nulls(jsonb_build_object(
    'title', case
      when not shows.sender then 'New message'
      when chat.type <> 'dm' and chat.name <> '' then shows.name || ' in ' || chat.name
      else shows.name end,
    'body', case
      when person.notify_bundle_count_only then public.count_unread(member, message.created_at)
      when shows.text then public.message_preview(message) else 'New message' end,
    'unread', case
      when person.notify_smart_summary and person.ai_features_enabled and shows.text and shows.sender
        and not person.notify_bundle_count_only
      then public.unread_to_sum_up(member, message.created_at) end,
    -- The app's own notification has the same tag, so that a phone shows one of the two.
    'tag', case when person.notify_bundle_count_only then 'conv:' || chat.id else 'msg:' || message.id end,
    'icon', case when shows.sender and person.notify_show_avatar and known.name <> '' then sender.avatar_url end,
    'silent', message.client_metadata -> 'silent',
    'category', case when person.notify_inline_reply and not fact.locked and (
      member.role = 'admin' or chat.type = 'dm'
      or chat.type = 'group' and not chat.admins_only_post and not chat.announce_only
    ) then 'message' end,
    'data', jsonb_build_object(
      'conversationId', chat.id, 'otherUserId', case when chat.type = 'dm' then sender.id::text else '' end)
  ))
  from public.messages message
  join public.conversations chat on chat.id = message.conversation_id
  join public.users sender on sender.id = message.sender_id
  join public.conv_members member on member.conversation_id = chat.id and member.user_id <> sender.id
  join public.users person on person.id = member.user_id
  cross join lateral (
    select
      public.holds_word(message.content, person.notify_priority_keywords) as urgent,
      coalesce(member.last_mention_at = message.created_at, false)
        or public.holds_word(message.content, person.notify_mention_keywords) as mentioned,
      exists (
        select from public.user_priority_senders p where p.user_id = person.id and p.sender_id = sender.id
      ) as favoured,
      exists (
        select from public.user_pin_codes p where p.user_id = person.id and p.conversation_id = chat.id
      ) as locked,
      exists (
        select from public.messages mine where mine.id = message.reply_to_id and mine.sender_id = person.id
      ) as answered,
      chat.type in ('group', 'channel') as crowded
  ) as fact
  cross join lateral (select public.name_for(person.id, sender)) as known (name)
  cross join lateral (
    select
      coalesce(known.name, 'Someone') as name,
      not person.hide_notification_preview and not fact.locked and person.notify_show_sender_name as sender,
      not person.hide_notification_preview and not fact.locked and person.notify_show_message_text as text
  ) as shows
  where message.id = p_message
    and exists (select from public.push_tokens t where t.user_id = person.id)
    and not public.are_blocked(person.id, sender.id)
    and not public.is_kept_by_call(person)
    -- Read already, on a phone that was quicker.
    and (member.seen_at is null or member.seen_at < message.created_at)
    -- Favoured people pass mutes, snoozes and quiet hours.
    and (fact.favoured or not (
      coalesce(member.muted_until > now(), false)
      or public.wants_quiet(person)
      or exists (
        select from public.snooze_records s
        where s.user_id = person.id and s.resource_kind = 'conversation' and s.resource_id = chat.id
          and s.snoozed_until > now()
      )
    ))
    and (fact.urgent or fact.favoured or not (
      public.holds_word(message.content, string_to_array(person.muted_keywords, ','))
      or person.notify_only_priority_senders
      or person.silence_unknown_senders and chat.type = 'dm' and not public.is_contact(person.id, sender.id)
      or not fact.mentioned and (
        person.notify_weekdays_only and extract(isodow from public.local_time(person.timezone)) > 5
        or fact.crowded and (
          person.notify_mentions_only
          or person.notify_replies_only and not fact.answered
          or chat.type = 'group' and person.group_default_notify <> 'all'
          or chat.type = 'channel' and person.channel_default_notify <> 'all'
        )
      )
      or fact.crowded and fact.mentioned and 'muted' =
        case chat.type when 'group' then person.group_default_notify else person.channel_default_notify end
    ))
    and not (person.notify_first_message_only and exists (
      select from public.messages before
      where before.conversation_id = chat.id and before.created_at < message.created_at
        and before.created_at > coalesce(member.seen_at, member.joined_at)
        and before.sender_id is distinct from person.id and not before.is_system
    ));
$$;
comment on function public.message_notes(uuid) is 'What to tell whom about a message, by each member''s own settings.';

create function public.take_pushes(p_limit integer default 1000) returns table (note jsonb, tokens text[])
language plpgsql security definer set search_path = ''
as $$
begin
  return query
  with taken as (
    delete from public.pushes
    where id in (select id from public.pushes order by id limit p_limit for update skip locked)
    returning *
  ), notes as (
    -- After an hour without a sender, what is left would only confuse.
    select t.id, n.user_id, n.note from taken t cross join lateral public.message_notes(t.message_id) n
    where t.created_at > now() - interval '1 hour'
    union all
    select t.id, t.user_id, t.note from taken t join public.users u on u.id = t.user_id
    left join public.notif_prefs wants on wants.user_id = u.id
    where t.created_at > now() - interval '1 hour'
      and (t.note ? 'asked' or not (public.wants_quiet(u) or public.is_kept_by_call(u)))
      and coalesce(case t.note #>> '{data,kind}'
        when 'nudges' then wants.nudges when 'marketing' then wants.marketing
      end, true)
  )
  select n.note - 'asked' || jsonb_strip_nulls(jsonb_build_object('priority', nullif(u.push_priority, 'default'))),
    array_agg(p.token::text)
  from notes n join public.push_tokens p on p.user_id = n.user_id join public.users u on u.id = n.user_id
  -- A suspended account may read nothing, also not on its lock screen.
  where not exists (
    select from public.user_bans b
    where b.user_id = u.id and b.conversation_id is null and (b.expires_at is null or b.expires_at > now())
  )
  group by n.id, u.id, n.note
  order by n.id;
end $$;
comment on function public.take_pushes(integer) is 'Empties the queue: each note with the phones and browsers it is for.';
grant execute on function public.take_pushes(integer) to service_role;
