-- The private notebook.

create table public.notebook_pages (
  id uuid primary key default public.new_id(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  parent_id uuid check (parent_id <> id),
  title public.short_text not null check (btrim(title) <> ''),
  content jsonb not null default '{}' check (public.json_fits(content, 600000)),
  ordering bigint not null default extract(epoch from now()) check (ordering between 0 and 10000000000),
  updated_at public.moment not null default clock_timestamp(),
  unique (user_id, id),
  -- A page stands only under a page of the same person.
  foreign key (parent_id, user_id) references public.notebook_pages (id, user_id) on delete cascade
);
comment on table public.notebook_pages is 'A titled page; its text is `content.body`. `ordering` is the second in which it was made.';
create index on public.notebook_pages (parent_id, user_id);

alter table public.notebook_pages enable row level security;
grant select, delete, insert (id, parent_id, title, content, ordering),
  update (parent_id, title, content, updated_at) on public.notebook_pages to authenticated;
create policy "own pages" on public.notebook_pages to authenticated using (user_id = (select auth.uid()));
