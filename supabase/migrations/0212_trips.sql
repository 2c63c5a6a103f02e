-- Group trips: who is asked and what they answered, the route, stays, the packing list, shared costs and photos.

create table public.trips (
  id uuid primary key default public.new_id(),
  organizer_id uuid not null default auth.uid() references public.users on delete cascade,
  conversation_id uuid references public.conversations on delete set null,
  title public.short_text not null check (btrim(title) <> ''),
  destination public.short_text,
  starts_on public.calendar_day,
  ends_on public.calendar_day check (ends_on >= starts_on),
  cover_url public.media_address,
  notes public.note_text,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.trips is 'A trip, seen by its organizer and by everybody who was asked along.';
create index on public.trips (organizer_id);
create index on public.trips (conversation_id);

create table public.trip_participants (
  trip_id uuid not null references public.trips on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  rsvp text not null default 'invited' check (rsvp in ('invited', 'yes', 'maybe', 'no')),
  invited_by uuid references public.users on delete set null,
  joined_at timestamptz not null default clock_timestamp(),
  primary key (trip_id, user_id)
);
comment on table public.trip_participants is 'Somebody on a trip, and their answer. The organizer goes, with or without a row.';
create index on public.trip_participants (user_id);
create index on public.trip_participants (invited_by);

create table public.trip_legs (
  id uuid primary key default public.new_id(),
  trip_id uuid not null references public.trips on delete cascade,
  position public.quantity not null default 0,
  kind text not null default 'other' check (kind in ('flight', 'train', 'bus', 'car', 'ferry', 'walk', 'other')),
  from_place public.short_text,
  to_place public.short_text,
  starts_at public.moment,
  ends_at public.moment,
  details jsonb not null default '{}' check (jsonb_typeof(details) = 'object' and public.json_fits(details, 4000))
);
comment on table public.trip_legs is
  'A part of the route. `details` holds a note, and for a leg without a time `all_day` and the day that was picked.';
create index on public.trip_legs (trip_id);

create table public.accommodations (
  id uuid primary key default public.new_id(),
  trip_id uuid not null references public.trips on delete cascade,
  name public.short_text not null check (btrim(name) <> ''),
  address public.short_text,
  check_in public.calendar_day,
  check_out public.calendar_day,
  booking_ref public.short_text
);
comment on table public.accommodations is 'A place where the travellers stay.';
create index on public.accommodations (trip_id);

create table public.packing_list_items (
  id uuid primary key default public.new_id(),
  trip_id uuid not null references public.trips on delete cascade,
  user_id uuid references public.users on delete cascade,
  item public.short_text not null check (btrim(item) <> ''),
  category public.short_text,
  packed boolean not null default false
);
comment on table public.packing_list_items is 'Something to pack: one person''s own, or without a person the group''s.';
create index on public.packing_list_items (trip_id);
create index on public.packing_list_items (user_id);

create table public.trip_expenses (
  id uuid primary key default public.new_id(),
  trip_id uuid not null references public.trips on delete cascade,
  -- Payer and sharers are bare ids: when one of them deletes their account, what the others owe must not change.
  paid_by uuid not null,
  amount numeric(14, 2) not null check (amount > 0 and amount < 1000000000000),
  currency text not null default 'USD' check (currency ~ '^[A-Z]{3}$'),
  description public.short_text,
  split_among uuid[] not null default '{}' check (public.list_fits(split_among, 200)),
  paid_at timestamptz not null default clock_timestamp(),
  created_by uuid default auth.uid() references public.users on delete set null
);
comment on table public.trip_expenses is 'A shared cost. One called "Settled up" is a payment from the payer to its only sharer.';
create index on public.trip_expenses (trip_id, paid_at desc);
create index on public.trip_expenses (created_by);

create table public.trip_photos (
  id uuid primary key default public.new_id(),
  trip_id uuid not null references public.trips on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  url public.media_address not null,
  caption public.short_text,
  taken_at public.moment,
  uploaded_at timestamptz not null default clock_timestamp()
);
comment on table public.trip_photos is 'A photo in a trip''s album.';
create index on public.trip_photos (trip_id, uploaded_at desc);
create index on public.trip_photos (user_id);

-- Rules

create function public.my_trips() returns table (trip_id uuid, organizes boolean, travels boolean)
language sql stable security definer set search_path = ''
as $$
  select id, true, true from public.trips where organizer_id = auth.uid()
  union all
  select p.trip_id, false, p.rsvp in ('yes', 'maybe')
  from public.trip_participants p join public.trips t on t.id = p.trip_id
  -- An open invitation ends with a block: its title and notes would be a way to go on writing.
  where p.user_id = auth.uid() and not (p.rsvp = 'invited' and public.are_blocked(t.organizer_id, p.user_id))
$$;
comment on function public.my_trips() is 'The trips that the caller sees. Who travels may add to them and change them.';
grant execute on function public.my_trips() to authenticated;

alter table public.trips enable row level security;
grant select, delete, insert (id, title, destination, starts_on, ends_on, notes),
  update (title, destination, starts_on, ends_on, notes) on public.trips to authenticated;
create policy "own trips" on public.trips to authenticated using (organizer_id = (select auth.uid()));
create policy "asked along" on public.trips for select to authenticated
  using (id in (select trip_id from public.my_trips()));

alter table public.trip_participants enable row level security;
grant select, delete, insert (trip_id, user_id, rsvp, invited_by), update (rsvp)
  on public.trip_participants to authenticated;
create policy "with the trip" on public.trip_participants for select to authenticated
  using (trip_id in (select trip_id from public.my_trips()));
create policy "invite" on public.trip_participants for insert to authenticated with check (
  trip_id in (select trip_id from public.my_trips() where organizes)
  and case when user_id = (select auth.uid()) then rsvp = 'yes' and invited_by is null
    else rsvp = 'invited' and invited_by = (select auth.uid()) end
);
create policy "answer" on public.trip_participants for update to authenticated using (user_id = (select auth.uid()));
create policy "leave, or remove" on public.trip_participants for delete to authenticated
  using (user_id = (select auth.uid()) or trip_id in (select trip_id from public.my_trips() where organizes));

alter table public.trip_legs enable row level security;
grant select, delete, insert (id, trip_id, position, kind, from_place, to_place, starts_at, details),
  update (kind, from_place, to_place, starts_at, details) on public.trip_legs to authenticated;
create policy "with the trip" on public.trip_legs for select to authenticated
  using (trip_id in (select trip_id from public.my_trips()));
create policy "travellers plan" on public.trip_legs to authenticated
  using (trip_id in (select trip_id from public.my_trips() where travels));

alter table public.accommodations enable row level security;
grant select, delete, insert (id, trip_id, name, address, check_in, check_out, booking_ref),
  update (name, address, check_in, check_out, booking_ref) on public.accommodations to authenticated;
create policy "with the trip" on public.accommodations for select to authenticated
  using (trip_id in (select trip_id from public.my_trips()));
create policy "travellers plan" on public.accommodations to authenticated
  using (trip_id in (select trip_id from public.my_trips() where travels));

alter table public.packing_list_items enable row level security;
grant select, delete, insert (id, trip_id, user_id, item), update (packed) on public.packing_list_items to authenticated;
create policy "with the trip" on public.packing_list_items for select to authenticated
  using (trip_id in (select trip_id from public.my_trips()));
create policy "travellers pack" on public.packing_list_items to authenticated
  using (trip_id in (select trip_id from public.my_trips() where travels));
create policy "not in somebody else's name" on public.packing_list_items as restrictive for insert to authenticated
  with check (user_id is null or user_id = (select auth.uid()));

alter table public.trip_expenses enable row level security;
grant select, delete, insert (id, trip_id, paid_by, amount, currency, description, split_among),
  update (paid_by, amount, currency, description, split_among) on public.trip_expenses to authenticated;
create policy "with the trip" on public.trip_expenses for select to authenticated
  using (trip_id in (select trip_id from public.my_trips()));
create policy "own costs, and all for the organizer" on public.trip_expenses to authenticated
  using (
    trip_id in (select trip_id from public.my_trips() where organizes)
    or (select auth.uid()) in (created_by, paid_by) and trip_id in (select trip_id from public.my_trips() where travels)
  )
  with check (trip_id in (select trip_id from public.my_trips() where travels));

alter table public.trip_photos enable row level security;
grant select, delete, insert (id, trip_id, url) on public.trip_photos to authenticated;
create policy "with the trip" on public.trip_photos for select to authenticated
  using (trip_id in (select trip_id from public.my_trips()));
create policy "travellers add" on public.trip_photos for insert to authenticated
  with check (trip_id in (select trip_id from public.my_trips() where travels));
create policy "own photos, and all for the organizer" on public.trip_photos for delete to authenticated
  using (user_id = (select auth.uid()) or trip_id in (select trip_id from public.my_trips() where organizes));

-- Triggers

create function public.admit_trip_participant() returns trigger
language plpgsql set search_path = ''
as $$
begin
  if public.are_blocked(auth.uid(), new.user_id) then
    raise exception 'One of these people can''t be invited.' using errcode = 'PT403';
  end if;
  return new;
end $$;
create trigger admit before insert on public.trip_participants
  for each row execute function public.admit_trip_participant();

create function public.check_cost_people() returns trigger
language plpgsql set search_path = ''
as $$
begin
  if cardinality(new.split_among) > (select count(distinct person) from unnest(new.split_among) person) then
    raise exception 'Nobody can share a cost twice.' using errcode = 'PT400';
  end if;
  if exists (
    select unnest(new.split_among || new.paid_by)
    except select organizer_id from public.trips where id = new.trip_id
    except select user_id from public.trip_participants where trip_id = new.trip_id
    -- Who has left may still owe or be owed.
    except select unnest(split_among || paid_by) from public.trip_expenses where trip_id = new.trip_id
  ) then
    raise exception 'One of these people is not on the trip.' using errcode = 'PT400';
  end if;
  return new;
end $$;
create trigger check_people before insert or update of paid_by, split_among on public.trip_expenses
  for each row execute function public.check_cost_people();

create trigger refuse_too_many after insert on public.trip_participants for each row
  execute function public.refuse_too_many('trip_id', 200, 'A trip can have up to 200 people.');
create trigger refuse_too_many after insert on public.trip_legs for each row
  execute function public.refuse_too_many('trip_id', 200, 'A route can have up to 200 parts.');
create trigger refuse_too_many after insert on public.accommodations for each row
  execute function public.refuse_too_many('trip_id', 200, 'A trip can have up to 200 stays.');
create trigger refuse_too_many after insert on public.packing_list_items for each row
  execute function public.refuse_too_many('trip_id', 1000, 'A packing list can have up to 1,000 items.');
create trigger refuse_too_many after insert on public.trip_expenses for each row
  execute function public.refuse_too_many('trip_id', 2000, 'A trip can have up to 2,000 costs.');

create trigger pace_offers after insert on public.trip_participants
  for each row execute function public.pace_offers('user_id');
