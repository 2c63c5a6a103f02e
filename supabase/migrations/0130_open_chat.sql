-- What the screen of an open chat asks for. All of it runs with the caller's own rights: it only saves requests.

create view public.shown_messages with (security_invoker) as
  select m.* from public.messages m
  where (m.expires_at is null or m.expires_at > now())
    and not exists (
      select from public.message_hides h where h.user_id = (select auth.uid()) and h.message_id = m.id offset 0
    );
comment on view public.shown_messages is 'Messages that are not over, and that the caller has not deleted for themselves.';
grant select on public.shown_messages to authenticated;

create function public.chat_mentions(conv uuid, since timestamptz, seen uuid[] default '{}')
returns table (id uuid, created_at timestamptz)
language sql stable set search_path = '' rows 50
as $$
  select m.id, m.created_at from public.shown_messages m
  where m.conversation_id = conv and m.created_at > since and m.sender_id <> (select auth.uid())
    and m.id <> all (seen[:300])
    and (
      m.media_type is distinct from 'contact' and m.content ~* (
        select '(^|\s)@(' || regexp_replace(u.username, '\W', '\\\&', 'g')
          || case when c.type = 'dm' then '' else '|all' end || ')(?![a-z0-9_])'
        from public.users u, public.conversations c where u.id = auth.uid() and c.id = conv
      )
      or (select r.sender_id from public.messages r where r.id = m.reply_to_id) = (select auth.uid())
    )
  order by m.created_at limit 50
$$;
comment on function public.chat_mentions(uuid, timestamptz, uuid[]) is
  'The oldest 50 messages of others that call the caller: by name, by "@all" outside direct chats, or as an answer.';
grant execute on function public.chat_mentions(uuid, timestamptz, uuid[]) to authenticated;

create function public.chat_partner_facts(conv uuid) returns jsonb
language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'id', u.id, 'username', u.username, 'display_name', u.display_name,
    'avatar_url', coalesce(d.avatar_url, u.avatar_url),
    'last_seen', d.last_seen, 'last_read_at', m.last_read_at,
    'live_status', (select live_status from public.person_marks(array[u.id])),
    'refuses', u.who_can_message = 'nobody',
    'allows', jsonb_build_object(
      'polls', u.allow_polls_in_dms is not false, 'tips', u.allow_tips is not false,
      'gifts', u.allow_gift_messages is not false, 'calls', not u.is_bot
    ),
    'away', (
      select jsonb_build_object('until', o.ends_at, 'reply', o.auto_reply) from public.ooo_messages o
      where o.user_id = u.id and o.enabled and now() between o.starts_at and o.ends_at
      order by o.starts_at desc limit 1
    ),
    'activity', (
      select jsonb_build_object('kind', b.kind, 'detail', b.detail) from public.activity_beacons b
      where b.user_id = u.id and b.kind is not null
    )
  )
  from public.conv_members m join public.users u on u.id = m.user_id
  left join lateral public.profile_details(array[u.id]) d on true
  where m.conversation_id = conv and m.user_id <> auth.uid() limit 1
$$;
grant execute on function public.chat_partner_facts(uuid) to authenticated;

create function public.chat_facts(conv uuid, seen timestamptz default null) returns jsonb
language plpgsql stable set search_path = ''
as $$
begin
  return (
    select jsonb_build_object(
      'row', to_jsonb(c),
      'isAdmin', my.role = 'admin',
      'wallpaperId', my.wallpaper,
      'isLocked', exists (select from public.user_pin_codes p where p.conversation_id = conv and p.user_id = my.user_id),
      'memberCount', public.conversation_member_count(conv),
      'myself', (
        select to_jsonb(u) from (select id, username, display_name, avatar_url from public.users where id = my.user_id) u
      ),
      'partner', case when c.type = 'dm' then public.chat_partner_facts(conv) end,
      'members', array(
        select to_jsonb(member) from (
          select u.id, u.username, u.display_name, u.avatar_url, m.role
          from public.conv_members m join public.users u on u.id = m.user_id
          where m.conversation_id = conv and c.type <> 'dm' and u.username is not null
          order by m.role, m.joined_at limit 1000
        ) member
      ),
      'memberTags', (
        select coalesce(jsonb_object_agg(t.user_id, jsonb_build_object('tag', t.tag, 'admin', t.by_admin)), '{}')
        from public.conv_member_tags t where t.conversation_id = conv
      ),
      'starredIds', array(
        select s.message_id from public.starred_messages s
        where s.user_id = my.user_id and (select m.conversation_id from public.messages m where m.id = s.message_id) = conv
      ),
      'scheduled', (
        select jsonb_build_object(
          'count', count(*), 'due', count(*) filter (where s.scheduled_for <= now() and s.hold_reason is null)
        ) from public.scheduled_messages s where s.conversation_id = conv and s.sender_id = my.user_id
      ),
      'readTo', mark.since,
      'unread', (
        select jsonb_build_object('firstAt', min(created_at), 'count', count(*)) from (
          select m.created_at from public.shown_messages m
          where m.conversation_id = conv and m.sender_id <> my.user_id and m.created_at > mark.since
          order by m.created_at limit 1001
        ) unread having count(*) > 0
      )
    )
    from public.my_conv_members my
    cross join lateral (select greatest(coalesce(my.seen_at, my.last_read_at), seen) as since) mark
    cross join (
      select type, name, description, avatar_url, created_by, disappearing_after_seconds, admins_only_post,
        announce_only, slow_mode_seconds, can_pin_messages, allow_member_to_pin, subscribers_visible, restrict_saving,
        mod_required_for_first_post, welcome_message, rules, theme_color, background_image_url, bubble_radius
      from public.conversations where id = conv
    ) c
    where my.conversation_id = conv
  );
end $$;
comment on function public.chat_facts(uuid, timestamptz) is
  'All that a chat shows beside its messages; null for who is not in it. `seen` is how far this phone has shown it.';
grant execute on function public.chat_facts(uuid, timestamptz) to authenticated;
