-- Polls, checklists, live locations, scheduled messages, reminders and snoozes.

-- Tables: polls and checklists

create table public.polls (
  id uuid primary key default gen_random_uuid(),
  message_id uuid not null unique references public.messages on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  creator_id uuid not null references public.users on delete cascade,
  question text not null,
  is_quiz boolean not null default false,
  allow_multi boolean not null default false,
  allow_revote boolean not null default true,
  allow_add_options boolean not null default false,
  is_anonymous boolean not null default false,
  hide_results boolean not null default false,
  closes_at timestamptz,
  closed_at timestamptz,
  -- Moved by every change of the poll, its options or votes: open cards read the poll again.
  updated_at timestamptz not null default clock_timestamp(),
  -- The answer of a quiz. No foreign key: options must have one way to their poll only.
  correct_option_id uuid,
  explanation public.note_text
);
comment on table public.polls is 'A poll or quiz, shown by its message.';
create index on public.polls (creator_id);
create index on public.polls (conversation_id);
create index on public.polls (closes_at) where closed_at is null and closes_at is not null;

create table public.poll_options (
  id uuid primary key default gen_random_uuid(),
  poll_id uuid not null references public.polls on delete cascade,
  text text not null,
  position integer not null,
  added_by uuid references public.users on delete set null,
  unique (poll_id, position)
);
comment on table public.poll_options is 'Something to choose in a poll.';
create index on public.poll_options (added_by) where added_by is not null;

create table public.poll_votes (
  -- Its own key: one made of poll and option would be a second way between those two.
  id bigint generated always as identity primary key,
  poll_id uuid not null references public.polls on delete cascade,
  option_id uuid not null references public.poll_options on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  voted_at timestamptz not null default clock_timestamp(),
  unique (poll_id, option_id, user_id)
);
comment on table public.poll_votes is 'Somebody chose an option.';
create index on public.poll_votes (option_id);
create index on public.poll_votes (user_id);

