-- Music: playlists of links and uploaded files, what was played, and what friends may see of it.

create table public.playlists (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  name public.short_text not null check (btrim(name) <> ''),
  description public.note_text,
  cover_url public.media_address,
  is_public boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.playlists is 'A person''s playlist. A public one opens for anybody who has its link.';
create index on public.playlists (owner_id, created_at desc);

create table public.playlist_tracks (
  id uuid primary key default public.new_id(),
  playlist_id uuid not null references public.playlists on delete cascade,
  position public.quantity not null default 0,
  track_url public.web_address not null,
  title public.short_text not null check (btrim(title) <> ''),
  artist public.short_text,
  duration_s public.quantity,
  kind text not null default 'link' check (kind in ('link', 'file')),
  added_at timestamptz not null default clock_timestamp()
);
comment on table public.playlist_tracks is 'A link that opens outside, or an uploaded file that plays in the app.';
create index on public.playlist_tracks (playlist_id, position);

create table public.listening_history (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  -- Not of that type itself, which would keep a removed track's file for as long as anybody has played it.
  track_url text not null check (char_length(track_url) <= 2000 and track_url ~* '^https?://[^\s]+$'),
  title public.short_text,
  artist public.short_text,
  played_at timestamptz not null default clock_timestamp()
);
comment on table public.listening_history is 'One play of a track.';
create index on public.listening_history (user_id, played_at desc);

create table public.now_playing (
  user_id uuid primary key default auth.uid() references public.users on delete cascade,
  track_url text check (char_length(track_url) <= 2000 and track_url ~* '^https?://[^\s]+$'),
  title public.short_text,
  artist public.short_text,
  visible boolean not null default false,
  updated_at public.moment not null default clock_timestamp()
);
comment on table public.now_playing is 'What a person played last; without an address, nothing.';
create index on public.now_playing (updated_at desc) where visible;

-- Rules

alter table public.playlists enable row level security;
grant select, delete, insert (id, name, description, is_public), update (name, description, is_public)
  on public.playlists to authenticated;
create policy "own playlists" on public.playlists to authenticated
  using (owner_id = (select auth.uid())) with check (owner_id = (select auth.uid()));

alter table public.playlist_tracks enable row level security;
grant select, delete, insert (id, playlist_id, position, track_url, title, artist, kind), update (position, title, artist)
  on public.playlist_tracks to authenticated;
create policy "in own playlists" on public.playlist_tracks to authenticated
  using (playlist_id in (select id from public.playlists where owner_id = (select auth.uid())));

alter table public.listening_history enable row level security;
grant select, insert (track_url, title, artist) on public.listening_history to authenticated;
create policy "own plays" on public.listening_history to authenticated using (user_id = (select auth.uid()));

alter table public.now_playing enable row level security;
grant select, insert (track_url, title, artist, visible, updated_at),
  update (track_url, title, artist, visible, updated_at) on public.now_playing to authenticated;
create policy "own status" on public.now_playing to authenticated using (user_id = (select auth.uid()));

create function public.hears_music_of(p_owner uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (select from public.now_playing where user_id = p_owner and visible)
    and public.may_reach('contacts_only', p_owner, auth.uid())
$$;
comment on function public.hears_music_of(uuid) is
  'The owner shows their music, and follows the caller, has them in their contacts or wrote to them.';
grant execute on function public.hears_music_of(uuid) to authenticated;

create policy "friends' status" on public.now_playing for select to authenticated
  using (visible and public.hears_music_of(user_id));

-- Functions

create function public.playlist_by_link(p_id uuid) returns setof public.playlists
language sql stable security definer set search_path = ''
as $$
  select * from public.playlists
  where id = p_id and (owner_id = auth.uid() or is_public and not public.are_blocked(owner_id, auth.uid()))
$$;
comment on function public.playlist_by_link(uuid) is
  'A playlist for somebody who knows its id. A row rule would also let people without the link list them all.';
grant execute on function public.playlist_by_link(uuid) to authenticated;

create function public.tracks_by_link(p_id uuid) returns setof public.playlist_tracks
language sql stable security definer set search_path = ''
as $$
  select * from public.playlist_tracks where playlist_id = (select id from public.playlist_by_link(p_id))
  order by position, added_at
$$;
grant execute on function public.tracks_by_link(uuid) to authenticated;

create function public.reorder_tracks(p_track_ids uuid[]) returns void
language plpgsql set search_path = ''
as $$
begin
  if not public.list_fits(p_track_ids, 5000) then
    raise exception 'This playlist is too long to reorder.' using errcode = 'PT400';
  end if;
  update public.playlist_tracks t set position = wanted.place - 1
  from unnest(p_track_ids) with ordinality as wanted (id, place) where t.id = wanted.id;
  if not found then
    raise exception 'Only its owner can reorder a playlist.' using errcode = 'PT403';
  end if;
end $$;
comment on function public.reorder_tracks(uuid[]) is 'Numbers the caller''s tracks in the order given, all or none.';
grant execute on function public.reorder_tracks(uuid[]) to authenticated;

-- Triggers

create function public.keep_play_in_the_past() returns trigger
language plpgsql set search_path = ''
as $$
begin
  new.updated_at := least(new.updated_at, clock_timestamp());
  return new;
end $$;
comment on function public.keep_play_in_the_past() is 'A play dated ahead would stay on top of every friend''s list.';
create trigger keep_in_the_past before insert or update on public.now_playing
  for each row execute function public.keep_play_in_the_past();

create trigger refuse_too_many after insert on public.playlist_tracks for each row
  execute function public.refuse_too_many('playlist_id', 1000, 'A playlist can have up to 1,000 tracks.');
