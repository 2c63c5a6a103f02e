-- Stories: photos and clips that show for a day, with polls and questions, and the gallery that keeps them.

-- Tables

create table public.user_close_friends (
  user_id uuid not null references public.users on delete cascade,
  friend_id uuid not null references public.users on delete cascade check (friend_id <> user_id),
  created_at timestamptz not null default clock_timestamp(),
  primary key (user_id, friend_id)
);
comment on table public.user_close_friends is 'Who sees somebody''s stories for close friends. The friends never learn of the list.';
create index on public.user_close_friends (friend_id);

create table public.stories (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  media_url public.media_address not null,
  media_type text not null check (media_type in ('image', 'video')),
  caption text check (char_length(caption) <= 200),
  audience text not null default 'everyone' check (audience in ('everyone', 'close_friends')),
  clip_start_ms public.quantity,
  clip_end_ms public.quantity,
  created_at timestamptz not null default clock_timestamp(),
  expires_at timestamptz not null default clock_timestamp() + interval '24 hours',
  gallery_hidden boolean not null default false,
  allow_download boolean not null default true,
  check ((clip_start_ms is null) = (clip_end_ms is null) and clip_end_ms > clip_start_ms is not false)
);
comment on table public.stories is 'A photo or clip shared for a day; afterwards it stays in its author''s gallery.';
create index on public.stories (user_id, created_at desc);
create index on public.stories (expires_at);

create table public.story_views (
  id uuid primary key default gen_random_uuid(),
  story_id uuid not null references public.stories on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  viewed_at timestamptz not null default clock_timestamp(),
  unique (story_id, user_id)
);
comment on table public.story_views is 'Somebody saw a story.';
create index on public.story_views (user_id);

create table public.story_highlights (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  media_url public.media_address not null,
  media_type text not null check (media_type in ('image', 'video')),
  title text check (char_length(title) <= 30),
  position public.quantity not null default 0
);
comment on table public.story_highlights is 'A photo or clip pinned to its owner''s profile.';
create index on public.story_highlights (user_id, position);

