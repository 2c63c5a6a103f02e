-- Ads: bought by the number of people they reach, reviewed by the operator, shown as sponsored cards.

-- Tables

create table public.ads (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null references public.users on delete cascade,
  kind text not null check (kind in ('product', 'service')),
  title text not null check (char_length(title) between 3 and 80),
  body text check (char_length(body) <= 500),
  image_url public.media_address,
  price_text text check (char_length(price_text) <= 40),
  cta_url public.web_address check (char_length(cta_url) <= 310),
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
create index on public.ad_viewers (user_id);

create table public.ad_settings (
  id boolean primary key default true check (id),
  usd_per_1000 numeric not null default 2 check (usd_per_1000 > 0),
  min_reach integer not null default 500 check (min_reach > 0),
  shop_signup_url text,
  shop_domain text,
  require_shop_domain boolean not null default false
);
comment on table public.ad_settings is 'What ads cost and may link to: one row for everybody.';
insert into public.ad_settings default values;

create table public.ad_credit_wallets (
  user_id uuid primary key references public.users on delete cascade,
  reach_balance integer not null default 0 check (reach_balance >= 0)
);
comment on table public.ad_credit_wallets is 'How many people somebody''s ads may still reach. No row: none.';

-- Rules: people read, only functions write.

create function public.ads_for_me() returns table (ad_id uuid)
language sql stable security definer set search_path = '' rows 50
as $$ select id from public.ads where status = 'active' and public.may_deal(auth.uid(), owner_id) $$;
grant execute on function public.ads_for_me() to authenticated;

alter table public.ads enable row level security;
alter table public.ad_viewers enable row level security;
alter table public.ad_settings enable row level security;
alter table public.ad_credit_wallets enable row level security;

grant select on public.ads, public.ad_settings, public.ad_credit_wallets to authenticated;
create policy "running ads and own" on public.ads for select to authenticated
  using (owner_id = (select auth.uid()) or id in (select ad_id from public.ads_for_me()));
create policy "prices are public" on public.ad_settings for select to authenticated using (true);
create policy "own budget" on public.ad_credit_wallets for select to authenticated using (user_id = (select auth.uid()));

-- Functions

create function public.grant_ad_reach(p_user uuid, p_reach integer) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if p_reach is null or p_reach not between 0 and 100000000 then
    raise exception 'Grant a reach of at most 100000000 people.' using errcode = 'check_violation';
  end if;
  insert into public.ad_credit_wallets as wallet (user_id, reach_balance) values (p_user, p_reach)
    on conflict (user_id) do update set reach_balance = wallet.reach_balance + p_reach;
end $$;
comment on function public.grant_ad_reach(uuid, integer) is 'For the operator, and for refunds: adds to an ad budget.';

create function public.create_reach_ad(
  p_kind text,
  p_title text,
  p_reach integer,
  p_body text default null,
  p_image_url text default null,
  p_price_text text default null,
  p_cta_url text default null,
  p_id uuid default gen_random_uuid()
) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  rules public.ad_settings := (select s from public.ad_settings s);
  least_reach integer := coalesce(rules.min_reach, 500);
  -- As a browser reads it: what stands before an "@" is no host, and a backslash ends it like a slash.
  host text := regexp_replace(substring(lower(p_cta_url) from '^https?://([^/?#\\]*)'), '^.*@|:\d*$', '', 'g');
begin
  -- The phone names the ad, so that a request that is repeated takes from the budget once.
  perform from public.ad_credit_wallets where user_id = auth.uid() for update;
  if exists (select from public.ads where id = p_id and owner_id = auth.uid()) then
    return p_id;
  end if;
  if coalesce(char_length(btrim(p_title)), 0) < 3 then
    raise exception 'Give your ad a title (at least 3 characters).' using errcode = 'check_violation';
  end if;
  if p_reach is null or p_reach < least_reach then
    raise exception 'Reach at least % people.', least_reach using errcode = 'check_violation';
  end if;
  if p_cta_url !~* '^https?://[^\s]+$' then
    raise exception 'The shop link must be a web address.' using errcode = 'check_violation';
  end if;
  if rules.require_shop_domain and rules.shop_domain <> ''
    and right('.' || host, char_length(rules.shop_domain) + 1) <> '.' || lower(rules.shop_domain) then
    raise exception 'Paste your Kavendo shop link (%).', rules.shop_domain using errcode = 'check_violation';
  end if;
  update public.ad_credit_wallets set reach_balance = reach_balance - p_reach
    where user_id = auth.uid() and reach_balance >= p_reach;
  if not found then
    raise exception 'Not enough ad budget' using errcode = 'check_violation';
  end if;
  insert into public.ads (id, owner_id, kind, title, body, image_url, price_text, cta_url, reach_goal)
    values (p_id, auth.uid(), p_kind, btrim(p_title), p_body, p_image_url, p_price_text, p_cta_url, p_reach);
  return p_id;
end $$;
grant execute on function public.create_reach_ad(text, text, integer, text, text, text, text, uuid) to authenticated;

create function public.refund_ad(p_ad uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  ad public.ads := (select a from public.ads a where a.id = p_ad);
begin
  if ad.reach_goal is not null then
    perform public.grant_ad_reach(ad.owner_id, greatest(ad.reach_goal - ad.reach_delivered, 0));
  elsif ad.coins_spent > 0 then
    perform public.move_coins(ad.owner_id, 'refund', ad.coins_spent, ad.title);
  end if;
end $$;
comment on function public.refund_ad(uuid) is 'Gives back what an ad has not used. For whoever has just ended it.';

create function public.review_ad(p_ad uuid, p_approve boolean, p_reason text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  started timestamptz;
begin
  if p_approve then
    update public.ads set status = 'active', starts_at = now(), ends_at = now() + make_interval(days => duration_days)
      where id = p_ad and status = 'pending';
  elsif not p_approve then
    update public.ads set status = 'rejected', reject_reason = p_reason
      where id = p_ad and status in ('pending', 'active', 'paused') returning starts_at into started;
  end if;
  if not found then
    raise exception 'No such ad waits for this decision.' using errcode = 'check_violation';
  end if;
  if not p_approve and started is null then
    perform public.refund_ad(p_ad);
  end if;
end $$;
comment on function public.review_ad(uuid, boolean, text) is
  'For the operator: lets an ad run, refuses it with a refund, or takes a running one down without.';

create function public.withdraw_ad(p_ad uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.ads set status = 'withdrawn' where id = p_ad and owner_id = auth.uid()
    and (status = 'pending' or status in ('active', 'paused') and reach_goal is not null);
  if not found then
    raise exception 'This ad can’t be withdrawn any more.' using errcode = 'check_violation';
  end if;
  perform public.refund_ad(p_ad);
end $$;
grant execute on function public.withdraw_ad(uuid) to authenticated;

create function public.set_ad_paused(p_ad uuid, p_paused boolean) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.ads set status = case when p_paused then 'paused' else 'active' end
    where id = p_ad and owner_id = auth.uid() and status = case when p_paused then 'active' else 'paused' end;
  if not found then
    raise exception 'This ad isn’t %.', case when p_paused then 'running' else 'paused' end
      using errcode = 'check_violation';
  end if;
end $$;
grant execute on function public.set_ad_paused(uuid, boolean) to authenticated;

create function public.track_ad_event(p_ad uuid, p_kind text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  reached integer := 0;
begin
  -- Held, so that nobody is counted after the rest was refunded.
  perform from public.ads where id = p_ad and status = 'active' and owner_id <> auth.uid()
    and public.may_deal(auth.uid(), owner_id) and (ends_at is null or ends_at > now()) for no key update;
  if not found or p_kind is null or p_kind not in ('click', 'impression') then
    return;
  end if;
  -- Beyond this it isn't a person who looks.
  if public.use_today(auth.uid(), p_kind || 's of ' || p_ad, 1) > (case p_kind when 'click' then 3 else 10 end) then
    return;
  end if;
  if p_kind = 'click' then
    update public.ads set clicks = clicks + 1 where id = p_ad;
  else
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
