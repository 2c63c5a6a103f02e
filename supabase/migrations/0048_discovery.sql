-- Discovery: finding people by name, number, interests and place.

create extension if not exists pg_trgm with schema extensions;

-- Tables

create table public.search_history (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  query public.short_text not null,
  result_count public.quantity,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.search_history is 'Something that somebody searched for.';
create index on public.search_history (user_id, created_at desc);

create table public.saved_searches (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  name public.short_text not null,
  query public.short_text not null,
  filters jsonb not null default '{}' check (public.json_fits(filters, 2000)),
  pinned boolean not null default false,
  created_at timestamptz not null default clock_timestamp(),
  unique (user_id, name)
);
comment on table public.saved_searches is 'A search that somebody kept under a name.';

create table public.nearby_areas (
  user_id uuid primary key references public.users on delete cascade,
  lat double precision not null,
  lng double precision not null,
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.nearby_areas is 'Roughly where somebody is, to about a kilometre, for a day.';

create table public.contact_lookups (
  user_id uuid primary key references public.users on delete cascade,
  day date not null,
  numbers integer not null
);
comment on table public.contact_lookups is 'How many phone numbers somebody looked up today, against collecting them.';

create table public.announced_numbers (
  user_id uuid not null references public.users on delete cascade,
  digest text not null,
  counted_in bigint not null default txid_current(),
  counted_at timestamptz not null default clock_timestamp(),
  primary key (user_id, digest)
);
comment on table public.announced_numbers is 'A list of phone numbers that was counted, and may be looked up for some minutes.';

create index on public.users using gin (username extensions.gin_trgm_ops);
create index on public.users using gin (display_name extensions.gin_trgm_ops);
create index on public.users using gin (interests);
create index users_phone_digits on public.users (regexp_replace(phone, '[^0-9]', '', 'g'));

-- Rules

alter table public.search_history enable row level security;
alter table public.saved_searches enable row level security;
alter table public.nearby_areas enable row level security;
alter table public.contact_lookups enable row level security;
alter table public.announced_numbers enable row level security;

grant select, delete on public.search_history to authenticated;
grant insert (user_id, query, result_count) on public.search_history to authenticated;
create policy "own searches" on public.search_history to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
grant select, delete on public.saved_searches to authenticated;
-- Saving under a name that is taken is an upsert, which names every column.
grant insert (user_id, name, query, filters), update (user_id, name, query, filters)
  on public.saved_searches to authenticated;
create policy "own searches" on public.saved_searches to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Functions: whose number it is

create function public.has_confirmed_number(p_user uuid, p_digits text) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (
    select from auth.users where id = p_user and phone_confirmed_at is not null and ltrim(phone, '+') = p_digits
  )
$$;

create function public.holder_of_number(p_number text) returns table (id uuid, confirmed boolean)
language sql stable security definer set search_path = '' rows 1
as $$
  select u.id, public.has_confirmed_number(u.id, sent.digits)
  from regexp_replace(left(p_number, 40), '[^0-9]', '', 'g') sent (digits)
  join public.users u on regexp_replace(u.phone, '[^0-9]', '', 'g') = sent.digits
  where char_length(sent.digits) >= 6
  order by 2 desc, u.created_at limit 1
$$;
comment on function public.holder_of_number(text) is
  'The one member that a number stands for: who proved it by a code, else who came with it first.';

create function public.refuse_taken_number() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  digits text := regexp_replace(new.phone, '[^0-9]', '', 'g');
begin
  if char_length(digits) < 6 or digits = regexp_replace(old.phone, '[^0-9]', '', 'g')
    or public.has_confirmed_number(new.id, digits) then
    return null;
  end if;
  -- The refusal also gives away people who can't be found by number: ten free numbers a day, then no more answers.
  if auth.uid() is not null then
    perform public.count_lookups(2000);
  end if;
  if exists (select from public.users u where regexp_replace(u.phone, '[^0-9]', '', 'g') = digits and u.id <> new.id) then
    raise exception 'This phone number belongs to another account.';
  end if;
  return null;
end $$;
-- At the commit: a request that is made to fail before it, to take its count back, learns nothing.
create constraint trigger refuse_taken_number after update of phone on public.users initially deferred
  for each row when (new.phone <> coalesce(old.phone, '')) execute function public.refuse_taken_number();

create function public.count_lookups(p_numbers integer) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  today integer;
begin
  insert into public.contact_lookups as l (user_id, day, numbers) values (auth.uid(), current_date, p_numbers)
    on conflict (user_id) do update set
      numbers = case when l.day = current_date then l.numbers else 0 end + p_numbers, day = current_date
    returning l.numbers into today;
  if today > 20000 or p_numbers > 2000 then
    raise exception 'Too many numbers for today. Try again tomorrow.' using errcode = 'PT429';
  end if;
end $$;

create function public.announce_numbers(p_numbers text[]) returns void
language sql security definer set search_path = ''
as $$
  select public.count_lookups(greatest(cardinality(p_numbers), 1));
  insert into public.announced_numbers (user_id, digest) values (auth.uid(), encode(extensions.digest(p_numbers::text, 'sha256'), 'hex'))
    on conflict (user_id, digest) do update set counted_at = clock_timestamp();
$$;
comment on function public.announce_numbers(text[]) is
  'Counts numbers in a request before the one that looks them up, which could be rolled back once it has its answer.';
grant execute on function public.announce_numbers(text[]) to authenticated;

create function public.require_announced(p_numbers text[]) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not exists (
    select from public.announced_numbers
    where user_id = auth.uid() and digest = encode(extensions.digest(p_numbers::text, 'sha256'), 'hex')
      and counted_in <> txid_current()
  ) then
    raise exception 'These numbers were not announced.' using errcode = 'insufficient_privilege';
  end if;
end $$;

create function public.forget_announced_numbers() returns void
language sql security definer set search_path = ''
as $$ delete from public.announced_numbers where counted_at < now() - interval '2 minutes' $$;
insert into public.scheduled_jobs (name, every) values ('forget_announced_numbers', 'minute');

-- Functions: people

create function public.search_users(p_query text, p_limit integer default 20)
returns table (id uuid, username text, display_name text, avatar_url text, verified boolean)
language plpgsql security definer set search_path = '' rows 20
as $$
declare
  wanted text := lower(left(btrim(p_query), 200));
  within text := '%' || regexp_replace(wanted, '([\\%_])', '\\\1', 'g') || '%';
  is_number boolean := wanted ~ '^\+?[0-9 ()./-]{7,}$';
begin
  if char_length(wanted) < 2 then
    return;
  end if;
  if is_number then
    perform public.require_announced(array[p_query]);
  end if;
  return query
    with found as (
      select u.id from public.users u
        where (u.username ilike within or u.display_name ilike within) and not u.hide_from_search
          -- Left to be found by people who know them.
          and (not u.exclude_from_indexing or u.username = wanted or public.may_see('contacts_only', u.id))
      union
      select u.id from public.users u join auth.users a on a.id = u.id
        where wanted like '%_@_%' and a.email = wanted and u.discoverable_by_email
      union
      select u.id from public.holder_of_number(wanted) holder join public.users u on u.id = holder.id
        where is_number and u.discoverable_by_phone
    )
    select u.id, u.username::text, u.display_name::text, u.avatar_url::text, u.verified
    from found join public.users u using (id)
    where not public.are_blocked(u.id, auth.uid())
      and (not (u.require_contact_match or u.anonymous_in_groups) or u.id = auth.uid() or public.sees_reserved_person(u.id))
    order by u.username = wanted desc nulls last, lower(u.display_name) = wanted desc nulls last,
      u.username like replace(within, '%', '') || '%' desc nulls last, u.verified desc, u.display_name, u.username
    limit least(p_limit, 50);
end $$;
grant execute on function public.search_users(text, integer) to authenticated;

create function public.find_registered_contacts(phone_numbers text[])
returns table (id uuid, username text, display_name text, avatar_url text, phone text)
language plpgsql security definer set search_path = '' rows 100
as $$
begin
  perform public.require_announced(phone_numbers);
  return query
    with matches as (
      select distinct on (u.id) u.id, u.username, u.display_name, u.avatar_url, sent.number, holder.confirmed
      from unnest(phone_numbers) sent (number)
      cross join lateral public.holder_of_number(sent.number) holder
      join public.users u on u.id = holder.id
      where u.id <> auth.uid() and u.discoverable_by_phone and not public.are_blocked(u.id, auth.uid())
        -- Having the number is what the others who hide from strangers ask for.
        and (not u.anonymous_in_groups or public.may_know(u.id, auth.uid()))
    ), remembered as (
      insert into public.user_contacts (user_id, contact_id, confirmed) select auth.uid(), m.id, m.confirmed from matches m
      on conflict (user_id, contact_id) do update set confirmed = excluded.confirmed
    )
    select m.id, m.username::text, m.display_name::text, m.avatar_url::text, m.number from matches m;
end $$;
comment on function public.find_registered_contacts(text[]) is
  'Members with these numbers, who count as contacts from then on. The numbers are not kept.';
grant execute on function public.find_registered_contacts(text[]) to authenticated;

create function public.people_you_may_know(p_limit integer default 20)
returns table (
  id uuid, username text, display_name text, avatar_url text, verified boolean,
  mutual_groups integer, mutual_contacts integer, has_number boolean, shared_interests text[]
)
language sql stable security definer set search_path = '' rows 20
as $$
  with me as (
    select u.id, u.interests from public.users u where u.id = auth.uid()
  ), hints as (
    select theirs.user_id as id, 1 as groups, 0 as contacts, false as saved
      from public.conv_members mine
      join public.conversations c on c.id = mine.conversation_id and c.type = 'group'
        and c.member_list_visibility = 'everyone'
      join public.conv_members theirs on theirs.conversation_id = c.id
      where mine.user_id = auth.uid()
    union all
    select theirs.user_id, 0, 1, false
      from public.user_contacts mine join public.user_contacts theirs using (contact_id)
      join public.users them on them.id = theirs.user_id and them.mutual_contacts_visible
      where mine.user_id = auth.uid()
    union all
    select contact_id, 0, 0, true from public.user_contacts where user_id = auth.uid()
    union all
    (select u.id, 0, 0, false from public.users u, me where u.interests && me.interests and u.allow_friend_suggestions
      order by u.last_seen desc nulls last limit 200)
  ), people as (
    select h.id, sum(h.groups)::integer as groups, sum(h.contacts)::integer as contacts, bool_or(h.saved) as saved
    from hints h group by h.id
  )
  select u.id, u.username, u.display_name, u.avatar_url, u.verified, p.groups, p.contacts, p.saved, common.interests
  from people p
  join public.users u on u.id = p.id
  cross join lateral (
    select array_agg(i) as interests from unnest(u.interests) i, me where i = any (me.interests) and u.allow_friend_suggestions
  ) common
  where u.id <> auth.uid()
    and u.show_in_people_you_may_know and not u.exclude_from_indexing
    and not (u.require_contact_match or u.anonymous_in_groups)
    and not public.are_blocked(u.id, auth.uid())
    and not exists (select from public.user_follows f where f.follower_id = auth.uid() and f.followee_id = u.id)
    and not exists (select from public.conversations c where c.dm_pair = public.dm_key(u.id, auth.uid()))
  order by p.saved desc, p.groups + p.contacts desc, cardinality(common.interests) desc nulls last, u.id
  limit least(p_limit, 50);
$$;
grant execute on function public.people_you_may_know(integer) to authenticated;

-- Functions: nearby

create function public.update_nearby_location(p_lat double precision, p_lng double precision) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not exists (select from public.users where id = auth.uid() and allow_nearby) then
    raise exception 'People nearby is switched off in your settings.' using errcode = 'insufficient_privilege';
  end if;
  if p_lat not between -90 and 90 or p_lng not between -180 and 180 then
    raise exception 'This is not a place on earth.' using errcode = 'invalid_parameter_value';
  end if;
  -- Two decimals are about a kilometre; the exact place is never stored.
  insert into public.nearby_areas (user_id, lat, lng) values (auth.uid(), round(p_lat::numeric, 2), round(p_lng::numeric, 2))
    on conflict (user_id) do update set lat = excluded.lat, lng = excluded.lng, updated_at = clock_timestamp();
end $$;
grant execute on function public.update_nearby_location(double precision, double precision) to authenticated;

create function public.clear_nearby_location() returns void
language sql security definer set search_path = ''
as $$ delete from public.nearby_areas where user_id = auth.uid() $$;
grant execute on function public.clear_nearby_location() to authenticated;

create function public.people_nearby(p_radius_km double precision default 25, p_limit integer default 30)
returns table (id uuid, username text, display_name text, avatar_url text, distance_m double precision)
language sql stable security definer set search_path = '' rows 30
as $$
  select u.id, u.username, u.display_name, u.avatar_url, away.metres
  from public.nearby_areas me
  join public.nearby_areas a on a.user_id <> me.user_id and a.updated_at > now() - interval '24 hours'
    and a.lat between me.lat - p_radius_km / 111 and me.lat + p_radius_km / 111
  join public.users u on u.id = a.user_id
  cross join lateral (
    select 2 * 6371000 * asin(least(1, sqrt(
      power(sin(radians(a.lat - me.lat) / 2), 2)
      + cos(radians(me.lat)) * cos(radians(a.lat)) * power(sin(radians(a.lng - me.lng) / 2), 2)
    ))) as metres
  ) away
  where me.user_id = auth.uid() and me.updated_at > now() - interval '24 hours'
    and away.metres <= p_radius_km * 1000
    and u.allow_nearby and not u.exclude_from_indexing
    and not (u.require_contact_match or u.anonymous_in_groups)
    and not public.are_blocked(u.id, auth.uid())
  order by away.metres, u.id
  limit least(p_limit, 100);
$$;
grant execute on function public.people_nearby(double precision, integer) to authenticated;

create function public.forget_old_areas() returns void
language sql security definer set search_path = ''
as $$ delete from public.nearby_areas where updated_at < now() - interval '24 hours' $$;
comment on function public.forget_old_areas() is 'Run every hour.';

create function public.forget_nearby_area() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.nearby_areas where user_id = new.id;
  return null;
end $$;
create trigger forget_nearby_area after update of allow_nearby on public.users
  for each row when (old.allow_nearby and not new.allow_nearby) execute function public.forget_nearby_area();
