-- What the admins of a group or channel see of it: the recent actions and the statistics.

-- Functions: reading

create function public.group_audit_log(
  p_conv uuid, p_limit integer default 40, p_before_at timestamptz default null, p_before_id bigint default null,
  p_category text default null, p_user uuid default null
) returns table (
  id bigint, at timestamptz, action text, category text, actor_id uuid, actor_name text, actor_avatar text,
  target_id uuid, target_name text, target_avatar text, conv_type text, meta jsonb
)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan
as $$
begin
  if not public.is_conv_admin(p_conv) then
    raise exception 'Only admins see recent actions.' using errcode = 'insufficient_privilege';
  end if;
  return query
    select e.id, e.at, e.action, e.category,
      e.actor_id, public.name_for(auth.uid(), actor), actor.avatar_url::text,
      e.target_id, public.name_for(auth.uid(), target), target.avatar_url::text,
      c.type::text, e.meta
    from (
      select * from public.conv_audit_log l
      where l.conversation_id = p_conv
        and (p_before_at is null or (l.at, l.id) < (p_before_at, coalesce(p_before_id, 0)))
        and (p_category is null or l.category = p_category)
        and (p_user is null or p_user in (l.actor_id, l.target_id))
      order by l.at desc, l.id desc
      limit least(greatest(p_limit, 1), 200)
    ) e
    join public.conversations c on c.id = e.conversation_id
    left join public.users actor on actor.id = e.actor_id
    left join public.users target on target.id = e.target_id
    order by e.at desc, e.id desc;
end $$;
comment on function public.group_audit_log(uuid, integer, timestamptz, bigint, text, uuid) is
  'A page of the log, newest first. A person''s entries are those by them and those about them.';
grant execute on function public.group_audit_log(uuid, integer, timestamptz, bigint, text, uuid) to authenticated;

create function public.group_audit_people(p_conv uuid)
returns table (id uuid, name text, avatar_url text, count integer)
language plpgsql stable security definer set search_path = ''
as $$
begin
  if not public.is_conv_admin(p_conv) then
    raise exception 'Only admins see recent actions.' using errcode = 'insufficient_privilege';
  end if;
  return query
    select u.id, public.name_for(auth.uid(), u), u.avatar_url::text, named.entries
    from (
      select person, count(*)::integer as entries
      from public.conv_audit_log l cross join lateral unnest(array[l.actor_id, nullif(l.target_id, l.actor_id)]) person
      where l.conversation_id = p_conv group by person
    ) named
    join public.users u on u.id = named.person
    order by named.entries desc, 2
    limit 1000;
end $$;
grant execute on function public.group_audit_people(uuid) to authenticated;

create function public.group_stats(p_conv uuid, p_tz_offset_min integer default 0) returns jsonb
language plpgsql stable security definer set search_path = '' set work_mem = '16MB'
as $$
declare
  -- No place on earth is more than fourteen hours from UTC.
  behind interval := make_interval(mins => least(greatest(p_tz_offset_min, -840), 840));
  first_day date := (now() at time zone 'UTC' - behind)::date - 29;
  since timestamptz := (first_day + behind) at time zone 'UTC';
