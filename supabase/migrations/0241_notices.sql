-- What an open app needs to judge arrivals by itself, the word that it has changed, and the evening summary.

create table public.settings_changes (
  user_id uuid primary key references public.users on delete cascade,
  changed_at timestamptz not null default clock_timestamp()
);
comment on table public.settings_changes is
  'When somebody''s settings, mutes or blocks last changed. Their devices listen, and read them again.';
alter table public.settings_changes enable row level security;
grant select on public.settings_changes to authenticated;
create policy "own row" on public.settings_changes for select to authenticated using (user_id = (select auth.uid()));
alter publication supabase_realtime add table public.settings_changes;

-- The argument names the column that holds the person.
create function public.tell_settings_change() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  -- What changes without the person choosing it.
  passing constant text[] := '{last_seen,own_last_seen,live_status,in_call_until,profile_views_count}';
begin
  if tg_op = 'UPDATE' and to_jsonb(new) - passing = to_jsonb(old) - passing then
    return null;
  end if;
  insert into public.settings_changes (user_id)
  select id from public.users where id = (coalesce(to_jsonb(new), to_jsonb(old)) ->> tg_argv[0])::uuid
  on conflict (user_id) do update set changed_at = clock_timestamp();
  return null;
end $$;

create trigger tell_settings_change after update on public.users
  for each row execute function public.tell_settings_change('id');
create trigger tell_settings_change after update of muted_until on public.conv_members
  for each row execute function public.tell_settings_change('user_id');
create trigger tell_settings_change after insert or update on public.notif_prefs
  for each row execute function public.tell_settings_change('user_id');
create trigger tell_settings_change after insert or update or delete on public.snooze_records
  for each row execute function public.tell_settings_change('user_id');
create trigger tell_settings_change after insert or delete on public.user_priority_senders
  for each row execute function public.tell_settings_change('user_id');
create trigger tell_settings_change after insert or delete on public.user_pin_codes
  for each row execute function public.tell_settings_change('user_id');
create trigger tell_settings_change after insert or delete on public.blocks
  for each row execute function public.tell_settings_change('blocker_id');

create function public.my_notice_facts() returns jsonb
language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object(
    'username', me.username,
    'snoozedUntil', greatest(me.snooze_until, (
      select max(snoozed_until) from public.snooze_records where user_id = me.id and resource_kind = 'all')),
    'favoured', array(select sender_id from public.user_priority_senders where user_id = me.id),
    'blocked', array(
      select blocked_id from public.blocks where blocker_id = me.id
      union select blocker_id from public.blocks where blocked_id = me.id),
    'mutedChats', coalesce((
      select jsonb_object_agg(chat, until) from (
        select chat, max(until) as until from (
          select conversation_id, muted_until::timestamptz from public.conv_members where user_id = me.id
          union all
          select resource_id, snoozed_until from public.snooze_records where user_id = me.id and resource_kind = 'conversation'
        ) as quiet (chat, until) where until > now() and chat is not null group by chat
      ) muted), '{}'),
    'lockedChats', array(select conversation_id from public.user_pin_codes where user_id = me.id),
    'wantsLive', coalesce((select live from public.notif_prefs where user_id = me.id), true)
  )
  from public.users me where me.id = auth.uid();
$$;
comment on function public.my_notice_facts() is 'What decides about the caller''s notifications in every chat.';
grant execute on function public.my_notice_facts() to authenticated;

create function public.chat_notice_facts(p_conversation uuid) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object(
    'type', chat.type,
    'name', chat.name,
    'mutedUntil', greatest(me.muted_until, (
      select max(snoozed_until) from public.snooze_records
      where user_id = me.user_id and resource_kind = 'conversation' and resource_id = chat.id)),
    'locked', exists (select from public.user_pin_codes where user_id = me.user_id and conversation_id = chat.id),
    'withStranger', case when chat.type = 'dm' then exists (
      select from public.conv_members other
      where other.conversation_id = chat.id and other.user_id <> me.user_id
        and not public.is_contact(me.user_id, other.user_id)
    ) else false end
  )
  from public.conv_members me join public.conversations chat on chat.id = me.conversation_id
  where me.conversation_id = p_conversation and me.user_id = auth.uid();
$$;
comment on function public.chat_notice_facts(uuid) is 'The same for one chat; null for who is not in it.';
grant execute on function public.chat_notice_facts(uuid) to authenticated;

create function public.my_unread_to_sum_up(p_message uuid) returns text
language sql stable security definer set search_path = ''
as $$
  select public.unread_to_sum_up(me, message.created_at)
  from public.messages message join public.conv_members me using (conversation_id)
  where message.id = p_message and me.user_id = auth.uid()
    and not exists (select from public.user_pin_codes where user_id = me.user_id and conversation_id = me.conversation_id);
$$;
comment on function public.my_unread_to_sum_up(uuid) is 'What a push about this message would sum up; mostly nothing.';
grant execute on function public.my_unread_to_sum_up(uuid) to authenticated;

create function public.send_group_summaries() returns void
language sql security definer set search_path = ''
as $$
  select public.queue_push(null, person.id, jsonb_build_object(
    'title', 'Unread in ' || unread.chats || case when unread.chats = 1 then ' group' else ' groups' end,
    'body', case when not person.hide_notification_preview and unread.names is not null
      then left(unread.names, 200) else 'Open Vantiro to catch up' end,
    'tag', 'group_summary', 'data', jsonb_build_object('kind', 'group_summary')))
  from public.users person
  cross join lateral (
    select count(*) as chats,
      string_agg(chat.name, ', ' order by chat.last_message_at desc) filter (where not exists (
        select from public.user_pin_codes p where p.user_id = person.id and p.conversation_id = chat.id
      )) as names
    from public.conv_members member join public.conversations chat on chat.id = member.conversation_id
    where member.user_id = person.id and chat.type in ('group', 'channel')
      and chat.last_message_at > coalesce(member.seen_at, member.joined_at)
      and chat.last_message_sender_id is distinct from person.id
  ) as unread
  where person.notify_group_summary and unread.chats > 0
    and extract(hour from public.local_time(person.timezone)) = 19;
$$;
comment on function public.send_group_summaries() is 'At seven in their evening: which groups and channels have unread messages.';
insert into public.scheduled_jobs (name, every) values ('send_group_summaries', 'hour');
