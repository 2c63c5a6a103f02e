-- Commerce: coins and money of each person, sponsored cards and boosted profiles.

-- Tables

create table public.coin_wallets (
  user_id uuid primary key references public.users on delete cascade,
  balance integer not null default 0 check (balance >= 0),
  lifetime_earned integer not null default 0,
  lifetime_spent integer not null default 0,
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.coin_wallets is 'How many coins somebody has. No row: none yet.';

create table public.coin_transactions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  kind text not null,
  delta integer not null,
  note text,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.coin_transactions is 'Coins that came into a wallet or left it.';
create index on public.coin_transactions (user_id, created_at desc);

create table public.user_wallets (
  user_id uuid primary key references public.users on delete cascade,
  balance numeric(12, 2) not null default 0 check (balance >= 0),
  currency text not null default 'USD',
  locked_at timestamptz,
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.user_wallets is 'How much money somebody has in the app.';

create table public.ads (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null references public.users on delete cascade,
  kind text not null check (kind in ('product', 'service')),
  title text not null check (char_length(title) between 3 and 80),
  body text check (char_length(body) <= 500),
  image_url text,
  price_text text check (char_length(price_text) <= 40),
  cta_url text check (char_length(cta_url) <= 300 and cta_url ~* '^https?://'),
  duration_days integer,
  coins_spent integer not null default 0,
  reach_goal integer,
  reach_delivered integer not null default 0,
  status text not null default 'pending'
    check (status in ('pending', 'active', 'paused', 'rejected', 'withdrawn', 'completed')),
  reject_reason text,
  starts_at timestamptz,
  ends_at timestamptz,
  impressions integer not null default 0,
  clicks integer not null default 0,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.ads is 'A sponsored card. It runs until it has reached as many people as its owner asked for.';
create index on public.ads (starts_at desc) where status = 'active';
create index on public.ads (owner_id, created_at desc);

create table public.ad_viewers (
  ad_id uuid not null references public.ads on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  primary key (ad_id, user_id)
);
comment on table public.ad_viewers is 'Somebody whom an ad has reached, so that they count once.';

create table public.ad_settings (
  id boolean primary key default true check (id),
  usd_per_1000 numeric not null default 2,
  min_reach integer not null default 500,
  shop_signup_url text,
  shop_domain text,
  require_shop_domain boolean not null default false
);
comment on table public.ad_settings is 'What ads cost and may link to: one row for everybody.';
insert into public.ad_settings default values;

create table public.profile_boosts (
  user_id uuid primary key references public.users on delete cascade,
  ends_at timestamptz not null
);
comment on table public.profile_boosts is 'Until when somebody''s profile is shown first.';

create view public.active_profile_boosts as
  select user_id, ends_at from public.profile_boosts where ends_at > now();
comment on view public.active_profile_boosts is 'The profiles that are boosted now.';

-- Rules: people read, only functions write.

alter table public.coin_wallets enable row level security;
alter table public.coin_transactions enable row level security;
alter table public.user_wallets enable row level security;
alter table public.ads enable row level security;
alter table public.ad_viewers enable row level security;
alter table public.ad_settings enable row level security;
alter table public.profile_boosts enable row level security;

grant select on public.coin_wallets, public.coin_transactions, public.user_wallets, public.ads, public.ad_settings,
  public.active_profile_boosts to authenticated;
create policy "own coins" on public.coin_wallets for select to authenticated using (user_id = (select auth.uid()));
create policy "own coins" on public.coin_transactions for select to authenticated using (user_id = (select auth.uid()));
create policy "own money" on public.user_wallets for select to authenticated using (user_id = (select auth.uid()));
create policy "running ads and own" on public.ads for select to authenticated
  using (status = 'active' or owner_id = (select auth.uid()));
create policy "prices are public" on public.ad_settings for select to authenticated using (true);

-- Functions

create function public.move_coins(p_user uuid, p_kind text, p_delta integer, p_note text default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.coin_wallets (user_id) values (p_user) on conflict do nothing;
  update public.coin_wallets set
    balance = balance + p_delta,
    lifetime_earned = lifetime_earned + greatest(p_delta, 0),
    lifetime_spent = lifetime_spent + greatest(-p_delta, 0),
    updated_at = clock_timestamp()
  where user_id = p_user and balance + p_delta >= 0;
  if not found then
    raise exception 'insufficient coins' using errcode = 'check_violation';
  end if;
  insert into public.coin_transactions (user_id, kind, delta, note) values (p_user, p_kind, p_delta, p_note);
end $$;
comment on function public.move_coins(uuid, text, integer, text) is
  'The one way in which coins come and go. Call it for the payer first: it fails when they have too few.';

create function public.track_ad_event(p_ad uuid, p_kind text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  reached integer := 0;
begin
  if not exists (
    select from public.ads where id = p_ad and status = 'active' and owner_id <> auth.uid()
      and (ends_at is null or ends_at > now())
  ) then
    return;
  end if;
  if p_kind = 'click' then
    update public.ads set clicks = clicks + 1 where id = p_ad;
  elsif p_kind = 'impression' then
    insert into public.ad_viewers (ad_id, user_id) values (p_ad, auth.uid()) on conflict do nothing;
    get diagnostics reached = row_count;
    update public.ads set
      impressions = impressions + 1,
      reach_delivered = reach_delivered + reached,
      status = case when reach_delivered + reached >= reach_goal then 'completed' else status end
    where id = p_ad;
  end if;
end $$;
grant execute on function public.track_ad_event(uuid, text) to authenticated;
