-- Boosts: coins buy a profile some time at the top of Explore and of searches.

-- Tables

create table public.boost_packages (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  duration_hours integer not null check (duration_hours > 0),
  coin_price integer not null check (coin_price > 0),
  position integer not null,
  active boolean not null default true
);
comment on table public.boost_packages is 'A length of boost that can be bought.';
insert into public.boost_packages (name, duration_hours, coin_price, position) values
  ('1 day', 24, 100, 1), ('3 days', 72, 250, 2), ('1 week', 168, 500, 3);

create table public.profile_boosts (
  user_id uuid primary key references public.users on delete cascade,
  ends_at timestamptz not null,
  -- The buyer's phone makes it, so that a request that is repeated pays once.
  last_purchase uuid
);
comment on table public.profile_boosts is 'Until when somebody''s profile is shown first.';

create view public.active_profile_boosts as
  select user_id, ends_at from public.profile_boosts where ends_at > now();
comment on view public.active_profile_boosts is 'The profiles that are boosted now.';

-- Rules: people read, only functions write.

alter table public.boost_packages enable row level security;
alter table public.profile_boosts enable row level security;

grant select on public.boost_packages, public.active_profile_boosts to authenticated;
create policy "prices are public" on public.boost_packages for select to authenticated using (true);

-- Functions

create function public.buy_profile_boost(p_package uuid, p_id uuid default gen_random_uuid()) returns timestamptz
language plpgsql security definer set search_path = ''
as $$
declare
  offer public.boost_packages := (select p from public.boost_packages p where p.id = p_package and p.active);
  span interval := make_interval(hours => offer.duration_hours);
  ending timestamptz;
begin
  perform from public.coin_wallets where user_id = auth.uid() for update;
  select ends_at into ending from public.profile_boosts where user_id = auth.uid() and last_purchase = p_id;
  if found then
    return ending;
  end if;
  if offer.id is null then
    raise exception 'This boost isn’t offered any more.' using errcode = 'check_violation';
  end if;
  perform public.move_coins(auth.uid(), 'boost', -offer.coin_price, offer.name);
  insert into public.profile_boosts as boost (user_id, ends_at, last_purchase) values (auth.uid(), now() + span, p_id)
    on conflict (user_id) do update set ends_at = greatest(boost.ends_at, now()) + span, last_purchase = p_id
    returning ends_at into ending;
  return ending;
end $$;
comment on function public.buy_profile_boost(uuid, uuid) is 'Starts a boost or lengthens the running one. Gives its end.';
grant execute on function public.buy_profile_boost(uuid, uuid) to authenticated;
