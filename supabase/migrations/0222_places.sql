-- Saved places: home, work and favourite spots.

create table public.places (
  id uuid primary key default public.new_id(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  name public.short_text not null check (btrim(name) <> ''),
  kind text not null default 'other' check (kind in ('home', 'work', 'favourite', 'other')),
  address public.note_text,
  latitude double precision check (latitude between -90 and 90),
  longitude double precision check (longitude between -180 and 180),
  emoji public.short_text,
  notes public.note_text,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.places is 'A place that somebody keeps for themselves.';
create index on public.places (user_id, created_at desc);

alter table public.places enable row level security;
grant select, delete, insert (id, name, kind, address, latitude, longitude, notes),
  update (name, kind, address, latitude, longitude, notes) on public.places to authenticated;
create policy "own places" on public.places to authenticated using (user_id = (select auth.uid()));
