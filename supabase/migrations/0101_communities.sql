-- Communities: groups and channels under one roof, with members and announcements.

-- Tables

create table public.communities (
  id uuid primary key default public.new_id(),
  -- The owner, whatever their member row says.
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  name text not null check (char_length(name) <= 60 and btrim(name) <> ''),
  slug text unique,
  description text check (char_length(description) <= 200),
  avatar_url public.media_address,
  banner_url public.media_address,
  is_public boolean not null default true,
  is_verified boolean not null default false,
  is_official boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.communities is 'People who share several groups and channels, and decide things together.';
create index on public.communities (owner_id);
create index on public.communities (created_at desc) where is_public;

create table public.community_members (
  community_id uuid not null references public.communities on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  role text not null default 'member' check (role in ('owner', 'admin', 'mod', 'member')),
  joined_at timestamptz not null default clock_timestamp(),
  primary key (community_id, user_id)
);
comment on table public.community_members is 'Somebody''s place in a community.';
create index on public.community_members (user_id);
create index on public.community_members (community_id, joined_at);

create table public.community_channels (
  community_id uuid not null references public.communities on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  category_id uuid,
  position public.quantity not null default 0,
  primary key (community_id, conversation_id)
);
comment on table public.community_channels is 'A group or channel that is linked to a community.';
create index on public.community_channels (conversation_id);

create table public.community_announcements (
  id uuid primary key default gen_random_uuid(),
  community_id uuid not null references public.communities on delete cascade,
  posted_by uuid default auth.uid() references public.users on delete set null,
  title text not null check (char_length(title) <= 120 and btrim(title) <> ''),
  body_md text check (char_length(body_md) <= 1000),
  pinned boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.community_announcements is 'What an admin tells the members of a community.';
create index on public.community_announcements (community_id, pinned desc, created_at desc);
create index on public.community_announcements (posted_by);

-- Functions: who is who

create function public.my_communities() returns table (community_id uuid, is_admin boolean, is_owner boolean)
language sql stable security definer set search_path = '' rows 10
as $$
  select c.id, true, true from public.communities c where c.owner_id = auth.uid()
  union all
  select c.id, m.role in ('owner', 'admin'), false
  from public.community_members m join public.communities c on c.id = m.community_id
  where m.user_id = auth.uid() and c.owner_id <> m.user_id
$$;
comment on function public.my_communities() is 'The communities that the caller belongs to, and as what.';
grant execute on function public.my_communities() to authenticated;

-- Rules

alter table public.communities enable row level security;
alter table public.community_members enable row level security;
alter table public.community_channels enable row level security;
alter table public.community_announcements enable row level security;

grant select, delete, insert (id, owner_id, name, description, is_public), update (name, description, is_public)
  on public.communities to authenticated;
create policy "public ones, and my own" on public.communities for select to authenticated
  using (is_public or owner_id = (select auth.uid()) or id in (select community_id from public.my_communities()));
create policy "found one" on public.communities for insert to authenticated
  with check (owner_id = (select auth.uid()));
create policy "the owner changes it" on public.communities for update to authenticated
  using (owner_id = (select auth.uid()));
create policy "the owner deletes it" on public.communities for delete to authenticated
  using (owner_id = (select auth.uid()));

grant select, delete, insert (community_id, user_id, role), update (role) on public.community_members to authenticated;
create policy "with the community" on public.community_members for select to authenticated
  using (user_id = (select auth.uid()) or community_id in (select id from public.communities));
create policy "join a public one" on public.community_members for insert to authenticated with check (
  user_id = (select auth.uid()) and role = 'member'
  and exists (select from public.communities c where c.id = community_id and c.is_public)
);
create policy "the owner gives roles" on public.community_members for update to authenticated
  using (
    role <> 'owner' and user_id <> (select auth.uid())
    and community_id in (select community_id from public.my_communities() where is_owner)
  )
  with check (role in ('admin', 'member'));
create policy "leave, or remove people" on public.community_members for delete to authenticated using (
  role <> 'owner' and (
    user_id = (select auth.uid())
    or community_id in (select community_id from public.my_communities() where is_owner)
    or role <> 'admin' and community_id in (select community_id from public.my_communities() where is_admin)
  )
);

grant select, delete, insert (community_id, conversation_id, position), update (community_id, conversation_id, position)
  on public.community_channels to authenticated;
create policy "with the community" on public.community_channels for select to authenticated
  using (community_id in (select id from public.communities));
create policy "admins link the chats that they run" on public.community_channels to authenticated
  using (community_id in (select community_id from public.my_communities() where is_admin))
  with check (
    community_id in (select community_id from public.my_communities() where is_admin)
    and conversation_id in (select conversation_id from public.my_admin_conversations())
  );

grant select, insert (id, community_id, posted_by, title, body_md) on public.community_announcements to authenticated;
create policy "members read" on public.community_announcements for select to authenticated
  using (community_id in (select community_id from public.my_communities()));
create policy "admins post" on public.community_announcements for insert to authenticated with check (
  posted_by = (select auth.uid()) and community_id in (select community_id from public.my_communities() where is_admin)
);

-- Functions: linked chats

create function public.community_linked_chats(cid uuid) returns table (
  conversation_id uuid, name text, type text, avatar_url text, member_count integer, is_member boolean, joinable boolean
)
language sql stable security definer set search_path = ''
as $$
  select c.id, c.name, c.type, c.avatar_url,
    public.shown_member_count(c), public.is_conv_member(c.id), public.is_open_to_all(c)
  from public.communities community
  join public.community_channels link on link.community_id = community.id
  join public.conversations c on c.id = link.conversation_id
  where community.id = cid
    and (community.is_public or community.id in (select mine.community_id from public.my_communities() mine))
    -- Whoever linked a private chat may have been removed from it since, and must not keep a window on it.
    and (public.is_open_to_all(c) or public.is_conv_member(c.id) or exists (
      select from public.community_members keeper
      join public.conv_members m on m.conversation_id = c.id and m.user_id = keeper.user_id
      where keeper.community_id = cid and keeper.role in ('owner', 'admin')
        and (m.role = 'admin' or m.user_id = c.created_by)
    ))
  order by link.position, c.created_at
$$;
comment on function public.community_linked_chats(uuid) is 'Names the chats also to people who may not read them.';
grant execute on function public.community_linked_chats(uuid) to authenticated;

-- Triggers

create function public.seat_community_owner() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.community_members (community_id, user_id, role) values (new.id, new.owner_id, 'owner');
  return null;
end $$;
create trigger seat_community_owner after insert on public.communities
  for each row execute function public.seat_community_owner();

create trigger refuse_too_many after insert on public.community_channels for each row
  execute function public.refuse_too_many('community_id', 200, 'A community can link up to 200 chats.');

create function public.hand_over_communities() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  with heirs as (
    update public.community_members set role = 'owner' where (community_id, user_id) in (
      select distinct on (c.id) c.id, m.user_id
      from public.communities c join public.community_members m on m.community_id = c.id
      where c.owner_id = old.id and m.role = 'admin' and m.user_id <> old.id
      order by c.id, m.joined_at
    )
    returning community_id, user_id
  )
  update public.communities c set owner_id = heirs.user_id from heirs where c.id = heirs.community_id;
  return old;
end $$;
comment on function public.hand_over_communities() is
  'When the owner''s account goes, the admin who joined first takes over. A community without one goes too.';
create trigger hand_over_communities before delete on public.users
  for each row execute function public.hand_over_communities();
