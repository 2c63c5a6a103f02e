-- Invite links of groups and channels, and the tags that their members carry.

-- Tables

create function public.invite_token() returns text
language sql volatile set search_path = ''
as $$ select replace(gen_random_uuid()::text, '-', '') $$;
grant execute on function public.invite_token() to authenticated;

create table public.conv_invite_links (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.conversations on delete cascade,
  created_by uuid default auth.uid() references public.users on delete set null,
  token text not null unique default public.invite_token(),
  name text check (char_length(name) <= 32),
  expires_at public.moment,
  usage_limit integer check (usage_limit between 1 and 100000),
  -- People whom the link let in; where an admin has to agree, those who were approved.
  uses integer not null default 0,
  requires_approval boolean not null default false,
  revoked_at public.moment,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.conv_invite_links is 'A further invite link, for one of the places where admins share them.';
create index on public.conv_invite_links (conversation_id, created_at desc);
create index on public.conv_invite_links (created_by);

alter table public.join_requests
  add foreign key (invite_link_id) references public.conv_invite_links on delete set null;
create index on public.join_requests (invite_link_id) where invite_link_id is not null;

create table public.issued_invite_tokens (token text primary key);
comment on table public.issued_invite_tokens is
  'A token that a link has or had. It outlasts link and chat: main tokens are made by phones, and whoever could take '
  'an old one would lead everybody who still holds it into their own group.';

create table public.conv_member_tags (
  conversation_id uuid not null,
  user_id uuid not null,
  tag text not null check (char_length(tag) between 1 and 16),
  by_admin boolean not null default false,
  primary key (conversation_id, user_id),
  -- Who leaves takes the tag along.
  foreign key (conversation_id, user_id) references public.conv_members on delete cascade
);
comment on table public.conv_member_tags is 'A word or two beside a member''s name.';

-- Rules

alter table public.conv_invite_links enable row level security;
alter table public.issued_invite_tokens enable row level security;
alter table public.conv_member_tags enable row level security;

grant select, delete on public.conv_invite_links to authenticated;
grant insert (id, conversation_id, created_by, name, expires_at, usage_limit, requires_approval),
  update (name, expires_at, usage_limit, requires_approval, revoked_at) on public.conv_invite_links to authenticated;
create policy "admins see links" on public.conv_invite_links for select to authenticated
  using (conversation_id in (select conversation_id from public.my_admin_conversations()));
create policy "admins make links" on public.conv_invite_links for insert to authenticated with check (
  created_by = (select auth.uid()) and conversation_id in (select conversation_id from public.my_admin_conversations())
);
-- What was revoked stays revoked.
create policy "admins change links that work" on public.conv_invite_links for update to authenticated
  using (revoked_at is null and conversation_id in (select conversation_id from public.my_admin_conversations()))
  with check (conversation_id in (select conversation_id from public.my_admin_conversations()));
create policy "admins delete links" on public.conv_invite_links for delete to authenticated
  using (conversation_id in (select conversation_id from public.my_admin_conversations()));

grant select on public.conv_member_tags to authenticated;
-- Where the member list is hidden, the tags must not stand in for it.
create policy "of the members that I see, or see writing" on public.conv_member_tags for select to authenticated using (
  conversation_id in (select conversation_id from public.my_member_lists() where everyone_listed)
  or conversation_id in (select conversation_id from public.my_conversations()) and (
    exists (
      select from public.conv_members m
      where m.conversation_id = conv_member_tags.conversation_id and m.user_id = conv_member_tags.user_id
    )
    or exists (
      select from public.messages m
      where m.conversation_id = conv_member_tags.conversation_id and m.sender_id = conv_member_tags.user_id
    )
  )
);

-- Functions: invitations

create function public.find_invite(p_token text)
returns table (conversation_id uuid, link_id uuid, status text, requires_approval boolean)
language sql stable security definer set search_path = ''
as $$
  select c.id, l.id, case
      when l.revoked_at is not null then 'revoked'
      when l.expires_at <= now() then 'expired'
      when l.uses >= l.usage_limit then 'used_up'
      else 'ok'
    end, l.requires_approval or coalesce(c.join_requires_approval, false)
  from public.conv_invite_links l join public.conversations c on c.id = l.conversation_id
  where l.token = p_token
  union all
  select c.id, null::uuid, case when c.invite_token_expires_at <= now() then 'expired' else 'ok' end,
    coalesce(c.join_requires_approval, false)
  from public.conversations c where c.invite_token = p_token and c.type in ('group', 'channel')
  limit 1
$$;
comment on function public.find_invite(text) is 'Where a token of either kind leads, and whether it still does.';

create function public.preview_invite(p_token text) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select coalesce((
    select jsonb_build_object(
      'status', i.status, 'id', c.id, 'type', c.type, 'name', c.name, 'avatar_url', c.avatar_url,
      'member_count', public.shown_member_count(c),
      'description', c.description, 'requires_approval', i.requires_approval,
      'is_member', public.is_conv_member(c.id),
      'request_pending', exists (
        select from public.join_requests r
        where r.conversation_id = c.id and r.user_id = auth.uid() and r.status = 'pending'
      )
    )
    from public.find_invite(p_token) i join public.conversations c on c.id = i.conversation_id
  ), '{"status": "invalid"}')
$$;
comment on function public.preview_invite(text) is 'What somebody who holds a link may know before they join.';
grant execute on function public.preview_invite(text) to authenticated;

create function public.join_by_invite(p_token text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  invite record;
  chat public.conversations;
  refusal text;
begin
  -- People who come at the same moment take turns, or a link would let in more than its limit.
  perform from public.conv_invite_links l where l.token = p_token for update;
  select * into invite from public.find_invite(p_token);
  select * into chat from public.conversations c where c.id = invite.conversation_id;
  if public.is_conv_member(chat.id) then
    return jsonb_build_object('conversation_id', chat.id, 'status', 'joined');
  end if;
  refusal := case coalesce(invite.status, 'invalid')
    when 'ok' then public.join_refusal(chat, auth.uid())
    when 'expired' then 'This invite link has expired.'
    when 'revoked' then 'This invite link was revoked.'
    when 'used_up' then 'This invite link has reached its limit.'
    else 'This invite link doesn''t work.'
  end;
  if refusal is not null then
    raise exception '%', refusal using errcode = 'insufficient_privilege';
  end if;

  insert into public.join_requests (conversation_id, user_id, invite_link_id)
    values (chat.id, auth.uid(), invite.link_id)
    on conflict (conversation_id, user_id) do update
      set status = 'pending', invite_link_id = excluded.invite_link_id, created_at = clock_timestamp();
  if invite.requires_approval then
    return jsonb_build_object('conversation_id', chat.id, 'status', 'requested');
  end if;
  -- An invitation is a request that is granted at once.
  update public.join_requests set status = 'approved' where conversation_id = chat.id and user_id = auth.uid();
  return jsonb_build_object('conversation_id', chat.id, 'status', 'joined');
end $$;
grant execute on function public.join_by_invite(text) to authenticated;

create function public.join_conversation_by_token(token text) returns uuid
language sql security definer set search_path = ''
as $$ select (public.join_by_invite(token) ->> 'conversation_id')::uuid $$;
comment on function public.join_conversation_by_token(text) is 'For apps from before links could ask for approval.';
grant execute on function public.join_conversation_by_token(text) to authenticated;

-- Functions: tags

create function public.set_member_tag(p_conv uuid, p_user uuid, p_tag text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  runs boolean := public.is_conv_admin(p_conv);
  wanted text := left(btrim(p_tag), 16);
begin
  if not runs and (
    p_user is distinct from auth.uid() or not public.takes_part(p_conv)
    or not exists (select from public.conversations c where c.id = p_conv and c.member_tags_self)
  ) then
    raise exception 'Only admins can set tags here.' using errcode = 'insufficient_privilege';
  end if;
  if not runs and exists (
    select from public.conv_member_tags t where t.conversation_id = p_conv and t.user_id = p_user and t.by_admin
  ) then
    raise exception 'An admin set this tag, so only admins can change it.' using errcode = 'insufficient_privilege';
  end if;
  if coalesce(wanted, '') = '' then
    delete from public.conv_member_tags t where t.conversation_id = p_conv and t.user_id = p_user;
  elsif not exists (select from public.conv_members m where m.conversation_id = p_conv and m.user_id = p_user) then
    raise exception 'This person is no longer here.' using errcode = 'insufficient_privilege';
  else
    insert into public.conv_member_tags (conversation_id, user_id, tag, by_admin)
      values (p_conv, p_user, wanted, runs)
      on conflict (conversation_id, user_id) do update set tag = excluded.tag, by_admin = excluded.by_admin;
  end if;
end $$;
comment on function public.set_member_tag(uuid, uuid, text) is 'Sets a tag, or removes it when the text is empty.';
grant execute on function public.set_member_tag(uuid, uuid, text) to authenticated;

-- Triggers

create function public.issue_token() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.issued_invite_tokens values (to_jsonb(new) ->> tg_argv[0]) on conflict do nothing;
  if not found then
    raise exception 'This link was in use before. Make a new one.' using errcode = 'insufficient_privilege';
  end if;
  return null;
end $$;
create trigger issue_token after update of invite_token on public.conversations for each row
  when (new.invite_token is not null and new.invite_token is distinct from old.invite_token)
  execute function public.issue_token('invite_token');
create trigger issue_token after insert on public.conv_invite_links
  for each row execute function public.issue_token('token');

create function public.count_invite() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- Else one person could use a link up by coming and going.
  if new.invite_link_id is distinct from old.counted_link_id then
    update public.conv_invite_links set uses = uses + 1 where id = new.invite_link_id;
    new.counted_link_id := new.invite_link_id;
  end if;
  return new;
end $$;
create trigger count_invite before update on public.join_requests
  for each row when (new.status = 'approved' and old.status <> 'approved' and new.invite_link_id is not null)
  execute function public.count_invite();
