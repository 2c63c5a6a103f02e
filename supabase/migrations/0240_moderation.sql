-- What the operator does about reports and data requests. Only the secret key may call these; docs/moderation.md
-- tells how.

create function public.open_reports(p_limit integer default 100) returns table (
  id uuid, created_at timestamptz, category text, reason text, excerpt text, reporter text,
  target_user_id uuid, target text, target_message_id uuid, message text, conversation_id uuid, earlier_warnings bigint
)
language sql stable security definer set search_path = ''
as $$
  select r.id, r.created_at, r.category, r.reason, r.excerpt, reporter.username,
    r.target_user_id, target.username, r.target_message_id, m.content, r.conversation_id,
    (select count(*) from public.user_warnings w where w.user_id = r.target_user_id and w.conversation_id is null)
  from public.reports r
  join public.users reporter on reporter.id = r.reporter_id
  left join public.users target on target.id = r.target_user_id
  -- The excerpt is the reporter's word. The message itself counts only when the reported person wrote it.
  left join public.messages m on m.id = r.target_message_id and m.sender_id = r.target_user_id
  where r.status = 'open'
  order by r.category <> 'child_safety', r.created_at
  limit p_limit;
$$;
comment on function public.open_reports(integer) is 'Reports that wait: child safety first, then the oldest.';

create function public.close_report(p_report uuid, p_outcome text, p_remove_message boolean default false) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  report public.reports;
begin
  if p_outcome not in ('actioned', 'dismissed') then
    raise exception 'The outcome is "actioned" or "dismissed".' using errcode = 'check_violation';
  end if;
  update public.reports set status = p_outcome, reviewed_at = now() where id = p_report returning * into report;
  if not found then
    raise exception 'There is no such report.' using errcode = 'PT404';
  end if;
  if p_remove_message then
    delete from public.messages where id = report.target_message_id and sender_id = report.target_user_id;
  end if;
end $$;

create function public.warn_user(p_user uuid, p_reason text) returns uuid
language sql security definer set search_path = ''
as $$
  insert into public.user_warnings (user_id, reason) values (p_user, p_reason) returning id;
$$;

create function public.ban_user(p_user uuid, p_reason text, p_days integer default null) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  ban uuid;
begin
  if p_days < 1 then
    raise exception 'A suspension lasts a day or more; without days it is for good.' using errcode = 'check_violation';
  end if;
  insert into public.user_bans (user_id, reason, expires_at)
    values (p_user, p_reason, now() + make_interval(days => p_days)) returning id into ban;
  return ban;
end $$;

-- Sound and picture don't pass the database, so nothing else would stop them.
create function public.hang_up_suspended() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  left_rooms uuid[];
begin
  perform public.finish_call(id, 'missed') from public.calls
    where ended_at is null and new.user_id in (caller_id, callee_id);
  with unseated as (
    update public.voice_room_participants set left_at = clock_timestamp()
    where user_id = new.user_id and left_at is null returning room_id
  )
  select array_agg(room_id) into left_rooms from unseated;
  perform public.tidy_room(r) from public.voice_rooms r where r.id = any (left_rooms);
  return null;
end $$;
create trigger hang_up_suspended after insert or update of expires_at on public.user_bans for each row
  when (new.conversation_id is null and coalesce(new.expires_at > now(), true))
  execute function public.hang_up_suspended();

create function public.lift_bans(p_user uuid) returns integer
language sql security definer set search_path = ''
as $$
  -- They end instead of going, so that the next reviewer still sees them.
  with lifted as (
    update public.user_bans set expires_at = now()
    where user_id = p_user and conversation_id is null and (expires_at is null or expires_at > now())
    returning id
  )
  select count(*)::integer from lifted;
$$;

create function public.answer_data_request(p_request uuid, p_status text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.dsar_requests
    set status = p_status, completed_at = case when p_status in ('completed', 'rejected') then now() end
    where id = p_request;
  if not found then
    raise exception 'There is no such request.' using errcode = 'PT404';
  end if;
end $$;

create function public.announce(p_topic text, p_title text, p_body text, p_url text default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if p_topic not in ('nudges', 'marketing') then
    raise exception 'The topic is "nudges" or "marketing".' using errcode = 'check_violation';
  end if;
  perform public.queue_push(null, t.user_id, jsonb_build_object(
    'title', p_title, 'body', p_body, 'data', jsonb_strip_nulls(jsonb_build_object('kind', p_topic, 'url', p_url))))
  from (select distinct user_id from public.push_tokens) t;
end $$;
comment on function public.announce(text, text, text, text) is 'A tip or news for everybody who hasn''t switched them off.';
