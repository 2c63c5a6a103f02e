-- Creator pages: tiers that subscribers pay for in coins, every 30 days.

-- Tables

create table public.creator_profiles (
  user_id uuid primary key references public.users on delete cascade,
  hero_url public.media_address,
  about text check (char_length(about) <= 2000),
  total_received bigint not null default 0,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.creator_profiles is 'Somebody''s creator page.';
create index on public.creator_profiles (created_at desc);

create table public.creator_tiers (
  id uuid primary key default gen_random_uuid(),
  creator_id uuid not null references public.creator_profiles on delete cascade,
  name text not null check (char_length(name) between 1 and 40),
  description text check (char_length(description) <= 500),
  monthly_price integer not null check (monthly_price between 1 and 9999999),
  benefits text[] not null default '{}' check (public.list_fits(benefits, 10, 1000)),
  position integer not null default 0,
  archived_at public.moment
);
comment on table public.creator_tiers is 'What a creator offers for a monthly price. Archived: closed to new subscribers.';
create index on public.creator_tiers (creator_id);

create table public.tier_subscriptions (
  id uuid primary key default gen_random_uuid(),
  creator_id uuid not null references public.users on delete cascade,
  subscriber_id uuid not null references public.users on delete cascade,
  tier_id uuid not null references public.creator_tiers,
  price_coins integer not null check (price_coins > 0),
  started_at timestamptz not null default clock_timestamp(),
  expires_at timestamptz not null,
  cancelled_at timestamptz,
  unique (creator_id, subscriber_id)
);
comment on table public.tier_subscriptions is 'Until when somebody has paid a creator, and the price at which they joined.';
create index on public.tier_subscriptions (subscriber_id);
create index on public.tier_subscriptions (tier_id);
create index on public.tier_subscriptions (expires_at) where cancelled_at is null;

-- Rules

alter table public.creator_profiles enable row level security;
alter table public.creator_tiers enable row level security;
alter table public.tier_subscriptions enable row level security;

-- Saving again names the key once more; the policy keeps it the owner's.
grant select, insert (user_id, hero_url, about), update (user_id, hero_url, about) on public.creator_profiles
  to authenticated;
create policy "for everybody" on public.creator_profiles for select to authenticated using (true);
create policy "own" on public.creator_profiles to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select, delete, insert (id, creator_id, name, description, monthly_price, benefits),
  update (name, description, monthly_price, benefits, archived_at) on public.creator_tiers to authenticated;
create policy "for everybody" on public.creator_tiers for select to authenticated using (true);
create policy "own" on public.creator_tiers to authenticated
  using (creator_id = (select auth.uid())) with check (creator_id = (select auth.uid()));

grant select on public.tier_subscriptions to authenticated;
create policy "subscriber and creator" on public.tier_subscriptions for select to authenticated
  using ((select auth.uid()) in (subscriber_id, creator_id));

-- Functions

create function public.pay_creator(p_subscriber uuid, p_creator uuid, p_coins integer, p_tier_name text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform public.move_coins(p_subscriber, 'subscription_paid', -p_coins, p_tier_name);
  perform public.move_coins(p_creator, 'subscription_received', p_coins, p_tier_name);
  update public.creator_profiles set total_received = total_received + p_coins where user_id = p_creator;
end $$;

create function public.subscribe_to_tier(p_tier uuid, p_expected_price integer default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  tier public.creator_tiers := (select t from public.creator_tiers t where t.id = p_tier and t.archived_at is null);
begin
  if tier.id is null or not public.may_deal(auth.uid(), tier.creator_id) then
    raise exception 'This tier is closed.' using errcode = 'check_violation';
  end if;
  if tier.creator_id = auth.uid() then
    raise exception 'You can’t subscribe to your own page.' using errcode = 'check_violation';
  end if;
  -- The second of two hasty requests waits here, and then finds the month paid.
  perform public.lock_wallets(auth.uid(), tier.creator_id);
  update public.tier_subscriptions set cancelled_at = null
    where subscriber_id = auth.uid() and tier_id = p_tier and expires_at > now();
  if found then
    return;
  end if;
  if p_expected_price = 0 then
    raise exception 'This subscription has ended. Subscribe again on the creator’s page.' using errcode = 'check_violation';
  elsif tier.monthly_price <> p_expected_price then
    raise exception 'The price has changed. Have another look at the page.' using errcode = 'check_violation';
  end if;
  perform public.pay_creator(auth.uid(), tier.creator_id, tier.monthly_price, tier.name);
  insert into public.tier_subscriptions (creator_id, subscriber_id, tier_id, price_coins, expires_at)
    values (tier.creator_id, auth.uid(), p_tier, tier.monthly_price, now() + interval '30 days')
    on conflict (creator_id, subscriber_id) do update set
      tier_id = excluded.tier_id, price_coins = excluded.price_coins, started_at = excluded.started_at,
      expires_at = excluded.expires_at, cancelled_at = null;
end $$;
comment on function public.subscribe_to_tier(uuid, integer) is
  'Subscribes or switches, for the price that the caller saw. On the running tier it only lifts a cancellation.';
grant execute on function public.subscribe_to_tier(uuid, integer) to authenticated;

create function public.cancel_tier_subscription(p_creator uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.tier_subscriptions set cancelled_at = coalesce(cancelled_at, clock_timestamp())
    where creator_id = p_creator and subscriber_id = auth.uid();
  if not found then
    raise exception 'You aren’t subscribed to this creator.' using errcode = 'check_violation';
  end if;
end $$;
grant execute on function public.cancel_tier_subscription(uuid) to authenticated;

create function public.creator_public_stats(p_creator uuid) returns table (subscriber_count integer)
language sql stable security definer set search_path = ''
as $$
  select count(*)::integer from public.tier_subscriptions where creator_id = p_creator and expires_at > now()
$$;
grant execute on function public.creator_public_stats(uuid) to authenticated;

create function public.renew_tier_subscriptions() returns void
language plpgsql security definer set search_path = ''
as $$
declare
  due record;
begin
  for due in
    select s.*, t.name,
      t.archived_at is null and public.may_deal(s.subscriber_id, s.creator_id) as is_open
    from public.tier_subscriptions s join public.creator_tiers t on t.id = s.tier_id
    where s.cancelled_at is null and s.expires_at <= now() order by s.expires_at limit 500
  loop
    begin
      perform public.lock_wallets(due.subscriber_id, due.creator_id);
      -- Its subscriber may have cancelled or paid since the list was read.
      perform from public.tier_subscriptions where id = due.id and cancelled_at is null and expires_at <= now() for update;
      continue when not found;
      if due.is_open then
        perform public.pay_creator(due.subscriber_id, due.creator_id, due.price_coins, due.name);
        update public.tier_subscriptions set expires_at = now() + interval '30 days' where id = due.id;
      else
        update public.tier_subscriptions set cancelled_at = now() where id = due.id;
      end if;
    exception
      when deadlock_detected then null; -- Its turn comes again in a minute.
      -- Too few coins. It ends for good: coins that come weeks later are not taken by surprise.
      when others then update public.tier_subscriptions set cancelled_at = now() where id = due.id;
    end;
  end loop;
end $$;
insert into public.scheduled_jobs (name, every) values ('renew_tier_subscriptions', 'minute');

-- Triggers

create trigger refuse_too_many after insert on public.creator_tiers for each row
  execute function public.refuse_too_many('creator_id', 50, 'A page can have up to 50 tiers, closed ones included.');