create table public.checklists (
  id uuid primary key default gen_random_uuid(),
  message_id uuid not null unique references public.messages on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  creator_id uuid not null references public.users on delete cascade,
  title text not null,
  others_can_tick boolean not null default true,
  others_can_add boolean not null default false,
  -- Moved by every change of an item: open cards read the list again.
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.checklists is 'A list to tick off together, shown by its message.';
create index on public.checklists (creator_id);
create index on public.checklists (conversation_id);

create table public.checklist_items (
  id uuid primary key default gen_random_uuid(),
  checklist_id uuid not null references public.checklists on delete cascade,
  text text not null,
  position integer not null,
  done_at timestamptz,
  done_by uuid references public.users on delete set null
);
comment on table public.checklist_items is 'One thing on a checklist. Read and changed through functions only.';
create index on public.checklist_items (done_by) where done_by is not null;
create index on public.checklist_items (checklist_id, position);

-- Tables: places and times

create table public.live_location_shares (
  id uuid primary key default gen_random_uuid(),
  sharer_id uuid not null default auth.uid() references public.users on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  started_at timestamptz not null default clock_timestamp(),
  expires_at public.moment not null,
  current_lat double precision check (current_lat between -90 and 90),
  current_lng double precision check (current_lng between -180 and 180),
  last_update_at public.moment
);
comment on table public.live_location_shares is 'Somebody shows a chat where they are, for a while.';
create index on public.live_location_shares (conversation_id, started_at desc);
create index on public.live_location_shares (sharer_id, expires_at);
create index on public.live_location_shares (expires_at) where current_lat is not null or current_lng is not null;

create table public.scheduled_messages (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations on delete cascade,
  sender_id uuid not null default auth.uid() references public.users on delete cascade,
  content public.long_text,
  media_url public.media_address,
  media_type public.short_text,
  media_name public.note_text,
  reply_to_id uuid references public.messages on delete set null,
  scheduled_for public.moment not null check (isfinite(scheduled_for)),
  repeat text check (repeat in ('daily', 'weekly', 'monthly')),
  repeat_tz public.short_text,
  -- What repeated times are counted from: the 31st stays the 31st after a shorter month.
  repeat_anchor timestamptz,
  hold_reason text check (hold_reason in ('paused', 'cannot_post', 'failed', 'suspended'))
);
comment on table public.scheduled_messages is 'A message that waits for its time.';
-- Counts as much as the message that it becomes.
alter table public.scheduled_messages alter content set storage external;
create index on public.scheduled_messages (scheduled_for) where hold_reason is null;
create index on public.scheduled_messages (sender_id, conversation_id, scheduled_for);
create index on public.scheduled_messages (conversation_id);
create index on public.scheduled_messages (reply_to_id) where reply_to_id is not null;

create table public.user_reminders (
  id uuid primary key default public.new_id(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  title text not null check (char_length(title) <= 500),
  due_at public.moment not null,
  -- Given by the job, or marked done by hand; only the job sets fired_at, and only then somebody is told.
  notified_at public.moment,
  fired_at timestamptz,
  target_kind text check (target_kind in ('message', 'voice_chat', 'recurring')),
  target_id uuid,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.user_reminders is 'Somebody wants to be reminded once.';
create index on public.user_reminders (user_id, due_at);
create index on public.user_reminders (due_at) where notified_at is null;

create table public.recurring_reminders (
  id uuid primary key default public.new_id(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  title text not null check (char_length(title) <= 500),
  rrule text not null check (
    rrule ~ '^FREQ=(DAILY|WEEKLY|MONTHLY)(;BYDAY=(MO|TU|WE|TH|FR|SA|SU)(,(MO|TU|WE|TH|FR|SA|SU)){0,6})?$'
  ),
  tz public.short_text not null default 'UTC',
  anchor_at public.moment,
  next_fire_at public.moment,
  last_fired_at timestamptz,
  enabled boolean not null default true,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.recurring_reminders is 'Somebody wants to be reminded again and again.';
create index on public.recurring_reminders (user_id, created_at desc);
create index on public.recurring_reminders (next_fire_at) where enabled;

create table public.snooze_records (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  resource_kind public.short_text not null,
  resource_id uuid,
  snoozed_until public.moment not null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.snooze_records is 'No notifications of one chat, or of anything, until a time.';
create index on public.snooze_records (user_id, resource_kind, resource_id, snoozed_until);

-- Rules

alter table public.polls enable row level security;
alter table public.poll_options enable row level security;
alter table public.poll_votes enable row level security;
alter table public.checklists enable row level security;
alter table public.checklist_items enable row level security;
alter table public.live_location_shares enable row level security;
alter table public.scheduled_messages enable row level security;
alter table public.user_reminders enable row level security;
alter table public.recurring_reminders enable row level security;
alter table public.snooze_records enable row level security;

-- The answer of a quiz and its explanation come through get_poll_views, to those who have answered.
grant select (
  id, message_id, conversation_id, creator_id, question, is_quiz, allow_multi, allow_revote, allow_add_options,
  is_anonymous, hide_results, closes_at, closed_at, updated_at
) on public.polls to authenticated;
create policy "members read" on public.polls for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));

grant select on public.poll_options to authenticated;
create policy "members read" on public.poll_options for select to authenticated
  using (exists (select from public.polls p where p.id = poll_id));

-- Other people's votes are counted by get_poll_views, which knows what may be shown.
grant select on public.poll_votes to authenticated;
create policy "own" on public.poll_votes for select to authenticated using (user_id = (select auth.uid()));

grant select on public.checklists to authenticated;
create policy "members read" on public.checklists for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));

grant select, insert (sharer_id, conversation_id, expires_at, current_lat, current_lng),
  update (expires_at, current_lat, current_lng, last_update_at) on public.live_location_shares to authenticated;
create policy "members read" on public.live_location_shares for select to authenticated
  using (
    conversation_id in (select conversation_id from public.my_conversations())
    and not public.are_blocked(sharer_id, (select auth.uid()))
  );
create policy "members share" on public.live_location_shares for insert to authenticated
  with check (sharer_id = (select auth.uid()) and public.can_post(conversation_id));
create policy "move or stop own" on public.live_location_shares for update to authenticated
  using (sharer_id = (select auth.uid()))
  with check (sharer_id = (select auth.uid()) and (expires_at <= now() or public.takes_part(conversation_id)));

grant select, delete,
  insert (
    id, conversation_id, sender_id, content, media_url, media_type, media_name, reply_to_id, scheduled_for, repeat,
    repeat_tz
  ),
  update (content, media_url, media_type, media_name, reply_to_id, scheduled_for, repeat, repeat_tz, hold_reason)
  on public.scheduled_messages to authenticated;
create policy "own" on public.scheduled_messages to authenticated
  using (sender_id = (select auth.uid()))
  with check (
    sender_id = (select auth.uid()) and conversation_id in (select conversation_id from public.my_conversations())
  );

grant select, delete, insert (id, user_id, title, due_at, target_kind, target_id), update (title, due_at, notified_at)
  on public.user_reminders to authenticated;
create policy "own" on public.user_reminders to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select, delete, insert (id, user_id, title, rrule, tz, anchor_at, next_fire_at), update (title, enabled)
  on public.recurring_reminders to authenticated;
create policy "own" on public.recurring_reminders to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select, delete, insert (user_id, resource_kind, resource_id, snoozed_until)
  on public.snooze_records to authenticated;
create policy "own" on public.snooze_records to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Functions: polls

create function public.post_as_me(conversation uuid, words text, message uuid default null) returns uuid
language sql volatile security definer set search_path = ''
as $$
  insert into public.messages (id, conversation_id, sender_id, content)
  values (coalesce(message, gen_random_uuid()), conversation, auth.uid(), words) returning id
$$;
comment on function public.post_as_me(uuid, text, uuid) is
  'The message that carries a poll, checklist or paid post. Under an id of the sender''s, a second try is a duplicate.';

create function public.texts(list text[]) returns text[]
language sql immutable set search_path = ''
as $$
  select coalesce(array_agg(btrim(item) order by place), '{}')
  from unnest(list) with ordinality as given (item, place) where btrim(item) <> ''
$$;
comment on function public.texts(text[]) is 'The items trimmed, without empty ones.';

create function public.send_poll(
  p_conversation_id uuid, p_question text, p_options text[], p_settings jsonb default '{}', p_message_id uuid default null
) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  options text[] := public.texts(p_options);
  quiz boolean := coalesce((p_settings ->> 'quiz')::boolean, false);
  correct integer := (p_settings ->> 'correct_index')::integer;
  closing timestamptz := (p_settings ->> 'closes_at')::timestamptz;
  partner_allows boolean;
  poll public.polls;
begin
  if coalesce(btrim(p_question), '') = '' or char_length(p_question) > 1000 then
    raise exception 'Ask a question first.' using errcode = 'check_violation';
  end if;
  if cardinality(options) not between 2 and 12 then
    raise exception 'A poll needs 2 to 12 options.' using errcode = 'check_violation';
  end if;
  if quiz and (correct is null or correct not between 0 and cardinality(options) - 1) then
    raise exception 'Mark the correct answer.' using errcode = 'check_violation';
  end if;
  if closing <= now() then
    raise exception 'The closing time has passed.' using errcode = 'check_violation';
  end if;
  select u.allow_polls_in_dms into partner_allows
    from public.conversations c join public.conv_members m on m.conversation_id = c.id
    join public.users u on u.id = m.user_id
    where c.id = p_conversation_id and c.type = 'dm' and u.id <> auth.uid();
  if not partner_allows then
    raise exception 'This person doesn''t accept polls.' using errcode = 'insufficient_privilege';
  end if;

  insert into public.polls (
    message_id, conversation_id, creator_id, question, is_quiz, allow_multi, allow_revote, allow_add_options,
    is_anonymous, hide_results, closes_at, explanation
  ) values (
    public.post_as_me(p_conversation_id, '📊 ' || btrim(p_question), p_message_id), p_conversation_id, auth.uid(),
    btrim(p_question), quiz,
    not quiz and coalesce((p_settings ->> 'multi')::boolean, false),
    not quiz and coalesce((p_settings ->> 'revote')::boolean, true),
    not quiz and coalesce((p_settings ->> 'add_options')::boolean, false),
    coalesce((p_settings ->> 'anonymous')::boolean, false),
    coalesce((p_settings ->> 'hide_results')::boolean, false),
    closing,
    case when quiz then nullif(btrim(p_settings ->> 'explanation'), '') end
  ) returning * into poll;
  insert into public.poll_options (poll_id, text, position)
    select poll.id, left(item, 200), place - 1 from unnest(options) with ordinality as given (item, place);
  if quiz then
    update public.polls set correct_option_id = (
      select o.id from public.poll_options o where o.poll_id = poll.id and o.position = correct
    ) where id = poll.id;
  end if;
  return jsonb_build_object('message_id', poll.message_id, 'poll_id', poll.id);
end $$;
grant execute on function public.send_poll(uuid, text, text[], jsonb, uuid) to authenticated;

create function public.is_poll_closed(poll public.polls) returns boolean
language sql stable set search_path = ''
as $$ select poll.closed_at is not null or coalesce(poll.closes_at <= now(), false) $$;

create function public.poll_view(poll public.polls) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object(
    'id', poll.id, 'question', poll.question, 'creator_id', poll.creator_id,
    'options', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', o.id, 'text', o.text, 'position', o.position, 'added_by', o.added_by,
        'votes', case when state.visible then (select count(*) from public.poll_votes v where v.option_id = o.id) end,
        'voters', case when state.visible and not poll.is_anonymous then (
          select coalesce(jsonb_agg(jsonb_build_object(
            'id', voter.id, 'name', voter.name, 'avatar_url', voter.avatar_url
          )), '[]')
          from (
            select u.id, coalesce(known.name, 'Someone') as name, case when known.name <> '' then u.avatar_url end as avatar_url
            from public.poll_votes v join public.users u on u.id = v.user_id
            cross join lateral (select public.name_for(auth.uid(), u)) as known (name)
            where v.option_id = o.id order by v.voted_at desc limit 50
          ) voter
        ) end
      ) order by o.position), '[]')
      from public.poll_options o where o.poll_id = poll.id
    ),
    'my_option_ids', to_jsonb(state.mine),
    'total_voters', (select count(distinct v.user_id) from public.poll_votes v where v.poll_id = poll.id),
    'closed', state.closed, 'closed_at', poll.closed_at, 'closes_at', poll.closes_at,
    'is_quiz', poll.is_quiz,
    'correct_option_id', case when state.closed or state.mine <> '{}' then poll.correct_option_id end,
    'explanation', case when state.closed or state.mine <> '{}' then poll.explanation end,
    'allow_multi', poll.allow_multi, 'allow_revote', poll.allow_revote, 'allow_add_options', poll.allow_add_options,
    'is_anonymous', poll.is_anonymous, 'hide_results', poll.hide_results, 'results_visible', state.visible
  )
  from (
    select public.is_poll_closed(poll) as closed,
      not poll.hide_results or poll.creator_id = auth.uid() or public.is_poll_closed(poll) as visible,
      array(
        select v.option_id from public.poll_votes v where v.poll_id = poll.id and v.user_id = auth.uid() order by v.id
      ) as mine
  ) state
