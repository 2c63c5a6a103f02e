-- The gamer hub: what people play, the results that they record themselves, their game groups and invitations.

-- Tables

create table public.games (
  id uuid primary key default gen_random_uuid(),
  name public.short_text not null check (char_length(name) >= 2 and name = btrim(name)),
  publisher text,
  cover_url public.media_address,
  is_official boolean not null default false,
  created_by uuid references public.users on delete set null
);
comment on table public.games is 'A game of the catalogue, or one that somebody added.';
create unique index games_name on public.games (lower(name));
create index on public.games (created_by);

create table public.game_profiles (
  user_id uuid primary key references public.users on delete cascade,
  gamertag text check (char_length(gamertag) between 1 and 40),
  bio text check (char_length(bio) <= 300)
);
comment on table public.game_profiles is 'Who somebody is as a player.';
create unique index game_profiles_gamertag on public.game_profiles (lower(gamertag));

create table public.user_games (
  user_id uuid not null references public.users on delete cascade,
  game_id uuid not null references public.games on delete cascade,
  handle text check (char_length(handle) <= 60),
  platform text check (platform in ('Mobile', 'PC', 'PlayStation', 'Xbox', 'Switch')),
  added_at timestamptz not null default clock_timestamp(),
  primary key (user_id, game_id)
);
comment on table public.user_games is 'Somebody plays a game.';
create index on public.user_games (game_id, added_at desc);

create table public.match_history (
  id uuid primary key default public.new_id(),
  game_id uuid not null references public.games on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  outcome text not null check (outcome in ('win', 'loss', 'draw')),
  score integer check (score between 0 and 999999999),
  opponent text check (char_length(opponent) <= 60),
  played_at timestamptz not null default clock_timestamp()
);
comment on table public.match_history is 'A result, as its player tells it. Others see only the sums.';
create index on public.match_history (user_id, game_id, played_at desc);
create index on public.match_history (game_id);