begin
  if not public.is_conv_admin(p_conv) then
    raise exception 'Only admins see the statistics.' using errcode = 'insufficient_privilege';
  end if;
  return (
    -- One pass over the messages: by the hours since the window began, and by sender.
    with counted as (
      select slot, sender_id, count(*) as n
      from (
        select floor(date_part('epoch', m.created_at - since) / 3600)::integer as slot, m.sender_id
        from public.messages m
        where m.conversation_id = p_conv and m.created_at >= since and not m.is_system
      ) sent
      group by grouping sets ((slot), (sender_id))
    ), moves as (
      select floor(date_part('epoch', l.at - since) / 86400)::integer as day,
        count(*) filter (where l.action in ('member_joined', 'member_added', 'request_approved')) as joins,
        count(*) filter (where l.action in ('member_left', 'member_removed')) as leaves
      from public.conv_audit_log l
      where l.conversation_id = p_conv and l.at >= since and l.category = 'members'
      group by 1
    ), days as (
      select day, coalesce(joins, 0) as joins, coalesce(leaves, 0) as leaves, coalesce(sent.n, 0) as messages
      from generate_series(0, 29) day
      left join moves using (day)
      left join (select slot / 24 as day, sum(n) as n from counted group by 1) sent using (day)
    )
    select jsonb_build_object(
      'members', (select count(*) from public.conv_members m where m.conversation_id = p_conv),
      'admins', (select count(*) from public.conv_members m where m.conversation_id = p_conv and m.role = 'admin'),
      'joins', sum(joins), 'leaves', sum(leaves), 'messages', sum(messages),
      'senders', (select count(sender_id) from counted),
      'days', jsonb_agg(
        jsonb_build_object('d', first_day + day, 'joins', joins, 'leaves', leaves, 'messages', messages) order by day
      ),
      'hours', (
        select jsonb_agg(coalesce(sent.n, 0) order by hour) from generate_series(0, 23) hour
        left join (select slot % 24 as hour, sum(n) as n from counted group by 1) sent using (hour)
      ),
      'top', (
        select coalesce(jsonb_agg(jsonb_build_object(
          'user_id', u.id, 'name', public.name_for(auth.uid(), u), 'avatar_url', u.avatar_url, 'count', most.n
        ) order by most.n desc, u.id), '[]')
        from (select sender_id, n from counted where sender_id is not null order by n desc, sender_id limit 10) most
        join public.users u on u.id = most.sender_id
      )
    )
    from days
  );
end $$;
comment on function public.group_stats(uuid, integer) is
  'The last thirty days by the caller''s clock, which is so many minutes behind UTC.';
grant execute on function public.group_stats(uuid, integer) to authenticated;

-- Triggers: members

create function public.log_arrival() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  granted record;
begin
  -- Whoever makes a group is its first member without joining it.
  if new.role = 'admin' and new.user_id = auth.uid() and not exists (
    select from public.conv_audit_log l where l.target_id = new.user_id and l.conversation_id = new.conversation_id
  ) then
    return null;
  end if;
  select l.name as link_name into granted
    from public.join_requests r left join public.conv_invite_links l on l.id = r.invite_link_id
    where r.conversation_id = new.conversation_id and r.user_id = new.user_id
      and r.status = 'approved' and r.decided_at >= statement_timestamp();
  if new.user_id = auth.uid() then
    -- Only a link grants people their own request.
    perform public.log_group_action(new.conversation_id, 'member_joined', null, jsonb_build_object(
      'via', case when found then 'invite_link' end, 'link_name', granted.link_name
    ));
  else
    perform public.log_group_action(
      new.conversation_id, case when found then 'request_approved' else 'member_added' end, new.user_id,
      jsonb_build_object('link_name', granted.link_name)
    );
  end if;
  return null;
end $$;
-- By its name it runs before settle_join_request, after which being added would look like being approved.
create trigger log_arrival after insert on public.conv_members for each row execute function public.log_arrival();

create function public.log_member_change() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.log_group_action(old.conversation_id, case
    when tg_op = 'UPDATE' and new.role = 'admin' then 'admin_promoted'
    when tg_op = 'UPDATE' then 'admin_demoted'
    when old.user_id = auth.uid() then 'member_left'
    else 'member_removed'
  end, old.user_id);
  return null;
end $$;
create trigger log_departure after delete on public.conv_members
  for each row execute function public.log_member_change();
create trigger log_role after update of role on public.conv_members
  for each row when (new.role <> old.role) execute function public.log_member_change();

create function public.log_rejection() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.log_group_action(new.conversation_id, 'request_rejected', new.user_id);
  return null;
end $$;
create trigger log_rejection after update of status on public.join_requests
  for each row when (new.status = 'rejected' and old.status <> 'rejected') execute function public.log_rejection();

create function public.log_sanction() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if tg_op = 'DELETE' then
    perform public.log_group_action(old.conversation_id, 'member_unbanned', old.user_id);
  elsif tg_table_name = 'user_bans' then
    perform public.log_group_action(new.conversation_id, 'member_banned', new.user_id,
      jsonb_build_object('reason', new.reason, 'expires_at', new.expires_at), new.banned_by);
  else
    perform public.log_group_action(new.conversation_id, 'member_warned', new.user_id,
      jsonb_build_object('reason', new.reason), new.warned_by);
  end if;
  return null;