$$;
comment on function public.poll_view(public.polls) is 'A poll as the caller may see it now.';

create function public.get_poll_views(p_poll_ids uuid[]) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select coalesce(jsonb_agg(public.poll_view(p)), '[]')
  from public.polls p
  where p.id = any (p_poll_ids) and p.conversation_id in (select conversation_id from public.my_conversations())
$$;
grant execute on function public.get_poll_views(uuid[]) to authenticated;

create function public.open_poll(p_poll_id uuid) returns public.polls
language plpgsql security definer set search_path = ''
as $$
declare
  poll public.polls;
begin
  -- The lock lets votes that come at the same moment take turns.
  select * into poll from public.polls where id = p_poll_id and public.takes_part(conversation_id) for update;
  if poll.id is null then
    raise exception 'This poll is gone.';
  end if;
  if public.is_poll_closed(poll) then
    raise exception 'This poll is closed.' using errcode = 'insufficient_privilege';
  end if;
  return poll;
end $$;

create function public.touch_poll(p_poll_id uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  poll public.polls;
begin
  update public.polls set updated_at = clock_timestamp() where id = p_poll_id returning * into poll;
  return public.poll_view(poll);
end $$;
comment on function public.touch_poll(uuid) is 'Tells open cards that the poll changed, and returns it.';

create function public.vote_poll(p_poll_id uuid, p_option_ids uuid[]) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  poll public.polls := public.open_poll(p_poll_id);
  chosen uuid[] := array(select distinct id from unnest(p_option_ids) as id);
  before uuid[] := array(select v.option_id from public.poll_votes v where v.poll_id = p_poll_id and v.user_id = auth.uid());
begin
  if cardinality(chosen) > 1 and not poll.allow_multi then
    raise exception 'Choose one option.' using errcode = 'check_violation';
  end if;
  if cardinality(chosen) <> (
    select count(*) from public.poll_options o where o.poll_id = p_poll_id and o.id = any (chosen)
  ) then
    raise exception 'This option is gone.' using errcode = 'check_violation';
  end if;
  if before <@ chosen and chosen <@ before then
    return public.poll_view(poll);
  end if;
  if before <> '{}' and (poll.is_quiz or not poll.allow_revote) then
    raise exception 'Votes can''t be changed in this poll.' using errcode = 'insufficient_privilege';
  end if;
  delete from public.poll_votes where poll_id = p_poll_id and user_id = auth.uid() and option_id <> all (chosen);
  insert into public.poll_votes (poll_id, option_id, user_id)
    select p_poll_id, id, auth.uid() from unnest(chosen) as id on conflict do nothing;
  -- This request can still be rolled back, so a quiz tells its answer only to the next.
  return public.touch_poll(p_poll_id) || '{"correct_option_id": null, "explanation": null}';
end $$;
comment on function public.vote_poll(uuid, uuid[]) is 'Sets the caller''s whole choice; an empty one takes the vote back.';
grant execute on function public.vote_poll(uuid, uuid[]) to authenticated;

create function public.close_poll(p_poll_id uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
begin
  update public.polls set closed_at = coalesce(closed_at, clock_timestamp())
    where id = p_poll_id and creator_id = auth.uid() and public.is_conv_member(conversation_id);
  if not found then
    raise exception 'Only who made the poll can close it.' using errcode = 'insufficient_privilege';
  end if;
  return public.touch_poll(p_poll_id);
end $$;
grant execute on function public.close_poll(uuid) to authenticated;

create function public.add_poll_option(p_poll_id uuid, p_text text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  poll public.polls := public.open_poll(p_poll_id);
  many integer;
  last_place integer;
begin
  if poll.is_quiz or not (poll.allow_add_options or poll.creator_id = auth.uid()) then
    raise exception 'Options can''t be added to this poll.' using errcode = 'insufficient_privilege';
  end if;
  if coalesce(btrim(p_text), '') = '' then
    raise exception 'Type the option first.' using errcode = 'check_violation';
  end if;
  if exists (select from public.poll_options where poll_id = p_poll_id and lower(text) = lower(btrim(p_text))) then
    raise exception 'Each option must be different.' using errcode = 'check_violation';
  end if;
  select count(*), max(position) into many, last_place from public.poll_options where poll_id = p_poll_id;
  if many >= 12 then
    raise exception 'A poll has 12 options at most.' using errcode = 'check_violation';
  end if;
  insert into public.poll_options (poll_id, text, position, added_by)
    values (p_poll_id, left(btrim(p_text), 200), last_place + 1, auth.uid());
  return public.touch_poll(p_poll_id);
end $$;
grant execute on function public.add_poll_option(uuid, text) to authenticated;

-- Functions: checklists

create function public.send_checklist(
  p_conversation_id uuid, p_title text, p_items text[], p_settings jsonb default '{}', p_message_id uuid default null
) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  items text[] := public.texts(p_items);
  list public.checklists;
begin
  if coalesce(btrim(p_title), '') = '' or char_length(p_title) > 1000 then
    raise exception 'Give the checklist a title.' using errcode = 'check_violation';
  end if;
  if cardinality(items) not between 1 and 30 then
    raise exception 'A checklist needs 1 to 30 items.' using errcode = 'check_violation';
  end if;
  insert into public.checklists (message_id, conversation_id, creator_id, title, others_can_tick, others_can_add)
    values (
      public.post_as_me(p_conversation_id, '☑️ ' || btrim(p_title), p_message_id), p_conversation_id, auth.uid(),
      btrim(p_title),
      coalesce((p_settings ->> 'others_can_tick')::boolean, true),
      coalesce((p_settings ->> 'others_can_add')::boolean, false)
    ) returning * into list;
  insert into public.checklist_items (checklist_id, text, position)
    select list.id, left(item, 200), place - 1 from unnest(items) with ordinality as given (item, place);
  return jsonb_build_object('message_id', list.message_id);
end $$;
grant execute on function public.send_checklist(uuid, text, text[], jsonb, uuid) to authenticated;

create function public.checklist_view(list public.checklists) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object(
    'id', list.id, 'message_id', list.message_id, 'title', list.title,
    'can_tick', list.others_can_tick or list.creator_id = auth.uid(),
    'can_add', list.others_can_add or list.creator_id = auth.uid(),
    'items', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', i.id, 'text', i.text, 'position', i.position, 'done_at', i.done_at,
        'done_by', case when u.id is not null then jsonb_build_object(
          'id', u.id, 'name', known.name, 'avatar_url', case when known.name <> '' then u.avatar_url end
        ) end
      ) order by i.position), '[]')
      from public.checklist_items i left join public.users u on u.id = i.done_by
      cross join lateral (select public.name_for(auth.uid(), u)) as known (name)
      where i.checklist_id = list.id
    )
  )
