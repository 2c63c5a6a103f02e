-- Newsletters: a writer's issues, which readers subscribe to, clap for and keep for later.

-- Tables

create table public.newsletters (
  id uuid primary key default public.new_id(),
  author_id uuid not null default auth.uid() references public.users on delete cascade,
  title text not null check (char_length(title) between 1 and 100),
  description text check (char_length(description) <= 600),
  cover_url public.media_address,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.newsletters is 'A newsletter of one writer. Everybody can find it.';
create index newsletters_author on public.newsletters (author_id);
create index newsletters_newest on public.newsletters (created_at desc);

create table public.newsletter_issues (
  id uuid primary key default public.new_id(),
  newsletter_id uuid not null references public.newsletters on delete cascade,
  title text not null check (char_length(title) between 1 and 160),
  body_md text not null check (char_length(body_md) <= 60000),
  cover_url public.media_address,
  is_premium boolean not null default false,
  published_at public.moment,
  created_at timestamptz not null default clock_timestamp(),
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.newsletter_issues is 'An issue: a draft until it is published; when premium, for subscribers only.';
create index newsletter_issues_newsletter on public.newsletter_issues (newsletter_id, published_at desc);

create table public.newsletter_subscriptions (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  newsletter_id uuid not null references public.newsletters on delete cascade,
  subscribed_at timestamptz not null default clock_timestamp(),
  seen_at public.moment not null default clock_timestamp(),
  primary key (user_id, newsletter_id)
);
comment on table public.newsletter_subscriptions is 'A free subscription. Issues published after seen_at are new.';
create index newsletter_subscriptions_newsletter on public.newsletter_subscriptions (newsletter_id);

create table public.post_claps (
  issue_id uuid not null references public.newsletter_issues on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  count integer not null default 0 check (count between 0 and 50),
  primary key (issue_id, user_id)
);
comment on table public.post_claps is 'One reader''s claps for one issue.';
create index post_claps_user on public.post_claps (user_id);

create table public.post_bookmarks (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  issue_id uuid not null references public.newsletter_issues on delete cascade,
  bookmarked_at timestamptz not null default clock_timestamp(),
  primary key (user_id, issue_id)
);
comment on table public.post_bookmarks is 'An issue that somebody saved for later.';
create index post_bookmarks_issue on public.post_bookmarks (issue_id);

-- Rules

create function public.my_newsletters() returns table (newsletter_id uuid, written boolean)
language sql stable security definer set search_path = '' rows 20
as $$
  select id, true from public.newsletters where author_id = auth.uid()
  union all
  select n.id, false from public.newsletter_subscriptions s join public.newsletters n on n.id = s.newsletter_id
  where s.user_id = auth.uid() and not public.are_blocked(s.user_id, n.author_id)
$$;
comment on function public.my_newsletters() is 'The newsletters that the caller writes or subscribes to. A block shuts a subscriber out.';
grant execute on function public.my_newsletters() to authenticated;

alter table public.newsletters enable row level security;
grant select, delete, insert (id, author_id, title, description, cover_url),
  update (title, description, cover_url) on public.newsletters to authenticated;
create policy "everybody finds newsletters" on public.newsletters for select to authenticated using (true);
create policy "own newsletters" on public.newsletters to authenticated using (author_id = (select auth.uid()));

alter table public.newsletter_issues enable row level security;
grant select, delete, insert (id, newsletter_id, title, body_md, cover_url, is_premium, published_at),
  update (title, body_md, cover_url, is_premium, published_at) on public.newsletter_issues to authenticated;
create policy "published issues" on public.newsletter_issues for select to authenticated
  using (
    published_at is not null
    and (not is_premium or newsletter_id in (select newsletter_id from public.my_newsletters()))
  );
create policy "the writer's issues" on public.newsletter_issues to authenticated
  using (newsletter_id in (select newsletter_id from public.my_newsletters() where written));

alter table public.newsletter_subscriptions enable row level security;
grant select, delete, insert (user_id, newsletter_id), update (seen_at) on public.newsletter_subscriptions to authenticated;
create policy "own subscriptions" on public.newsletter_subscriptions to authenticated
  using (user_id = (select auth.uid()));

alter table public.post_claps enable row level security;
grant select on public.post_claps to authenticated;
create policy "own claps" on public.post_claps for select to authenticated using (user_id = (select auth.uid()));

alter table public.post_bookmarks enable row level security;
grant select, delete, insert (user_id, issue_id) on public.post_bookmarks to authenticated;
create policy "own bookmarks" on public.post_bookmarks to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from public.newsletter_issues i where i.id = issue_id));

-- Functions that are read like columns

create function public.issue_opening(public.newsletter_issues) returns text
language sql immutable set search_path = ''
as $$ select left($1.body_md, 600) $$;
comment on function public.issue_opening(public.newsletter_issues) is 'As much of the text as a preview needs.';
grant execute on function public.issue_opening(public.newsletter_issues) to authenticated;

create function public.newsletter_subscriber_count(public.newsletters) returns integer
language sql stable security definer set search_path = ''
as $$ select count(*)::integer from public.newsletter_subscriptions where newsletter_id = $1.id $$;
grant execute on function public.newsletter_subscriber_count(public.newsletters) to authenticated;

create function public.newsletter_issue_count(public.newsletters) returns integer
language sql stable security definer set search_path = ''
as $$ select count(*)::integer from public.newsletter_issues where newsletter_id = $1.id and published_at is not null $$;
comment on function public.newsletter_issue_count(public.newsletters) is
  'All published issues, also those that the caller may not read.';
grant execute on function public.newsletter_issue_count(public.newsletters) to authenticated;

create function public.issue_clap_total(public.newsletter_issues) returns integer
language sql stable security definer set search_path = ''
as $$ select coalesce(sum(count), 0)::integer from public.post_claps where issue_id = $1.id $$;
grant execute on function public.issue_clap_total(public.newsletter_issues) to authenticated;

-- Functions: clapping

create function public.nl_clap(p_issue uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  issue public.newsletter_issues;
  mine integer;
begin
  select * into issue from public.newsletter_issues
    where id = p_issue and published_at is not null
      and (not is_premium or newsletter_id in (select newsletter_id from public.my_newsletters()));
  if issue.id is null then
    raise exception 'This issue isn''t available.' using errcode = 'PT403';
  end if;
  if issue.newsletter_id in (select newsletter_id from public.my_newsletters() where written) then
    raise exception 'You can''t clap for your own issue.' using errcode = 'PT403';
  end if;
  insert into public.post_claps as claps (issue_id, user_id, count) values (p_issue, auth.uid(), 1)
    on conflict (issue_id, user_id) do update set count = least(claps.count + 1, 50)
    returning count into mine;
  return jsonb_build_object('mine', mine, 'total', public.issue_clap_total(issue));
end $$;
grant execute on function public.nl_clap(uuid) to authenticated;

-- Triggers

create function public.stamp_issue() returns trigger
language plpgsql set search_path = ''
as $$
begin
  new.updated_at := clock_timestamp();
  -- Published once, and by our clock: a date in the future would stay on top of every reading list.
  if auth.uid() is not null then
    new.published_at := coalesce(old.published_at, case when new.published_at is not null then clock_timestamp() end);
  end if;
  return new;
end $$;
create trigger stamp_issue before insert or update on public.newsletter_issues
  for each row execute function public.stamp_issue();