end $$;
create trigger log_sanction after insert or delete on public.user_bans
  for each row execute function public.log_sanction();
create trigger log_sanction after insert on public.user_warnings for each row execute function public.log_sanction();

create function public.log_tag() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if tg_op = 'DELETE' then
    -- Who leaves takes the tag along, which is no act of its own.
    perform public.log_group_action(m.conversation_id, 'member_untagged', m.user_id)
      from public.conv_members m where m.conversation_id = old.conversation_id and m.user_id = old.user_id;
  elsif new.tag is distinct from old.tag then
    perform public.log_group_action(new.conversation_id, 'member_tagged', new.user_id, jsonb_build_object('tag', new.tag));
  end if;
  return null;
end $$;
create trigger log_tag after insert or update or delete on public.conv_member_tags
  for each row execute function public.log_tag();

create function public.hand_over_groups() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- Where an admin is left, that is who comes first, and nothing changes.
  update public.conv_members set role = 'admin' where role <> 'admin' and (conversation_id, user_id) in (
    select c.id, heir.user_id
    from public.conv_members gone join public.conversations c on c.id = gone.conversation_id
    cross join lateral (
      select m.user_id from public.conv_members m join public.users u on u.id = m.user_id
      where m.conversation_id = c.id and u.id <> old.id and not u.is_bot and not public.banned_from(c.id, u.id)
      order by m.role <> 'admin', m.joined_at limit 1
    ) heir
    where gone.user_id = old.id and gone.role = 'admin' and c.type = 'group'
  );
  return old;
end $$;
comment on function public.hand_over_groups() is
  'When the last admin''s account goes, the member who joined first takes over. Not in a channel: a reader would speak in its name.';
create trigger hand_over_groups before delete on public.users
  for each row execute function public.hand_over_groups();

create function public.log_account_deletion() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  kept text := public.name_for(null, old);
begin
  update public.conv_audit_log set meta = meta || jsonb_build_object('actor_gone', true, 'actor_name', kept)
    where actor_id = old.id;
  update public.conv_audit_log set meta = meta || jsonb_build_object('target_gone', true, 'target_name', kept)
    where target_id = old.id;
  perform public.log_group_action(m.conversation_id, 'member_left', null,
      jsonb_build_object('reason', 'account_deleted', 'target_gone', true, 'target_name', kept), null)
    from public.conv_members m where m.user_id = old.id;
  return old;
end $$;
comment on function public.log_account_deletion() is 'The log goes on saying who did what when the account is gone.';
create trigger log_account_deletion before delete on public.users
  for each row execute function public.log_account_deletion();

-- Triggers: settings

create function public.log_creation() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.log_group_action(new.id, 'conv_created', null, jsonb_build_object('name', new.name), new.created_by);
  return null;
end $$;
create trigger log_creation after insert on public.conversations for each row execute function public.log_creation();

