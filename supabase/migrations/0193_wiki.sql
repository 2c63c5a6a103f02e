-- The wiki of a group or channel: pages in categories, with every saved version, followers and comments.

-- Tables

create table public.wiki_categories (
  id uuid primary key default public.new_id(),
  conversation_id uuid not null references public.conversations on delete cascade,
  name text not null check (char_length(name) between 1 and 40),
  position public.quantity not null default 0,
  created_by uuid default auth.uid() references public.users on delete set null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.wiki_categories is 'A heading under which a wiki files its pages.';
create index wiki_categories_conversation on public.wiki_categories (conversation_id, position);
create index wiki_categories_creator on public.wiki_categories (created_by);

create table public.wiki_pages (
  id uuid primary key default public.new_id(),
  conversation_id uuid not null references public.conversations on delete cascade,
  category_id uuid references public.wiki_categories on delete set null,
  author_id uuid default auth.uid() references public.users on delete set null,
  last_edited_by uuid references public.users on delete set null,
  slug public.short_text not null,
  title text not null check (char_length(title) between 1 and 140),
  body_md text not null default '' check (char_length(body_md) <= 50000),
  published boolean not null default true,
  created_at timestamptz not null default clock_timestamp(),
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.wiki_pages is 'A page as it stands now.';
create index wiki_pages_conversation on public.wiki_pages (conversation_id, updated_at desc);
create index wiki_pages_category on public.wiki_pages (category_id);
create index wiki_pages_author on public.wiki_pages (author_id);
create index wiki_pages_editor on public.wiki_pages (last_edited_by);

create table public.wiki_page_history (
  id uuid primary key default gen_random_uuid(),
  page_id uuid not null references public.wiki_pages on delete cascade,
  edited_by uuid references public.users on delete set null,
  title text not null,
  body_md text not null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.wiki_page_history is 'A saved version of a page, the first and the current one included.';
create index wiki_page_history_page on public.wiki_page_history (page_id, created_at desc);
create index wiki_page_history_editor on public.wiki_page_history (edited_by);

create table public.wiki_subscriptions (
  page_id uuid not null references public.wiki_pages on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  seen_at public.moment default clock_timestamp(),
  primary key (page_id, user_id)
);
comment on table public.wiki_subscriptions is 'Somebody follows a page. A version saved after seen_at is news to them.';
create index wiki_subscriptions_user on public.wiki_subscriptions (user_id);

create table public.wiki_page_comments (
  id uuid primary key default public.new_id(),
  page_id uuid not null references public.wiki_pages on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  body text not null check (char_length(body) between 1 and 2000),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.wiki_page_comments is 'A comment under a page. It is never edited.';
create index wiki_page_comments_page on public.wiki_page_comments (page_id, created_at);
create index wiki_page_comments_user on public.wiki_page_comments (user_id);

-- Rules

create function public.my_wikis() returns table (conversation_id uuid, writes boolean, moderates boolean)
language sql stable security definer set search_path = '' rows 100
as $$
  select c.id, c.type = 'group' or c.type = 'channel' and my.runs, my.runs
  from public.conv_members m
  join public.conversations c on c.id = m.conversation_id
  cross join lateral (select m.role = 'admin' or c.created_by is not distinct from m.user_id) as my (runs)
  where m.user_id = auth.uid() and not public.banned_from(c.id, m.user_id)
$$;
comment on function public.my_wikis() is
  'The wikis that the caller takes part in. In a group every member writes too; in a direct chat nobody.';
grant execute on function public.my_wikis() to authenticated;

alter table public.wiki_categories enable row level security;
grant select, delete, insert (id, conversation_id, created_by, name, position), update (name)
  on public.wiki_categories to authenticated;
create policy "members read" on public.wiki_categories for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));
create policy "writers add, creators and moderators change" on public.wiki_categories to authenticated
  using (conversation_id in (
    select conversation_id from public.my_wikis() where moderates or created_by = (select auth.uid())
  ));
create policy "added by a writer, in their own name" on public.wiki_categories as restrictive for insert to authenticated
  with check (
    created_by = (select auth.uid()) and conversation_id in (select conversation_id from public.my_wikis() where writes)
  );

alter table public.wiki_pages enable row level security;
grant select, delete, insert (id, conversation_id, category_id, author_id, slug, title, body_md, published),
  update (category_id, title, body_md) on public.wiki_pages to authenticated;
create policy "members read" on public.wiki_pages for select to authenticated
  using (conversation_id in (select conversation_id from public.my_conversations()));
create policy "writers add" on public.wiki_pages for insert to authenticated
  with check (
    author_id = (select auth.uid()) and conversation_id in (select conversation_id from public.my_wikis() where writes)
  );
create policy "writers edit" on public.wiki_pages for update to authenticated
  using (conversation_id in (select conversation_id from public.my_wikis() where writes));
create policy "the author and moderators delete" on public.wiki_pages for delete to authenticated
  using (conversation_id in (
    select conversation_id from public.my_wikis() where moderates or author_id = (select auth.uid())
  ));

alter table public.wiki_page_history enable row level security;
grant select on public.wiki_page_history to authenticated;
create policy "versions of readable pages" on public.wiki_page_history for select to authenticated
  using (exists (select from public.wiki_pages p where p.id = page_id));

alter table public.wiki_subscriptions enable row level security;
grant select, delete, insert (page_id, user_id), update (seen_at) on public.wiki_subscriptions to authenticated;
create policy "own follows" on public.wiki_subscriptions to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from public.wiki_pages p where p.id = page_id));