$$;
comment on function public.checklist_view(public.checklists) is 'A checklist as the caller may use it.';

create function public.get_checklists_for_messages(p_message_ids uuid[]) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select coalesce(jsonb_agg(public.checklist_view(l)), '[]')
  from public.checklists l
  where l.message_id = any (p_message_ids) and l.conversation_id in (select conversation_id from public.my_conversations())
$$;
grant execute on function public.get_checklists_for_messages(uuid[]) to authenticated;

create function public.touch_checklist(p_checklist_id uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  list public.checklists;
begin
  update public.checklists set updated_at = clock_timestamp() where id = p_checklist_id returning * into list;
  return public.checklist_view(list);
end $$;
comment on function public.touch_checklist(uuid) is 'Tells open cards that the list changed, and returns it.';

create function public.toggle_checklist_item(p_item_id uuid, p_done boolean) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  list public.checklists;
begin
  select l.* into list from public.checklists l join public.checklist_items i on i.checklist_id = l.id
    where i.id = p_item_id and public.takes_part(l.conversation_id);
  if list.id is null then
    raise exception 'This item is gone.';
  end if;
  if not (list.others_can_tick or list.creator_id = auth.uid()) then
    raise exception 'Only who made the list can tick items.' using errcode = 'insufficient_privilege';
  end if;
  update public.checklist_items set
    done_at = case when p_done then clock_timestamp() end,
    done_by = case when p_done then auth.uid() end
  where id = p_item_id and (done_at is not null) <> p_done;
  return public.touch_checklist(list.id);
end $$;
grant execute on function public.toggle_checklist_item(uuid, boolean) to authenticated;

-- A second try under the same p_item_id adds nothing.
create function public.add_checklist_item(p_checklist_id uuid, p_text text, p_item_id uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  list public.checklists;
  many integer;
  last_place integer;
begin
  select * into list from public.checklists
    where id = p_checklist_id and public.takes_part(conversation_id) for update;
  if list.id is null then
    raise exception 'This checklist is gone.';
  end if;
  if not (list.others_can_add or list.creator_id = auth.uid()) then
    raise exception 'Only who made the list can add items.' using errcode = 'insufficient_privilege';
  end if;
  if coalesce(btrim(p_text), '') = '' then
    raise exception 'Type the item first.' using errcode = 'check_violation';
  end if;
  if exists (select from public.checklist_items where id = p_item_id and checklist_id = list.id) then
    return public.touch_checklist(list.id);
  end if;
  select count(*), max(position) into many, last_place from public.checklist_items where checklist_id = list.id;
  if many >= 30 then
    raise exception 'A checklist has 30 items at most.' using errcode = 'check_violation';
  end if;
  insert into public.checklist_items (id, checklist_id, text, position)
    values (coalesce(p_item_id, gen_random_uuid()), list.id, left(btrim(p_text), 200), coalesce(last_place + 1, 0));
  return public.touch_checklist(list.id);
end $$;
grant execute on function public.add_checklist_item(uuid, text, uuid) to authenticated;

-- Functions: repeated times

create function public.time_zone(name text) returns text
language plpgsql stable set search_path = ''
as $$
begin
  -- A text with numbers in it can spell out a zone of its own, with days of any length.
  if name is null or name !~ '^([A-Za-z_/-]{1,64}|Etc/GMT[+-](\d|1[0-4])|[A-Z]{3}\d[A-Z]{3})$' then
    return 'UTC';
  end if;
  perform now() at time zone name;
  return name;
exception when invalid_parameter_value then
  return 'UTC';
end $$;
comment on function public.time_zone(text) is 'The zone of this name, or UTC when there is none.';

create function public.next_repeat(anchor timestamptz, every text, zone text) returns timestamptz
language plpgsql stable set search_path = ''
as $$
declare
  -- Counted on the wall clock of the zone: nine o'clock stays nine o'clock when summer time begins.
  first_time timestamp := anchor at time zone public.time_zone(zone);
  step interval := case every
    when 'daily' then interval '1 day' when 'weekly' then interval '7 days' else interval '1 month' end;
  -- Begins shortly before now instead of at the anchor, which may be years back.
  times integer := greatest(1, case every
    when 'monthly' then extract(days from now() - anchor) / 31
    when 'weekly' then extract(days from now() - anchor) / 7
    else extract(days from now() - anchor)
  end::integer - 1);
  moment timestamptz;
begin
  if anchor > now() then
    return anchor;
  end if;
  loop
    moment := (first_time + times * step) at time zone public.time_zone(zone);
    -- A day that a month lacks rolls over into the next one, as the app's own calendar does.
    if every = 'monthly' and extract(day from first_time) > extract(day from first_time + times * step) then
      moment := (date_trunc('month', first_time + times * step)
        + (extract(day from first_time) - 1) * interval '1 day' + first_time::time) at time zone public.time_zone(zone);
    end if;
    if moment > now() then
      return moment;
    end if;
    times := times + 1;
  end loop;
end $$;
comment on function public.next_repeat(timestamptz, text, text) is 'The first repetition after now, counted from the anchor.';

create function public.next_fire(reminder public.recurring_reminders) returns timestamptz
language plpgsql stable set search_path = ''
as $$
declare
  zone text := public.time_zone(reminder.tz);
  days text[] := string_to_array(substring(reminder.rrule from 'BYDAY=(.*)$'), ',');
  anchor timestamptz := coalesce(reminder.anchor_at, reminder.next_fire_at, reminder.created_at);
  on_day date;
begin
  if days is null then
    return public.next_repeat(anchor, lower(substring(reminder.rrule from 'FREQ=([A-Z]+)')), zone);
  end if;
  on_day := public.next_repeat(anchor, 'daily', zone) at time zone zone;
  for step in 1..7 loop
    exit when left(to_char(on_day, 'DY'), 2) = any (days);
    on_day := on_day + 1;
  end loop;
  -- The anchor's own time of day: a day on the way may have lacked that hour.
  return (on_day + (anchor at time zone zone)::time) at time zone zone;
end $$;
comment on function public.next_fire(public.recurring_reminders) is 'When a recurring reminder is due next.';

-- Functions: scheduled messages and reminders

-- Both jobs take everybody's first before anybody's second, and stop in time: what is left goes with the next run.
-- So one person's pile neither keeps the database busy nor makes the others wait.

create function public.send_due_messages(sender uuid default null) returns integer
language plpgsql security definer set search_path = ''
as $$
declare
  deadline constant timestamptz := clock_timestamp() + interval '3 seconds';
  due public.scheduled_messages;
  refusal text;
  hold text;
  sent integer := 0;
begin
  -- Rows that another call holds are being sent by it.
  for due in
    select s.* from public.scheduled_messages s join (
      select id, row_number() over (partition by sender_id order by scheduled_for, id) as turn
      from public.scheduled_messages
      where scheduled_for <= now() and hold_reason is null
        and (send_due_messages.sender is null or sender_id = send_due_messages.sender)
    ) waiting using (id)
    -- Asked again of a row that another call has just dealt with.
    where s.scheduled_for <= now() and s.hold_reason is null
    order by waiting.turn, s.scheduled_for, s.id for update of s skip locked
  loop
    exit when clock_timestamp() > deadline;
    refusal := public.post_refusal(due.conversation_id, due.sender_id);
    -- Slow mode passes: the message goes a little later.
    continue when refusal like 'Slow mode%';
    select case
      when exists (
        select from public.user_bans b
        where b.user_id = due.sender_id and b.conversation_id is null and (b.expires_at is null or b.expires_at > now())
      ) then 'suspended'
      when not u.allow_automation then 'paused'
      when refusal is not null then 'cannot_post'
    end into hold from public.users u where u.id = due.sender_id;
    if hold is null then
      begin
        insert into public.messages (conversation_id, sender_id, content, media_url, media_type, media_name, reply_to_id)
          values (
            due.conversation_id, due.sender_id, due.content, due.media_url, due.media_type, due.media_name, due.reply_to_id
          );
        if due.repeat is null then
          delete from public.scheduled_messages where id = due.id;
        else
          update public.scheduled_messages
            set scheduled_for =
              public.next_repeat(coalesce(due.repeat_anchor, due.scheduled_for), due.repeat, due.repeat_tz)
            where id = due.id;
        end if;
        sent := sent + 1;
      exception
        when deadlock_detected or serialization_failure then
          raise; -- Nothing is wrong with the message: all of them are tried again.
        when others then
          hold := 'failed';
      end;
    end if;
    if hold is not null then
      update public.scheduled_messages set hold_reason = hold where id = due.id;
    end if;
  end loop;
  return sent;
end $$;
comment on function public.send_due_messages(uuid) is
  'Sends scheduled messages whose time has come, of one person or of all, and holds back those that can''t go.';

create function public.dispatch_my_scheduled_messages() returns integer
language sql security definer set search_path = ''
as $$ select case when auth.uid() is null then 0 else public.send_due_messages(auth.uid()) end $$;
grant execute on function public.dispatch_my_scheduled_messages() to authenticated;

create function public.fire_reminders() returns integer
language plpgsql security definer set search_path = ''
as $$
declare
  deadline constant timestamptz := clock_timestamp() + interval '3 seconds';
  due public.recurring_reminders;
  fired integer;
begin
  for due in
    select r.* from public.recurring_reminders r join (
      select id, row_number() over (partition by user_id order by next_fire_at) as turn
      from public.recurring_reminders where enabled and next_fire_at <= now()
    ) waiting using (id)
    where r.enabled and r.next_fire_at <= now()
    order by waiting.turn for update of r skip locked
  loop
    exit when clock_timestamp() > deadline;
    begin
      insert into public.user_reminders (user_id, title, due_at, target_kind, target_id)
        values (due.user_id, due.title, due.next_fire_at, 'recurring', due.id);
      update public.recurring_reminders set last_fired_at = now(), next_fire_at = public.next_fire(due) where id = due.id;
    exception
      when deadlock_detected or serialization_failure then
        raise; -- Nothing is wrong with the reminder: all of them are tried again.
      when others then
        -- Paused, where its owner sees it, so that it keeps nobody else's from coming.
        update public.recurring_reminders set enabled = false where id = due.id;
    end;
  end loop;
  update public.user_reminders set notified_at = now(), fired_at = now() where notified_at is null and id = any (array(
    select id from public.user_reminders where due_at <= now() and notified_at is null
    order by row_number() over (partition by user_id order by due_at) limit 10000
  ));
  get diagnostics fired = row_count;
  return fired;
end $$;
comment on function public.fire_reminders() is 'Marks reminders as given when they are due, and sets recurring ones to their next time.';

-- Triggers

create function public.anchor_repeat() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if new.repeat is null then
    new.repeat_anchor := null;
  elsif tg_op = 'INSERT' or old.repeat is distinct from new.repeat
    or new.scheduled_for is distinct from old.scheduled_for and new.scheduled_for > now() + interval '5 seconds'
      -- A repetition of the old times is the same series moving on.
      and new.scheduled_for <> public.next_repeat(coalesce(old.repeat_anchor, old.scheduled_for), new.repeat, new.repeat_tz) then
    new.repeat_anchor := new.scheduled_for;
  end if;
  return new;
end $$;
create trigger anchor_repeat before insert or update on public.scheduled_messages
  for each row execute function public.anchor_repeat();

-- A reminder that is resumed doesn't make up for the times it slept through.
create function public.resume_reminder() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if new.next_fire_at is null or new.next_fire_at <= now() then
    new.next_fire_at := public.next_fire(new);
  end if;
  return new;
end $$;
create trigger resume_reminder before update of enabled on public.recurring_reminders
  for each row when (new.enabled and not old.enabled) execute function public.resume_reminder();

-- Where somebody was when their share ended is nobody's business afterwards.
create function public.forget_place() returns trigger
language plpgsql set search_path = ''
as $$
begin
  new.current_lat := null;
  new.current_lng := null;
  return new;
end $$;
create trigger forget_place before insert or update on public.live_location_shares
  for each row when (new.expires_at <= clock_timestamp()) execute function public.forget_place();

create function public.forget_ended_places() returns void
language sql security definer set search_path = ''
as $$
  update public.live_location_shares set current_lat = null, current_lng = null
  where expires_at <= now() and (current_lat is not null or current_lng is not null)
$$;
insert into public.scheduled_jobs (name, every) values ('forget_ended_places', 'minute');

-- Whoever leaves a chat is no longer shown on its map.
create function public.stop_sharing_place() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  update public.live_location_shares set expires_at = clock_timestamp()
    where conversation_id = old.conversation_id and sharer_id = old.user_id and expires_at > now();
  return null;
end $$;
create trigger stop_sharing_place after delete on public.conv_members
  for each row execute function public.stop_sharing_place();

alter publication supabase_realtime add table public.user_reminders, public.polls, public.checklists, public.live_location_shares;