create table public.story_polls (
  id uuid primary key default gen_random_uuid(),
  story_id uuid not null unique references public.stories on delete cascade,
  question text not null check (char_length(question) <= 120),
  options text[] not null check (cardinality(options) >= 2 and public.list_fits(options, 4, 40)),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.story_polls is 'The poll on a story.';

create table public.story_poll_votes (
  poll_id uuid not null references public.story_polls on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  option_index integer not null check (option_index between 0 and 3),
  voted_at timestamptz not null default clock_timestamp(),
  primary key (poll_id, user_id)
);
comment on table public.story_poll_votes is 'One vote in a story''s poll; never changed.';
create index on public.story_poll_votes (user_id);

create table public.story_questions (
  id uuid primary key default gen_random_uuid(),
  story_id uuid not null unique references public.stories on delete cascade,
  prompt text not null check (char_length(prompt) <= 120),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.story_questions is 'The question on a story.';

create table public.story_question_answers (
  id uuid primary key default gen_random_uuid(),
  question_id uuid not null references public.story_questions on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  answer text not null check (char_length(answer) between 1 and 500),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.story_question_answers is 'An answer to a story''s question, for its author only.';
create index on public.story_question_answers (question_id, created_at desc);
create index on public.story_question_answers (user_id);

-- Functions: who sees which story

create function public.story_authors() returns table (user_id uuid, close boolean)
language sql stable security definer set search_path = '' rows 200
as $$
  select known.id, exists (
    select from public.user_close_friends f where f.user_id = known.id and f.friend_id = auth.uid()
  )
  from (
    select theirs.user_id from public.conv_members mine
      join public.conversations c on c.id = mine.conversation_id and c.type in ('dm', 'group')
      join public.conv_members theirs on theirs.conversation_id = c.id
      where mine.user_id = auth.uid()
    union select followee_id from public.user_follows where follower_id = auth.uid()
    union select contact_id from public.user_contacts where user_id = auth.uid()
    -- Anybody can call me a close friend, which must be no way past "Who can message me".
    union select f.user_id from public.user_close_friends f join public.users me on me.id = f.friend_id
      where me.id = auth.uid() and public.may_reach(me.who_can_message, me.id, f.user_id)
  ) known (id)
  where known.id <> auth.uid() and not exists (
    select from public.blocks
    where (blocker_id = known.id and blocked_id = auth.uid()) or (blocker_id = auth.uid() and blocked_id = known.id)
  );
$$;
comment on function public.story_authors() is
  'Whose stories the caller gets: people they chat with, follow or have in their phone; and whether as a close friend.';

create function public.my_stories_in_view() returns table (story_id uuid, mine boolean)
language sql stable security definer set search_path = '' rows 200
as $$
  select id, true from public.stories where user_id = auth.uid()
  union all
  select s.id, false from public.story_authors() a join public.stories s using (user_id)
  where s.expires_at > now() and (s.audience = 'everyone' or a.close) and public.may_know(s.user_id, auth.uid());
$$;
comment on function public.my_stories_in_view() is 'The stories that the caller may open now, the own ones at any time.';
grant execute on function public.my_stories_in_view() to authenticated;

-- Rules

alter table public.user_close_friends enable row level security;
alter table public.stories enable row level security;
alter table public.story_views enable row level security;
alter table public.story_highlights enable row level security;
alter table public.story_polls enable row level security;
alter table public.story_poll_votes enable row level security;
alter table public.story_questions enable row level security;
alter table public.story_question_answers enable row level security;

grant select, delete on public.user_close_friends to authenticated;
grant insert (user_id, friend_id) on public.user_close_friends to authenticated;
create policy "own list" on public.user_close_friends to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select, delete on public.stories to authenticated;
grant insert (id, user_id, media_url, media_type, caption, audience, clip_start_ms, clip_end_ms)
  on public.stories to authenticated;
create policy "stories for me" on public.stories for select to authenticated using (
  user_id = (select auth.uid())
  or expires_at > now() and id in (select story_id from public.my_stories_in_view())
);
create policy "post" on public.stories for insert to authenticated with check (user_id = (select auth.uid()));
create policy "take down" on public.stories for delete to authenticated using (user_id = (select auth.uid()));

grant select on public.story_views to authenticated;
-- Seeing a story again writes the same row again.
grant insert (story_id, user_id), update (story_id, user_id) on public.story_views to authenticated;
create policy "own views, and those of my stories" on public.story_views for select to authenticated using (
  user_id = (select auth.uid()) or story_id in (select story_id from public.my_stories_in_view() where mine)
);
create policy "view" on public.story_views for insert to authenticated with check (
  user_id = (select auth.uid()) and story_id in (select story_id from public.my_stories_in_view())
);
create policy "view again" on public.story_views for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and story_id in (select story_id from public.my_stories_in_view()));

grant select, delete on public.story_highlights to authenticated;
grant insert (user_id, media_url, media_type, title, position) on public.story_highlights to authenticated;
create policy "highlights are on the profile" on public.story_highlights for select to authenticated
  using (exists (select from public.users u where u.id = user_id) and not public.are_blocked(user_id, (select auth.uid())));
create policy "pin" on public.story_highlights for insert to authenticated with check (user_id = (select auth.uid()));
create policy "unpin" on public.story_highlights for delete to authenticated using (user_id = (select auth.uid()));

grant select on public.story_polls to authenticated;
grant insert (story_id, question, options) on public.story_polls to authenticated;
create policy "with the story" on public.story_polls for select to authenticated
  using (story_id in (select story_id from public.my_stories_in_view()));
create policy "on own story" on public.story_polls for insert to authenticated
  with check (story_id in (select story_id from public.my_stories_in_view() where mine));

grant select on public.story_poll_votes to authenticated;
grant insert (poll_id, user_id, option_index) on public.story_poll_votes to authenticated;
create policy "own votes, and those in my polls" on public.story_poll_votes for select to authenticated using (
  user_id = (select auth.uid()) or poll_id in (
    select p.id from public.story_polls p join public.my_stories_in_view() s using (story_id) where s.mine
  )
);
create policy "vote" on public.story_poll_votes for insert to authenticated with check (
  user_id = (select auth.uid()) and exists (
    select from public.story_polls p where p.id = poll_id and option_index < cardinality(p.options)
  )
);

grant select on public.story_questions to authenticated;
grant insert (story_id, prompt) on public.story_questions to authenticated;
create policy "with the story" on public.story_questions for select to authenticated
  using (story_id in (select story_id from public.my_stories_in_view()));
create policy "on own story" on public.story_questions for insert to authenticated
  with check (story_id in (select story_id from public.my_stories_in_view() where mine));

grant select on public.story_question_answers to authenticated;
grant insert (id, question_id, user_id, answer) on public.story_question_answers to authenticated;
create policy "answers to my questions" on public.story_question_answers for select to authenticated using (
  question_id in (
    select q.id from public.story_questions q join public.my_stories_in_view() s using (story_id) where s.mine
  )
);
create policy "answer" on public.story_question_answers for insert to authenticated with check (
  user_id = (select auth.uid()) and question_id in (select id from public.story_questions)
);

-- Functions

create function public.story_poll_counts(p_poll uuid) returns table (option_index integer, votes integer)
language sql stable security definer set search_path = '' rows 4
as $$
  select v.option_index, count(*)::integer
  from public.story_polls p
  join public.my_stories_in_view() s using (story_id)
  join public.story_poll_votes v on v.poll_id = p.id
  where p.id = p_poll
  group by v.option_index;
$$;
grant execute on function public.story_poll_counts(uuid) to authenticated;

create function public.story_gallery(p_user uuid, p_limit integer default 60, p_before timestamptz default null)
returns table (
  id uuid, media_url text, media_type text, created_at timestamptz, audience text,
  gallery_hidden boolean, allow_download boolean
)
language sql stable security definer set search_path = '' rows 60
as $$
  select s.id, s.media_url, s.media_type, s.created_at, s.audience, s.gallery_hidden, s.allow_download
  from public.stories s join public.users u on u.id = s.user_id
  where s.user_id = p_user and (p_before is null or s.created_at < p_before) and (
    p_user = auth.uid()
    or u.show_story_gallery and not s.gallery_hidden and (select public.may_know(p_user, auth.uid())) and exists (
      select from public.story_authors() a where a.user_id = p_user and (s.audience = 'everyone' or a.close)
    )
  )
  order by s.created_at desc
  limit least(p_limit, 200);
$$;
grant execute on function public.story_gallery(uuid, integer, timestamptz) to authenticated;

-- A long video is posted as several stories of one file: they hide and go together.

create function public.set_story_gallery_hidden(p_story uuid, p_hidden boolean) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.stories set gallery_hidden = p_hidden
  where user_id = auth.uid() and media_url = (
    select media_url from public.stories where id = p_story and user_id = auth.uid()
  );
  if not found then
    raise exception 'This story is gone.' using errcode = 'no_data_found';
  end if;
end $$;
grant execute on function public.set_story_gallery_hidden(uuid, boolean) to authenticated;

create function public.delete_gallery_story(p_story uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.stories
  where user_id = auth.uid() and media_url = (
    select media_url from public.stories where id = p_story and user_id = auth.uid()
  );
  if not found then
    raise exception 'This story is gone.' using errcode = 'no_data_found';
  end if;
end $$;
grant execute on function public.delete_gallery_story(uuid) to authenticated;

-- Triggers

-- Moving a view to another story would be a way to watch unseen.
create function public.keep_story_view() returns trigger
language plpgsql set search_path = ''
as $$
begin
  raise exception 'A view stays with its story.' using errcode = 'insufficient_privilege';
end $$;
create trigger keep_story_view before update on public.story_views
  for each row when (new.story_id <> old.story_id) execute function public.keep_story_view();

-- Everybody who knows the author loads all of these with their inbox.
create function public.limit_stories() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform pg_advisory_xact_lock(hashtext('stories'), hashtext(new.user_id::text));
  if (select count(*) from public.stories where user_id = new.user_id and expires_at > now()) > 100 then
    raise exception 'You can have up to 100 stories at a time.' using errcode = 'check_violation';
  end if;
  return null;
end $$;
create trigger limit_stories after insert on public.stories for each row execute function public.limit_stories();

-- The author reads the newest answers only: one person must not push out everybody else's.
create function public.limit_story_answers() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  perform pg_advisory_xact_lock(hashtext('story_question_answers'), hashtext(new.user_id::text));
  if (
    select count(*) from public.story_question_answers where question_id = new.question_id and user_id = new.user_id
  ) > 10 then
    raise exception 'You have answered this question 10 times already.' using errcode = 'check_violation';
  end if;
  return null;
end $$;
create trigger limit_story_answers after insert on public.story_question_answers
  for each row execute function public.limit_story_answers();
