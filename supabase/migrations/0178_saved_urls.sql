-- Links that people keep for later.

create table public.saved_external_urls (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  -- Of any scheme: only its owner sees it, and the app decides what it opens.
  url text not null check (char_length(url) between 1 and 2000),
  title public.short_text,
  tags text[] not null default '{}' check (public.list_fits(tags, 100, 200)),
  notes public.note_text,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.saved_external_urls is 'A bookmark. The same address may be kept twice.';
create index on public.saved_external_urls (user_id, created_at desc);

alter table public.saved_external_urls enable row level security;
grant select, delete, insert (id, user_id, url, title, tags, notes) on public.saved_external_urls to authenticated;
create policy "own" on public.saved_external_urls to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
