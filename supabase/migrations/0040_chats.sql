-- Conversations, their members, and who may join, add, post and change what.
--
-- Rows are chosen by policies, columns by grants. What is private to a member (own read position, mute, pin,
-- archive, folder, wallpaper) has no select grant: its owner reads it through the view my_conv_members.

-- Tables

create table public.chat_folders (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  name text not null check (char_length(name) between 1 and 100),
  position public.quantity not null,
  color public.short_text,
  emoji public.short_text,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.chat_folders is 'A tab of somebody''s inbox.';
create index chat_folders_user on public.chat_folders (user_id, position);

create table public.conversations (
  id uuid primary key default gen_random_uuid(),
  type text not null check (type in ('dm', 'group', 'channel', 'saved')),
  name text check (char_length(name) <= 200),
  description text check (char_length(description) <= 2000),
  avatar_url public.media_address,
  is_public boolean not null default false,
  -- The owner, who may have left. Stays empty when the account is gone.
  created_by uuid default auth.uid() references public.users on delete set null,
  created_at timestamptz not null default clock_timestamp(),

  -- Summary of the newest message. No foreign keys: a second way from conversations to messages or users would
  -- make every plain embed between them ambiguous.
  last_message_at timestamptz,
  last_message_preview text,
  last_message_sender_id uuid,
  pinned_message_id uuid,
  pins_updated_at timestamptz,
  channel_pinned_post_id uuid,

  disappearing_after_seconds public.quantity check (disappearing_after_seconds > 0),
  admins_only_post boolean default false,
  announce_only boolean default false,
  slow_mode_seconds public.quantity default 0,
  can_add_members text default 'all' check (can_add_members in ('all', 'admins')),
  can_edit_info text default 'admins' check (can_edit_info in ('all', 'admins')),
  can_pin_messages text default 'admins' check (can_pin_messages in ('all', 'admins')),
  allow_member_to_pin boolean default false,
  allow_member_to_set_topic boolean default false,
  member_tags_self boolean default false,
  disable_member_invites boolean default false,
  member_list_visibility text default 'everyone' check (member_list_visibility in ('everyone', 'admins_only', 'hidden')),
  subscribers_visible boolean default true,
  restrict_saving boolean default false,
  mod_required_for_first_post boolean default false,
  bot_messages_allowed boolean default true,
  auto_mute_repeated_offenders boolean default false,
  wiki_enabled boolean default false,
  file_visibility text default 'all' check (file_visibility in ('all', 'admins', 'none')),

  group_visibility text check (group_visibility in ('public', 'private', 'secret')),
  join_requires_approval boolean default false,
  require_email_verified boolean default false,
  require_phone_verified boolean default false,
  min_account_age_days public.quantity default 0,
  captcha_on_join boolean default false,
  max_members public.quantity check (max_members > 0),
  invite_token public.short_text unique,
  invite_token_created_at public.moment,
  invite_token_expires_at public.moment,
  invite_slug text unique check (invite_slug ~ '^[a-z0-9-]{1,32}$'),

  welcome_message text check (char_length(welcome_message) <= 2000),
  rules text check (char_length(rules) <= 10000),
  show_join_messages boolean default true,
  show_leave_messages boolean default true,
  preferred_language public.short_text,
  auto_translate_to public.short_text,
  category public.short_text,
  background_image_url public.media_address,
  theme_color public.short_text,
  font_family public.short_text,
  bubble_radius numeric default 16 check (bubble_radius between 0 and 100),

  archive_when_empty_days public.quantity default 0,
  archived_at timestamptz,
  -- The two people of a direct chat, smaller id first: one direct chat a pair, whoever is quicker.
  dm_pair text unique,
  -- Every member loads it.
  check (octet_length(concat(
    avatar_url, background_image_url, theme_color, font_family, category, preferred_language, auto_translate_to
  )) < 20000)
);
comment on table public.conversations is 'One chat of any kind, with its settings.';
create index on public.conversations (created_by) where created_by is not null;
create unique index conversations_one_saved on public.conversations (created_by) where type = 'saved';
create index conversations_public on public.conversations (created_at desc) where is_public;

create table public.conv_members (
  conversation_id uuid not null references public.conversations on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  role text not null default 'member' check (role in ('admin', 'member')),
  joined_at timestamptz not null default clock_timestamp(),
  -- The read mark that others see. Stands still while its owner sends no read receipts.
  last_read_at timestamptz,

  -- Private from here on.
  seen_at timestamptz,
  muted_until public.moment,
  pinned_at public.moment,
  archived_at public.moment,
  last_mention_at timestamptz,
  marked_unread boolean not null default false,
  folder_id uuid references public.chat_folders on delete set null,
  wallpaper public.note_text,
  -- Everything up to here was cleared by the member, for themselves.
  cleared_at timestamptz,
  -- Gone from the member's lists until a message comes that is newer.
  removed_at timestamptz,
  -- No foreign key: users is embedded here without naming one.
  added_by uuid default auth.uid(),
  primary key (conversation_id, user_id)
);
comment on table public.conv_members is 'Somebody''s place in a conversation, with the settings that only they see.';
create index conv_members_user on public.conv_members (user_id, conversation_id);
create index conv_members_folder on public.conv_members (folder_id) where folder_id is not null;

create table public.join_requests (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  decided_by uuid references public.users on delete set null,
  decided_at public.moment,
  created_at timestamptz not null default clock_timestamp(),
  invite_link_id uuid,
  -- The link among whose uses this person is counted already.
  counted_link_id uuid,
  unique (conversation_id, user_id)
);
comment on table public.join_requests is 'Somebody asks to be let into a group or channel.';
create index on public.join_requests (decided_by) where decided_by is not null;
create index on public.join_requests (user_id);
create index join_requests_pending on public.join_requests (conversation_id, created_at desc) where status = 'pending';

-- Functions: who is who. Policies ask the ones that return ids: worked out once a query, not once a row.
-- Those that nearly every query asks are in plpgsql, which keeps their plan; plain SQL would be planned each time.

create function public.my_conversations() returns table (conversation_id uuid)
language plpgsql stable security definer set search_path = '' rows 100
as $$
begin
  return query select m.conversation_id from public.conv_members m where m.user_id = auth.uid();
end $$;
comment on function public.my_conversations() is 'The conversations that the caller belongs to.';
grant execute on function public.my_conversations() to authenticated;

create function public.my_admin_conversations() returns table (conversation_id uuid, owner_id uuid)
language plpgsql stable security definer set search_path = '' rows 10
as $$
begin
  return query
    select c.id, c.created_by
    from public.conv_members m join public.conversations c on c.id = m.conversation_id
    where m.user_id = auth.uid() and c.type in ('group', 'channel') and (m.role = 'admin' or c.created_by = m.user_id)
      and not exists (
        select from public.user_bans b
        where b.user_id = m.user_id and b.conversation_id = c.id and (b.expires_at is null or b.expires_at > now())
      );
end $$;
comment on function public.my_admin_conversations() is
  'The groups and channels that the caller runs: as an admin, or as the owner whatever the member row says. '
  'A ban from the chat suspends that.';
grant execute on function public.my_admin_conversations() to authenticated;

create function public.my_member_lists() returns table (conversation_id uuid, everyone_listed boolean)
language plpgsql stable security definer set search_path = '' rows 100
as $$
begin
  return query
    select c.id, c.type <> 'group' or my.runs or coalesce(c.member_list_visibility, 'everyone') = 'everyone'
    from public.conv_members m
    join public.conversations c on c.id = m.conversation_id
    cross join lateral (select m.role = 'admin' or c.created_by = m.user_id) as my (runs)
    where m.user_id = auth.uid()
      and (c.type <> 'group' or my.runs or c.member_list_visibility is distinct from 'hidden');
end $$;
comment on function public.my_member_lists() is
  'The conversations whose member list the caller may see: all of it, or the admins only.';
grant execute on function public.my_member_lists() to authenticated;

create function public.is_conv_member(conversation uuid) returns boolean
language plpgsql stable security definer set search_path = ''
as $$
begin
  return exists (
    select from public.conv_members m where m.conversation_id = conversation and m.user_id = auth.uid()
  );
end $$;
grant execute on function public.is_conv_member(uuid) to authenticated;

create function public.takes_part(conversation uuid) returns boolean
language plpgsql stable security definer set search_path = ''
as $$
begin
  return public.is_conv_member(conversation) and not public.banned_from(conversation, auth.uid()) and not exists (
    select from public.conversations c
    join public.conv_members m on m.conversation_id = c.id
    join public.blocks b on (b.blocker_id, b.blocked_id) in ((m.user_id, auth.uid()), (auth.uid(), m.user_id))
    where c.id = conversation and c.type = 'dm'
  );
end $$;
comment on function public.takes_part(uuid) is
  'The caller is a member who isn''t banned, and in a direct chat neither has blocked the other.';
grant execute on function public.takes_part(uuid) to authenticated;

create function public.is_conv_admin(conversation uuid) returns boolean
language sql stable security definer set search_path = ''
as $$ select exists (select from public.my_admin_conversations() a where a.conversation_id = conversation) $$;
grant execute on function public.is_conv_admin(uuid) to authenticated;

create function public.shares_chat_with(other uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (
    select from public.my_member_lists() mine join public.conv_members theirs using (conversation_id)
    where theirs.user_id = other and (mine.everyone_listed or theirs.role = 'admin')
  )
$$;
comment on function public.shares_chat_with(uuid) is 'The caller sees this person among the members of a chat.';
grant execute on function public.shares_chat_with(uuid) to authenticated;

create function public.may_set_role(conversation uuid, member uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (
    select from public.conversations c join public.conv_members me on me.conversation_id = c.id
    where c.id = conversation and c.type in ('group', 'channel') and me.user_id = auth.uid()
      and member <> me.user_id and member is distinct from c.created_by and public.takes_part(c.id)
      and (c.created_by = me.user_id or me.role = 'admin' and not exists (
        select from public.conv_members o where o.conversation_id = c.id and o.user_id = c.created_by
      ))
  )
$$;
comment on function public.may_set_role(uuid, uuid) is
  'Making and unmaking admins is the owner''s; once the owner has left, any admin''s.';
grant execute on function public.may_set_role(uuid, uuid) to authenticated;

create function public.may_remove_member(conversation uuid, member uuid, member_role text) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (
    select from public.conversations c
    where c.id = conversation and c.type in ('group', 'channel') and case
      when member = auth.uid() then true
      when member = c.created_by then false
      when member_role = 'admin' then public.may_set_role(conversation, member)
      else public.is_conv_admin(conversation)
    end
  )
$$;
comment on function public.may_remove_member(uuid, uuid, text) is
  'Everybody may leave, nobody removes the owner. Direct and saved chats are deleted, not left.';
grant execute on function public.may_remove_member(uuid, uuid, text) to authenticated;

create function public.can_pin_in_conversation(conv uuid, uid uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (
    select from public.conversations c join public.conv_members m on m.conversation_id = c.id
    where c.id = conv and m.user_id = uid and public.takes_part(conv) and (
      c.type in ('dm', 'saved') or m.role = 'admin' or c.created_by = uid
      or c.can_pin_messages = 'all' or c.allow_member_to_pin
    )
  )
$$;
comment on function public.can_pin_in_conversation(uuid, uuid) is
  'Whether a person may pin for everybody: members of groups and channels when either switch lets them.';
grant execute on function public.can_pin_in_conversation(uuid, uuid) to authenticated;

create function public.conversation_member_count(conv_id uuid) returns integer
language sql stable security definer set search_path = ''
as $$
  select count(*)::integer from public.conv_members m
  where m.conversation_id = conv_id and public.is_conv_member(conv_id)
$$;
comment on function public.conversation_member_count(uuid) is 'All members, those that the caller may not see too.';
grant execute on function public.conversation_member_count(uuid) to authenticated;

create function public.banned_from(conversation uuid, person uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (
    select from public.user_bans b
    where b.user_id = person and b.conversation_id = conversation and (b.expires_at is null or b.expires_at > now())
  )
$$;

create function public.is_open_to_all(chat public.conversations) returns boolean
language sql immutable set search_path = ''
as $$ select chat.type in ('group', 'channel') and chat.is_public $$;
comment on function public.is_open_to_all(public.conversations) is
  'Anybody may find it and join, or ask to when an admin has to approve.';

create function public.join_refusal(chat public.conversations, person uuid) returns text
language sql stable security definer set search_path = ''
as $$
  select case
    when public.banned_from(chat.id, person) then 'You were banned from this ' || chat.type || '.'
    when chat.require_email_verified and a.email_confirmed_at is null then 'Verify your e-mail address to join.'
    when chat.require_phone_verified and a.phone_confirmed_at is null then 'Verify your phone number to join.'
    when a.created_at > now() - make_interval(days => chat.min_account_age_days) then 'Your account is too new to join.'
  end
  from auth.users a where a.id = person
$$;
comment on function public.join_refusal(public.conversations, uuid) is
  'Why a person can''t come in, however open the door is. Null when they can.';

create function public.may_ask_to_join(conversation uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select public.is_open_to_all(c) and not public.is_conv_member(c.id) and public.join_refusal(c, auth.uid()) is null
  from public.conversations c where c.id = conversation
$$;
grant execute on function public.may_ask_to_join(uuid) to authenticated;

create function public.next_folder_place() returns integer
language sql volatile security definer set search_path = ''
as $$ select coalesce(max(f.position) + 1, 0) from public.chat_folders f where f.user_id = auth.uid() $$;
comment on function public.next_folder_place() is
  'A new folder comes last: two with the same place could never be put in another order.';
grant execute on function public.next_folder_place() to authenticated;
alter table public.chat_folders alter column position set default public.next_folder_place();

-- Rules

alter table public.chat_folders enable row level security;
alter table public.conversations enable row level security;
alter table public.conv_members enable row level security;
alter table public.join_requests enable row level security;

grant select, delete on public.chat_folders to authenticated;
grant insert (id, user_id, name, position, color, emoji), update (name, position, color, emoji)
  on public.chat_folders to authenticated;
create policy "own folders" on public.chat_folders to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- All but the invite link, which only admins read, in conversation_invites.
grant select (
  id, type, name, description, avatar_url, is_public, created_by, created_at,
  last_message_at, last_message_preview, last_message_sender_id,
  pinned_message_id, pins_updated_at, channel_pinned_post_id, disappearing_after_seconds,
  admins_only_post, announce_only, slow_mode_seconds, can_add_members, can_edit_info, can_pin_messages,
  allow_member_to_pin, allow_member_to_set_topic, member_tags_self, disable_member_invites,
  member_list_visibility, subscribers_visible, restrict_saving, mod_required_for_first_post,
  bot_messages_allowed, auto_mute_repeated_offenders, wiki_enabled, file_visibility,
  group_visibility, join_requires_approval, require_email_verified, require_phone_verified,
  min_account_age_days, captcha_on_join, max_members, invite_token_expires_at, invite_slug,
  welcome_message, rules, show_join_messages, show_leave_messages, preferred_language, auto_translate_to,
  category, background_image_url, theme_color, font_family, bubble_radius, archive_when_empty_days, archived_at
) on public.conversations to authenticated;
grant insert (type, name, description, avatar_url, is_public) on public.conversations to authenticated;
grant update (
  name, description, avatar_url, is_public, pinned_message_id, channel_pinned_post_id, disappearing_after_seconds,
  admins_only_post, announce_only, slow_mode_seconds, can_add_members, can_edit_info, can_pin_messages,
  allow_member_to_pin, allow_member_to_set_topic, member_tags_self, disable_member_invites,
  member_list_visibility, subscribers_visible, restrict_saving, mod_required_for_first_post,
  bot_messages_allowed, auto_mute_repeated_offenders, wiki_enabled, file_visibility,
  group_visibility, join_requires_approval, require_email_verified, require_phone_verified,
  min_account_age_days, captcha_on_join, max_members,
  invite_token, invite_token_created_at, invite_token_expires_at, invite_slug,
  welcome_message, rules, show_join_messages, show_leave_messages, preferred_language, auto_translate_to,
  category, background_image_url, theme_color, font_family, bubble_radius, archive_when_empty_days
) on public.conversations to authenticated;
create policy "members, and its maker before anybody is one" on public.conversations for select to authenticated
  using (
    id in (select conversation_id from public.my_conversations())
    or created_by = (select auth.uid()) and last_message_at is null
  );
create policy "start a chat" on public.conversations for insert to authenticated
  with check (created_by = (select auth.uid()));
-- Which settings is decided by guard_conversation, which can say why not.
create policy "members change settings" on public.conversations for update to authenticated
  using (id in (select conversation_id from public.my_conversations()));

grant select (conversation_id, user_id, role, joined_at, last_read_at), insert (conversation_id, user_id, role),
  update (conversation_id, user_id, role, muted_until, pinned_at, archived_at, marked_unread, folder_id, wallpaper),
  delete on public.conv_members to authenticated;
create policy "members see each other" on public.conv_members for select to authenticated
  using (
    user_id = (select auth.uid())
    or conversation_id in (select conversation_id from public.my_member_lists() where everyone_listed)
    or role = 'admin' and conversation_id in (select conversation_id from public.my_member_lists())
    -- Rows of this very statement, so that an insert can name the people it added.
    or added_by = (select auth.uid()) and joined_at >= statement_timestamp()
  );
-- Who comes in is decided by admit_member, which can say why not.
create policy "join or be added" on public.conv_members for insert to authenticated with check (true);
create policy "own settings, other people's roles" on public.conv_members for update to authenticated
  using (user_id = (select auth.uid()) or public.may_set_role(conversation_id, user_id));
create policy "leave, or remove people" on public.conv_members for delete to authenticated
  using (public.may_remove_member(conversation_id, user_id, role));

grant select, insert (conversation_id, user_id, status),
  update (conversation_id, user_id, status, decided_by, decided_at) on public.join_requests to authenticated;
create policy "own requests, and those to my groups" on public.join_requests for select to authenticated
  using (
    user_id = (select auth.uid()) or conversation_id in (select conversation_id from public.my_admin_conversations())
  );
create policy "ask" on public.join_requests for insert to authenticated
  with check (user_id = (select auth.uid()) and status = 'pending' and public.may_ask_to_join(conversation_id));
create policy "ask again" on public.join_requests for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and status = 'pending' and public.may_ask_to_join(conversation_id));
-- Only who asks makes a request wait, or an admin could pull back in whoever has once come by a link.
create policy "decide" on public.join_requests for update to authenticated
  using (status = 'pending' and conversation_id in (select conversation_id from public.my_admin_conversations()))
  with check (conversation_id in (select conversation_id from public.my_admin_conversations()));

-- Views

create view public.my_conv_members with (security_barrier) as
  select conversation_id, user_id, role, joined_at, last_read_at, seen_at, muted_until, pinned_at, archived_at,
    last_mention_at, marked_unread, folder_id, wallpaper, removed_at
  from public.conv_members where user_id = auth.uid();
comment on view public.my_conv_members is 'The caller''s memberships with the settings that only they see.';
grant select on public.my_conv_members to authenticated;

create view public.conversation_invites with (security_barrier) as
  select id as conversation_id, invite_token, invite_token_created_at, invite_token_expires_at
  from public.conversations where id in (select a.conversation_id from public.my_admin_conversations() a);
comment on view public.conversation_invites is 'The main invite link of the groups and channels that the caller runs.';
grant select on public.conversation_invites to authenticated;

-- Functions: opening direct chats

create function public.dm_key(a uuid, b uuid) returns text
language sql immutable set search_path = ''
as $$ select least(a, b) || ':' || greatest(a, b) $$;

create function public.dm_refusal(sender uuid, recipient uuid) returns text
language sql stable security definer set search_path = ''
as $$
  select case
    when sender = recipient then 'You can''t start a chat with yourself.'
    when u.id is null then 'This person was not found.'
    when public.are_blocked(sender, recipient) then 'You can''t message this person.'
    when public.may_reach(u.who_can_message, recipient, sender) then null
    when u.who_can_message = 'contacts_only' then named || ' only accepts messages from existing contacts.'
    else named || ' isn''t accepting messages.'
  end
  from (select recipient) as wanted (id)
  left join public.users u using (id)
  cross join lateral (select coalesce(public.name_for(sender, u), 'This person')) as n (named)
$$;
comment on function public.dm_refusal(uuid, uuid) is 'Why a direct chat can''t be started. Null when it can.';

create function public.resolve_dm(other_user uuid) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  found_id uuid;
begin
  select id into found_id from public.conversations where dm_pair = public.dm_key(auth.uid(), other_user);
  if found_id is not null then
    return found_id;
  end if;
  begin
    insert into public.conversations (type) values ('dm') returning id into found_id;
    insert into public.conv_members (conversation_id, user_id)
      values (found_id, auth.uid()), (found_id, other_user);
    return found_id;
  exception when unique_violation then
    -- The other one was quicker.
    select id into strict found_id from public.conversations where dm_pair = public.dm_key(auth.uid(), other_user);
    return found_id;
  end;
end $$;
comment on function public.resolve_dm(uuid) is 'The one direct chat of the caller and another person, made when missing.';
grant execute on function public.resolve_dm(uuid) to authenticated;

create function public.get_or_create_dm(other_user uuid) returns uuid
language sql security definer set search_path = ''
as $$ select public.resolve_dm(other_user) $$;
grant execute on function public.get_or_create_dm(uuid) to authenticated;

-- Functions: joining

create function public.join_public_chat(conv uuid) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  chat public.conversations;
  refusal text;
begin
  select * into chat from public.conversations where id = conv;
  if public.is_conv_member(conv) then
    return 'member';
  end if;
  if chat.id is null or not public.is_open_to_all(chat) then
    raise exception 'You need an invitation to join.' using errcode = 'insufficient_privilege';
  end if;
  refusal := public.join_refusal(chat, auth.uid());
  if refusal is not null then
    raise exception '%', refusal using errcode = 'insufficient_privilege';
  end if;
  if chat.join_requires_approval then
    insert into public.join_requests (conversation_id, user_id) values (conv, auth.uid())
      on conflict (conversation_id, user_id) do update set status = 'pending', invite_link_id = null;
    return 'requested';
  end if;
  insert into public.conv_members (conversation_id, user_id) values (conv, auth.uid()) on conflict do nothing;
  return 'joined';
end $$;
grant execute on function public.join_public_chat(uuid) to authenticated;

-- Triggers

create function public.admit_to_dm(chat public.conversations, person uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  me uuid := auth.uid();
  refusal text;
begin
  if me is null or person = me and chat.created_by = me then
    return;
  end if;
  if chat.created_by is distinct from me or chat.dm_pair is not null or not public.is_conv_member(chat.id) then
    raise exception 'A direct chat is for two.' using errcode = 'insufficient_privilege';
  end if;
  refusal := public.dm_refusal(me, person);
  if refusal is not null then
    raise exception '%', refusal using errcode = 'insufficient_privilege';
  end if;
  -- Its key refuses a second chat of the same two.
  update public.conversations set dm_pair = public.dm_key(me, person) where id = chat.id;
end $$;

create function public.admit_member() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  me uuid := auth.uid();
  chat public.conversations;
  present boolean;
  runs boolean;
  refusal text;
begin
  -- People who come at the same moment take turns here, or a full group would overflow.
  select * into chat from public.conversations where id = new.conversation_id for no key update;
  -- Held, or a member could leave before the key is asked, and come back unchecked in any role.
  perform from public.conv_members m where m.conversation_id = new.conversation_id and m.user_id = new.user_id for key share;
  present := found;
  -- The keys refuse it. That another person is here already is told only to who may add them.
  if chat.id is null or present and (me is null or new.user_id = me) then
    return new;
  end if;

  if chat.type = 'dm' then
    perform public.admit_to_dm(chat, new.user_id);
    new.role := 'member';
    return new;
  end if;
  if chat.type = 'saved' then
    if new.user_id is distinct from chat.created_by or new.user_id <> me then
      raise exception 'Saved Messages are for one.' using errcode = 'insufficient_privilege';
    end if;
    return new;
  end if;
  if new.user_id = me and chat.created_by = me
    and not exists (select from public.conv_members m where m.conversation_id = chat.id) then
    new.role := 'admin';
    return new;
  end if;

  if me is not null and new.role <> 'member' then
    raise exception 'Only the group owner can make or remove admins.' using errcode = 'insufficient_privilege';
  end if;
  if new.user_id = me then
    refusal := coalesce(public.join_refusal(chat, me), case
      -- Only an admin or a working invite link approves a request.
      when exists (
        select from public.join_requests r
        where r.conversation_id = chat.id and r.user_id = me
          and r.status = 'approved' and r.decided_at >= statement_timestamp()
      ) then null
      when not public.is_open_to_all(chat) then 'You need an invitation to join.'
      when chat.join_requires_approval then 'An admin has to let you in.'
    end);
    if refusal is not null then
      raise exception '%', refusal using errcode = 'insufficient_privilege';
    end if;
  elsif me is not null then
    runs := public.is_conv_admin(chat.id);
    if not runs and not (
      chat.type = 'group' and public.takes_part(chat.id) and coalesce(chat.can_add_members, 'all') = 'all'
      and not coalesce(chat.disable_member_invites, false) and not coalesce(chat.join_requires_approval, false)
    ) then
      raise exception 'Only admins can add people here.' using errcode = 'insufficient_privilege';
    end if;
    if present then
      return case when runs or coalesce(chat.member_list_visibility, 'everyone') = 'everyone' then new end;
    end if;
    -- Left out without an error: the app tells how many people don't let themselves be added.
    -- Whoever asked to come in isn't asked again.
    if public.banned_from(chat.id, new.user_id) or not exists (
      select from public.users u where u.id = new.user_id and (
        public.may_reach(u.who_can_add_to_groups, u.id, me)
        or exists (select from public.bots b where b.user_id = u.id and b.owner_id = me)
        or runs and exists (
          select from public.join_requests r
          where r.conversation_id = chat.id and r.user_id = u.id
            and (r.status = 'pending' or r.status = 'approved' and r.decided_at >= statement_timestamp())
        )
      )
    ) then
      return null;
    end if;
  end if;

  if chat.max_members <= (select count(*) from public.conv_members m where m.conversation_id = chat.id) then
    raise exception 'This % is full.', chat.type using errcode = 'insufficient_privilege';
  end if;
  -- An owner who comes back runs the chat again, also for all that goes by the role alone.
  if new.user_id = chat.created_by then
    new.role := 'admin';
  end if;
  return new;
end $$;
comment on function public.admit_member() is 'All rules of getting into a conversation.';
create trigger admit_member before insert on public.conv_members
  for each row execute function public.admit_member();

-- A change that isn't allowed touches no row, which is what the app looks at.
create function public.guard_member() returns trigger
language plpgsql set search_path = ''
as $$
begin
  if current_user not in ('anon', 'authenticated') then
    return new;
  end if;
  if (new.conversation_id, new.user_id) <> (old.conversation_id, old.user_id) then
    return null;
  end if;
  if old.user_id = auth.uid() then
    return case when new.role = old.role then new end;
  end if;
  -- Of somebody else's row only the role changes, whatever else was sent.
  old.role := new.role;
  return old;
end $$;
create trigger guard_member before update on public.conv_members
  for each row execute function public.guard_member();

create function public.date_decision() returns trigger
language plpgsql set search_path = ''
as $$
begin
  -- Who asked, and where, stays: an admin decides on requests and makes none in another's name.
  new.user_id := old.user_id;
  new.conversation_id := old.conversation_id;
  if new.status = 'pending' and old.status <> 'pending' then
    new.created_at := clock_timestamp();
    -- Only the backend can tell that somebody came by a link this time.
    if current_user = 'authenticated' then
      new.invite_link_id := null;
    end if;
  end if;
  new.decided_by := case when new.status <> 'pending' then auth.uid() end;
  new.decided_at := case when new.status <> 'pending' then clock_timestamp() end;
  return new;
end $$;
create trigger date_decision before update on public.join_requests
  for each row execute function public.date_decision();

create function public.settle_join_request() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  update public.join_requests set status = 'approved'
    where conversation_id = new.conversation_id and user_id = new.user_id and status = 'pending';
  return null;
end $$;
create trigger settle_join_request after insert on public.conv_members
  for each row execute function public.settle_join_request();

-- Approving lets the person in at once: a group that is full refuses the approval too.
create function public.let_in() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.conv_members (conversation_id, user_id) values (new.conversation_id, new.user_id)
    on conflict do nothing;
  if public.banned_from(new.conversation_id, new.user_id) then
    raise exception 'This person is banned here.' using errcode = 'insufficient_privilege';
  end if;
  return null;
end $$;
create trigger let_in after update on public.join_requests
  for each row when (new.status = 'approved' and old.status <> 'approved') execute function public.let_in();

-- A person has one saved chat; without its member it could neither be seen nor replaced.
create function public.open_saved_chat() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.conv_members (conversation_id, user_id, role) values (new.id, new.created_by, 'admin');
  return null;
end $$;
create trigger open_saved_chat after insert on public.conversations
  for each row when (new.type = 'saved') execute function public.open_saved_chat();

create function public.keep_visibility() returns trigger
language plpgsql set search_path = ''
as $$
begin
  if tg_op = 'INSERT' or new.is_public <> old.is_public then
    new.group_visibility := case when new.is_public then 'public' else 'private' end;
  else
    new.is_public := coalesce(new.group_visibility = 'public', old.is_public);
  end if;
  return new;
end $$;
comment on function public.keep_visibility() is
  'Channels are made public by one column, groups by the other: the two say the same.';
create trigger keep_visibility before insert or update of is_public, group_visibility on public.conversations
  for each row execute function public.keep_visibility();

create function public.guard_conversation() returns trigger
language plpgsql set search_path = ''
as $$
declare
  changed text[];
  allowed text[];
begin
  if current_user not in ('anon', 'authenticated') then
    return new;
  end if;
  if not public.takes_part(old.id) then
    raise exception '%', case old.type when 'dm' then 'You can''t message this person.' else 'You are banned from this chat.' end
      using errcode = 'insufficient_privilege';
  end if;
  changed := array(
    select key from jsonb_each(to_jsonb(new)) n join jsonb_each(to_jsonb(old)) o using (key)
    where n.value is distinct from o.value
  );
  if 'pinned_message_id' = any (changed) then
    if not public.can_pin_in_conversation(old.id, auth.uid()) then
      raise exception 'Only admins can pin messages here.' using errcode = 'insufficient_privilege';
    end if;
    new.pins_updated_at := clock_timestamp();
  end if;
  allowed := case
    when old.type in ('dm', 'saved') then array[
      'pinned_message_id', 'disappearing_after_seconds', 'restrict_saving',
      'theme_color', 'background_image_url', 'font_family', 'bubble_radius'
    ]
    when old.can_edit_info = 'all' then array['pinned_message_id', 'name', 'description', 'avatar_url']
    else array['pinned_message_id']
  end;
  if not changed <@ allowed and not public.is_conv_admin(old.id) then
    raise exception 'Only admins can change this.' using errcode = 'insufficient_privilege';
  end if;
  return new;
end $$;
comment on function public.guard_conversation() is
  'Who may change which setting. A refusal is an error, so that no screen takes it for success.';
create trigger guard_conversation before update on public.conversations
  for each row execute function public.guard_conversation();

alter publication supabase_realtime add table public.conversations;