create function public.log_settings() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.log_group_action(new.id, action, target, meta) from (values
    (new.created_by <> old.created_by, 'ownership_transferred', new.created_by, null::jsonb),
    (new.name is distinct from old.name, 'name_changed', null, jsonb_build_object('old', old.name, 'new', new.name)),
    (new.avatar_url is distinct from old.avatar_url,
      case when new.avatar_url is null then 'photo_removed' else 'photo_changed' end, null, null),
    (new.description is distinct from old.description,
      case when new.description is null then 'description_removed' else 'description_changed' end,
      null, jsonb_build_object('new', new.description)),
    (new.restrict_saving is distinct from old.restrict_saving,
      'protect_content', null, jsonb_build_object('on', new.restrict_saving)),
    ((new.theme_color, new.background_image_url, new.bubble_radius, new.font_family)
      is distinct from (old.theme_color, old.background_image_url, old.bubble_radius, old.font_family),
      'look_changed', null, null),
    (new.invite_token is distinct from old.invite_token, case
      when old.invite_token is null then 'invite_link_created'
      when new.invite_token is null then 'invite_link_revoked'
      else 'invite_link_reset'
    end, null, '{"main": true}')
  ) as act (happened, action, target, meta)
  where happened;

  perform public.log_group_action(new.id, 'setting_changed', null,
    jsonb_build_object('setting', key, 'old', was.value, 'new', made.value))
  from jsonb_each(to_jsonb(new)) made join jsonb_each(to_jsonb(old)) was using (key)
  where made.value <> was.value and key in (
    -- Two columns move together here, and make one entry.
    case when new.type = 'channel' and new.is_public <> old.is_public then 'is_public' else 'group_visibility' end,
    'admins_only_post', 'announce_only', 'join_requires_approval', 'disable_member_invites', 'subscribers_visible',
    'member_tags_self', 'show_join_messages', 'show_leave_messages', 'require_email_verified',
    'require_phone_verified', 'captcha_on_join', 'mod_required_for_first_post', 'allow_member_to_pin',
    'allow_member_to_set_topic', 'bot_messages_allowed', 'auto_mute_repeated_offenders', 'wiki_enabled',
    'can_add_members', 'can_edit_info', 'can_pin_messages', 'slow_mode_seconds', 'disappearing_after_seconds',
    'max_members', 'min_account_age_days', 'invite_token_expires_at', 'invite_slug', 'welcome_message', 'rules',
    'preferred_language', 'auto_translate_to', 'member_list_visibility', 'file_visibility',
    'archive_when_empty_days', 'category'
  );
  return null;
end $$;
-- Every message moves the summary of its chat, and changes nothing else with it.
create trigger log_settings after update on public.conversations for each row
  when (new.type in ('group', 'channel') and new.last_message_at is not distinct from old.last_message_at)
  execute function public.log_settings();

create function public.log_invite_link() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  link public.conv_invite_links := coalesce(new, old);
begin
  perform public.log_group_action(link.conversation_id, case
    when tg_op = 'INSERT' then 'invite_link_created'
    when tg_op = 'DELETE' then 'invite_link_deleted'
    when new.revoked_at is not null then 'invite_link_revoked'
    else 'invite_link_edited'
  end, null, jsonb_build_object('name', link.name));
  return null;
end $$;
create trigger log_invite_link after insert or delete on public.conv_invite_links
  for each row execute function public.log_invite_link();
create trigger log_invite_link_change after update on public.conv_invite_links for each row
  when (
    (new.name, new.expires_at, new.usage_limit, new.requires_approval, new.revoked_at)
      is distinct from (old.name, old.expires_at, old.usage_limit, old.requires_approval, old.revoked_at)
  )
  execute function public.log_invite_link();

-- Triggers: messages

create function public.logged_preview(message public.messages) returns text
language sql immutable set search_path = ''
as $$
  select public.message_preview(message) where message.expires_at is null and message.expire_after_read_seconds is null
$$;
comment on function public.logged_preview(public.messages) is 'What was meant to disappear doesn''t live on in the log.';

create function public.log_deletions() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.log_group_action(conversation_id, 'messages_deleted', sender_id, jsonb_build_object(
    'count', count(*), 'preview', (array_agg(public.logged_preview(gone) order by created_at desc))[1]
  ))
  from gone
  -- Anybody's phone clears away what has expired.
  where sender_id <> auth.uid() and not is_system and (expires_at is null or expires_at > now())
  group by conversation_id, sender_id
  having public.is_conv_admin(conversation_id);
  return null;
end $$;
create trigger log_deletions after delete on public.messages
  referencing old table as gone for each statement execute function public.log_deletions();

create function public.log_pin() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- A pin that goes with its message finds none.
  perform public.log_group_action(
    m.conversation_id, case when tg_op = 'INSERT' then 'message_pinned' else 'message_unpinned' end, null,
    jsonb_build_object('preview', public.logged_preview(m))
  )
  from public.messages m where m.id = coalesce(new.message_id, old.message_id);
  return null;
end $$;
create trigger log_pin after insert or delete on public.pinned_messages for each row execute function public.log_pin();