create table public.game_drels (
  id uuid primary key default public.new_id(),
  name text not null check (char_length(name) between 2 and 40 and name = btrim(name)),
  tag text check (tag ~ '^[^\sa-z]{1,6}$'),
  description text check (char_length(description) <= 300),
  founder_id uuid not null references public.users on delete cascade,
  game_id uuid references public.games on delete set null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.game_drels is 'A group of players, which anybody may join.';
create unique index game_drels_name on public.game_drels (lower(name));
create index on public.game_drels (founder_id);
create index on public.game_drels (game_id);
create index on public.game_drels (created_at desc);

create table public.drel_members (
  drel_id uuid not null references public.game_drels on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  role text not null default 'member' check (role in ('member', 'leader')),
  joined_at timestamptz not null default clock_timestamp(),
  primary key (drel_id, user_id)
);
comment on table public.drel_members is 'Somebody is in a group of players.';
create index on public.drel_members (user_id);

create table public.game_invites (
  id uuid primary key default gen_random_uuid(),
  from_user uuid not null references public.users on delete cascade,
  to_user uuid not null references public.users on delete cascade,
  game_id uuid references public.games on delete set null,
  message text check (char_length(message) <= 500),
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined')),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.game_invites is 'One person asks another to play.';
create index on public.game_invites (to_user, created_at desc);
create index on public.game_invites (from_user, created_at desc);
create index on public.game_invites (game_id);

-- Rules

alter table public.games enable row level security;
alter table public.game_profiles enable row level security;
alter table public.user_games enable row level security;
alter table public.match_history enable row level security;
alter table public.game_drels enable row level security;
alter table public.drel_members enable row level security;
alter table public.game_invites enable row level security;

grant select (id, name, publisher, cover_url, is_official), insert (name, created_by) on public.games to authenticated;
create policy "all read" on public.games for select to authenticated using (true);
create policy "add as oneself" on public.games for insert to authenticated
  with check (created_by = (select auth.uid()));

-- An upsert writes the key too. The rules keep the row with its owner.
grant select, insert (user_id, gamertag, bio), update (user_id, gamertag, bio) on public.game_profiles to authenticated;
create policy "all read" on public.game_profiles for select to authenticated using (true);
create policy "own" on public.game_profiles to authenticated using (user_id = (select auth.uid()));

grant select, delete, insert (user_id, game_id, handle, platform), update (user_id, game_id, handle, platform)
  on public.user_games to authenticated;
create policy "all read" on public.user_games for select to authenticated using (true);
create policy "own" on public.user_games to authenticated using (user_id = (select auth.uid()));

grant select, delete, insert (id, game_id, user_id, outcome, score, opponent) on public.match_history to authenticated;
create policy "own" on public.match_history to authenticated using (user_id = (select auth.uid()));

grant select, delete, insert (id, name, tag, description, founder_id, game_id) on public.game_drels to authenticated;
create policy "all read" on public.game_drels for select to authenticated using (true);
create policy "the founder's" on public.game_drels to authenticated using (founder_id = (select auth.uid()));

grant select, delete, insert (drel_id, user_id) on public.drel_members to authenticated;
create policy "all read" on public.drel_members for select to authenticated using (true);
create policy "join" on public.drel_members for insert to authenticated with check (user_id = (select auth.uid()));
create policy "members leave, the founder removes them and stays" on public.drel_members for delete to authenticated
  using (exists (
    select from public.game_drels d
    where d.id = drel_id and d.founder_id <> user_id and (select auth.uid()) in (user_id, d.founder_id)
  ));

grant select, delete, insert (from_user, to_user, game_id, message) on public.game_invites to authenticated;
create policy "the sender's" on public.game_invites to authenticated using (from_user = (select auth.uid()));
create policy "the invited reads" on public.game_invites for select to authenticated
  using (to_user = (select auth.uid()) and not public.are_blocked(from_user, to_user));

-- Functions

create function public.game_totals(p_game uuid, p_drel uuid, p_limit integer)
returns table (place bigint, user_id uuid, wins integer, losses integer, draws integer, best_score integer)
language sql stable security definer set search_path = ''
as $$
  select row_number() over (order by t.wins desc, t.best desc nulls last, t.losses, t.user_id), t.* from (
    select m.user_id,
      count(*) filter (where m.outcome = 'win')::integer as wins,
      count(*) filter (where m.outcome = 'loss')::integer as losses,
      count(*) filter (where m.outcome = 'draw')::integer as draws,
      max(m.score) as best
    from public.match_history m
    where m.game_id = p_game
      and (p_drel is null or m.user_id in (select d.user_id from public.drel_members d where d.drel_id = p_drel))
    group by m.user_id
  ) t
  order by 1 limit least(greatest(p_limit, 0), 100)
$$;
comment on function public.game_totals(uuid, uuid, integer) is 'The sums of everybody''s results in a game, best first.';
grant execute on function public.game_totals(uuid, uuid, integer) to authenticated;

create function public.game_leaderboard(p_game uuid, p_drel uuid default null, p_limit integer default 50)
returns table (
  user_id uuid, display_name text, username text, avatar_url text, handle text,
  wins integer, losses integer, draws integer, best_score integer
)
language sql stable set search_path = ''
as $$
  select t.user_id, u.display_name, u.username, u.avatar_url, g.handle, t.wins, t.losses, t.draws, t.best_score
  from public.game_totals(p_game, p_drel, p_limit) t
  left join public.users u on u.id = t.user_id
  left join public.user_games g on g.user_id = u.id and g.game_id = p_game
  order by t.place
$$;
comment on function public.game_leaderboard(uuid, uuid, integer) is
  'The sums with their players. It runs with the caller''s rights, so who hides from them has no name here either.';
grant execute on function public.game_leaderboard(uuid, uuid, integer) to authenticated;

create function public.respond_game_invite(p_invite uuid, p_accept boolean) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.game_invites set status = case when p_accept then 'accepted' else 'declined' end
    where id = p_invite and to_user = auth.uid() and status = 'pending';
  if not found then
    raise exception 'This invite was cancelled or is answered already.' using errcode = 'PT404';
  end if;
end $$;
grant execute on function public.respond_game_invite(uuid, boolean) to authenticated;

-- Triggers

create trigger refuse_too_many after insert on public.games for each row
  execute function public.refuse_too_many('created_by', 50, 'You can add up to 50 games to the catalogue.');
create trigger refuse_too_many after insert on public.game_drels for each row
  execute function public.refuse_too_many('founder_id', 20, 'You can found up to 20 drels.');

create function public.enrol_founder() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.drel_members (drel_id, user_id, role) values (new.id, new.founder_id, 'leader');
  return null;
end $$;
create trigger enrol_founder after insert on public.game_drels for each row execute function public.enrol_founder();

create function public.guard_game_invite() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  refusal text := public.dm_refusal(new.from_user, new.to_user);
begin
  if refusal is not null then
    raise exception '%', refusal using errcode = 'insufficient_privilege';
  end if;
  perform pg_advisory_xact_lock(hashtext(tg_table_name), hashtext(new.from_user::text));
  if (
    select count(*) from public.game_invites where from_user = new.from_user and to_user = new.to_user and status = 'pending'
  ) > 10 then
    raise exception 'This person has yet to answer your other invites.' using errcode = 'PT429';
  end if;
  return null;
end $$;
comment on function public.guard_game_invite() is 'An invite carries words, so it reaches only whom a message would.';
-- After the rules, so that its words never tell what holds between two other people.
create trigger guard_game_invite after insert on public.game_invites
  for each row execute function public.guard_game_invite();

-- The catalogue begins with games that belong to nobody. People add the rest.
insert into public.games (name, is_official)
select name, true from unnest(array[
  'Backgammon', 'Basketball', 'Bowling', 'Bridge', 'Carrom', 'Chess', 'Crazy Eights', 'Crossword', 'Darts', 'Dominoes',
  'Draughts', 'Five-a-side football', 'Go', 'Hearts', 'Ludo', 'Mahjong', 'Mancala', 'Morabaraba', 'Pinball', 'Poker',
  'Pool', 'Pub quiz', 'Rummy', 'Snooker', 'Solitaire', 'Spades', 'Sudoku', 'Table football', 'Table tennis', 'Tsoro'
]) as name;