alter table public.wiki_page_comments enable row level security;
grant select, delete, insert (id, page_id, user_id, body) on public.wiki_page_comments to authenticated;
create policy "comments on readable pages" on public.wiki_page_comments for select to authenticated
  using (exists (select from public.wiki_pages p where p.id = page_id));
create policy "every member comments" on public.wiki_page_comments for insert to authenticated
  with check (user_id = (select auth.uid()) and exists (
    select from public.wiki_pages p where p.id = page_id and public.takes_part(p.conversation_id)
  ));
create policy "the writer and moderators delete" on public.wiki_page_comments for delete to authenticated
  using (user_id = (select auth.uid()) or exists (
    select from public.wiki_pages p join public.my_wikis() w using (conversation_id) where p.id = page_id and w.moderates
  ));

-- Functions

create function public.wiki_follower_count(public.wiki_pages) returns integer
language sql stable security definer set search_path = ''
as $$
  select count(*)::integer from public.wiki_subscriptions s join public.wiki_pages p on p.id = s.page_id
  where p.id = $1.id and public.is_conv_member(p.conversation_id)
$$;
grant execute on function public.wiki_follower_count(public.wiki_pages) to authenticated;

-- Triggers. Only a write of the title or the text is a save: a page that loses its category is not edited.

create function public.file_wiki_page() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- A category that was deleted while somebody wrote must not cost them their text.
  new.category_id := (
    select id from public.wiki_categories where id = new.category_id and conversation_id = new.conversation_id
  );
  return new;
end $$;
create trigger file_wiki_page before insert or update of category_id on public.wiki_pages
  for each row execute function public.file_wiki_page();

create function public.stamp_wiki_page() returns trigger
language plpgsql set search_path = ''
as $$
begin
  new.last_edited_by := auth.uid();
  new.updated_at := greatest(clock_timestamp(), old.updated_at + interval '1 millisecond');
  return new;
end $$;
create trigger stamp_wiki_page before insert or update of title, body_md on public.wiki_pages
  for each row execute function public.stamp_wiki_page();

create function public.keep_wiki_version() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- The same save again, as after a lost answer, is no new version.
  if (new.title, new.body_md, new.last_edited_by) = (old.title, old.body_md, old.last_edited_by) then
    return null;
  end if;
  insert into public.wiki_page_history (page_id, edited_by, title, body_md, created_at)
    values (new.id, new.last_edited_by, new.title, new.body_md, new.updated_at);
  return null;
end $$;
create trigger keep_wiki_version after insert or update of title, body_md on public.wiki_pages
  for each row execute function public.keep_wiki_version();
