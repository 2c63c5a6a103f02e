-- The market: things for sale, offers, who bought what, and their reviews. Money changes hands outside the app.

-- Tables

create table public.product_categories (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  position integer not null
);
comment on table public.product_categories is 'A kind of thing to sell.';
insert into public.product_categories (name, position)
  select * from unnest(array[
    'Electronics', 'Fashion', 'Home & garden', 'Vehicles', 'Sports', 'Books & music', 'Kids', 'Food', 'Services', 'Other'
  ]) with ordinality;

create table public.product_listings (
  id uuid primary key default public.new_id(),
  seller_id uuid not null references public.users on delete cascade,
  category_id uuid references public.product_categories on delete set null,
  title text not null check (char_length(title) between 1 and 80),
  description text check (char_length(description) <= 2000),
  price numeric(12, 2) not null check (price between 0 and 100000000),
  currency text not null check (currency in ('USD', 'ZWG', 'ZAR')),
  condition text check (condition in ('new', 'like_new', 'good', 'fair')),
  location text check (char_length(location) <= 80),
  -- The cast tries each address.
  image_urls text[] not null default '{}'
    check (public.list_fits(image_urls, 6, 500) and image_urls::public.media_address[] is not null),
  is_active boolean not null default true,
  sold_at public.moment,
  created_at timestamptz not null default clock_timestamp(),
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.product_listings is 'Something for sale. Sold or not, it shows while it is active.';
create index on public.product_listings (created_at desc) where is_active;
create index on public.product_listings (seller_id, created_at desc);
create index on public.product_listings (category_id, created_at desc);

create table public.saved_for_later (
  user_id uuid not null references public.users on delete cascade,
  product_id uuid not null references public.product_listings on delete cascade,
  saved_at timestamptz not null default clock_timestamp(),
  primary key (user_id, product_id)
);
comment on table public.saved_for_later is 'A listing that somebody wants to find again.';
create index on public.saved_for_later (product_id);

create table public.marketplace_offers (
  id uuid primary key default gen_random_uuid(),
  product_id uuid not null references public.product_listings on delete cascade,
  buyer_id uuid not null references public.users on delete cascade,
  offer_price numeric not null check (offer_price > 0 and offer_price < 1e12 and scale(offer_price) <= 20),
  message text check (char_length(message) <= 300),
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined', 'withdrawn')),
  created_at timestamptz not null default clock_timestamp(),
  responded_at timestamptz
);
comment on table public.marketplace_offers is 'What somebody would pay, in the listing''s currency.';
create index on public.marketplace_offers (product_id, created_at desc);
create index on public.marketplace_offers (buyer_id);

create table public.orders (
  id uuid primary key default gen_random_uuid(),
  buyer_id uuid not null references public.users on delete cascade,
  total numeric not null,
  currency text not null,
  status text not null default 'completed' check (status in ('completed', 'cancelled')),
  placed_at timestamptz not null default clock_timestamp()
);
comment on table public.orders is 'A purchase, as the seller has recorded it.';
create index on public.orders (buyer_id, placed_at desc);

create table public.order_items (
  id uuid primary key default gen_random_uuid(),
  order_id uuid not null references public.orders on delete cascade,
  product_id uuid references public.product_listings on delete set null
);
comment on table public.order_items is 'What was bought.';
create index on public.order_items (order_id);
create index on public.order_items (product_id);

create table public.product_reviews (
  id uuid primary key default gen_random_uuid(),
  product_id uuid not null references public.product_listings on delete cascade,
  reviewer_id uuid not null references public.users on delete cascade,
  rating integer not null check (rating between 1 and 5),
  body text check (char_length(body) <= 1000),
  created_at timestamptz not null default clock_timestamp(),
  unique (product_id, reviewer_id)
);
comment on table public.product_reviews is 'What a buyer thinks of a purchase.';
create index on public.product_reviews (reviewer_id);

-- Rules

create function public.my_bought_listings() returns table (product_id uuid)
language sql stable security definer set search_path = ''
as $$
  select i.product_id from public.orders o join public.order_items i on i.order_id = o.id
  where o.buyer_id = auth.uid() and o.status <> 'cancelled' and i.product_id is not null
$$;
grant execute on function public.my_bought_listings() to authenticated;

create function public.my_orders() returns table (order_id uuid)
language sql stable security definer set search_path = ''
as $$
  select id from public.orders where buyer_id = auth.uid()
  union
  select i.order_id from public.product_listings l join public.order_items i on i.product_id = l.id
  where l.seller_id = auth.uid()
$$;
comment on function public.my_orders() is 'The orders in which the caller bought or sold.';
grant execute on function public.my_orders() to authenticated;

alter table public.product_categories enable row level security;
alter table public.product_listings enable row level security;
alter table public.saved_for_later enable row level security;
alter table public.marketplace_offers enable row level security;
alter table public.orders enable row level security;
alter table public.order_items enable row level security;
alter table public.product_reviews enable row level security;

grant select on public.product_categories, public.marketplace_offers, public.orders, public.order_items to authenticated;
create policy "for everybody" on public.product_categories for select to authenticated using (true);
create policy "buyer and seller" on public.marketplace_offers for select to authenticated using (
  buyer_id = (select auth.uid())
  or product_id in (select id from public.product_listings where seller_id = (select auth.uid()))
);
create policy "buyer and seller" on public.orders for select to authenticated
  using (id in (select order_id from public.my_orders()));
create policy "buyer and seller" on public.order_items for select to authenticated
  using (order_id in (select mine.order_id from public.my_orders() mine));

grant select, delete,
  insert (id, seller_id, category_id, title, description, price, currency, condition, location, image_urls, is_active),
  update (category_id, title, description, price, currency, condition, location, image_urls, is_active, sold_at)
  on public.product_listings to authenticated;
create policy "on the market or bought" on public.product_listings for select to authenticated
  using (is_active or id in (select product_id from public.my_bought_listings()));
create policy "own" on public.product_listings to authenticated
  using (seller_id = (select auth.uid())) with check (seller_id = (select auth.uid()));

grant select, delete, insert (user_id, product_id) on public.saved_for_later to authenticated;
create policy "own" on public.saved_for_later to authenticated using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from public.product_listings l where l.id = product_id));

-- Writing again names the key once more. The check keeps a review with what its author has bought.
grant select, delete, insert (product_id, reviewer_id, rating, body), update (product_id, reviewer_id, rating, body)
  on public.product_reviews to authenticated;
create policy "with the listing" on public.product_reviews for select to authenticated
  using (exists (select from public.product_listings l where l.id = product_id));
create policy "buyers write their own" on public.product_reviews to authenticated using (reviewer_id = (select auth.uid()))
  with check (reviewer_id = (select auth.uid()) and product_id in (select b.product_id from public.my_bought_listings() b));

-- Functions

create function public.make_offer(p_listing uuid, p_price numeric, p_message text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  seller uuid;
begin
  -- Held, so that of two offers at once only one is left waiting.
  select seller_id into seller from public.product_listings where id = p_listing and is_active for no key update;
  if not found or not public.may_deal(auth.uid(), seller) then
    raise exception 'This item isn’t available.' using errcode = 'check_violation';
  end if;
  if seller = auth.uid() then
    raise exception 'This is your own listing.' using errcode = 'check_violation';
  end if;
  if p_price is null or p_price <= 0 or p_price >= 1e12 then
    raise exception 'Enter the price you’d pay.' using errcode = 'check_violation';
  end if;
  -- The same offer again is a request that was repeated.
  if exists (
    select from public.marketplace_offers where product_id = p_listing and buyer_id = auth.uid()
      and status = 'pending' and offer_price = p_price and message is not distinct from p_message
  ) then
    return;
  end if;
  -- The seller's page lists every one.
  if (select count(*) from public.marketplace_offers where product_id = p_listing and buyer_id = auth.uid()) >= 20 then
    raise exception 'You have made many offers for this item. Message the seller instead.' using errcode = 'check_violation';
  end if;
  -- The buyer sees their newest offer only: an older one must not be accepted behind their back.
  update public.marketplace_offers set status = 'withdrawn', responded_at = clock_timestamp()
    where product_id = p_listing and buyer_id = auth.uid() and status = 'pending';
  insert into public.marketplace_offers (product_id, buyer_id, offer_price, message)
    values (p_listing, auth.uid(), p_price, p_message);
end $$;
grant execute on function public.make_offer(uuid, numeric, text) to authenticated;

create function public.set_offer_status(p_offer uuid, p_status text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  -- The same move again is a request that was repeated.
  update public.marketplace_offers o set status = p_status, responded_at = coalesce(o.responded_at, clock_timestamp())
    from public.product_listings l
    where o.id = p_offer and o.status in ('pending', p_status) and l.id = o.product_id and auth.uid() = case
      when p_status = 'withdrawn' then o.buyer_id when p_status in ('accepted', 'declined') then l.seller_id end;
  if not found then
    raise exception 'This offer isn’t waiting any more.' using errcode = 'PT404';
  end if;
end $$;
grant execute on function public.set_offer_status(uuid, text) to authenticated;

create function public.mark_listing_sold(p_listing uuid, p_buyer uuid default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  listing public.product_listings;
  offer public.marketplace_offers;
  purchase uuid;
begin
  update public.product_listings set sold_at = clock_timestamp()
    where id = p_listing and seller_id = auth.uid() and sold_at is null returning * into listing;
  if not found then
    raise exception 'This item isn’t on sale any more.' using errcode = 'PT404';
  end if;
  if p_buyer is not null then
    -- Only somebody who asked for it: nobody finds a purchase that a stranger made up.
    select * into offer from public.marketplace_offers
      where product_id = p_listing and buyer_id = p_buyer and status in ('pending', 'accepted')
      order by created_at desc limit 1;
    if not found then
      raise exception 'This person’s offer doesn’t stand any more.' using errcode = 'PT404';
    end if;
    update public.marketplace_offers set status = 'accepted', responded_at = clock_timestamp()
      where id = offer.id and status = 'pending';
    insert into public.orders (buyer_id, total, currency, placed_at)
      values (p_buyer, offer.offer_price, listing.currency, listing.sold_at) returning id into purchase;
    insert into public.order_items (order_id, product_id) values (purchase, p_listing);
  end if;
  update public.marketplace_offers set status = 'declined', responded_at = clock_timestamp()
    where product_id = p_listing and status = 'pending';
end $$;
comment on function public.mark_listing_sold(uuid, uuid) is
  'Sells to a buyer for what they offered, or to nobody in particular. The other offers are declined.';
grant execute on function public.mark_listing_sold(uuid, uuid) to authenticated;

create function public.market_seller_stats(p_seller uuid)
returns table (rating_avg double precision, rating_count integer, sold_count integer, active_count integer)
language sql stable security definer set search_path = ''
as $$
  select * from (
    select avg(r.rating)::double precision, count(*)::integer
    from public.product_listings l join public.product_reviews r on r.product_id = l.id where l.seller_id = p_seller
  ) reviews, (
    select count(sold_at)::integer, (count(*) filter (where is_active and sold_at is null))::integer
    from public.product_listings where seller_id = p_seller
  ) listings
$$;
grant execute on function public.market_seller_stats(uuid) to authenticated;

-- Triggers

create function public.stamp_listing() returns trigger
language plpgsql set search_path = ''
as $$
begin
  new.updated_at := clock_timestamp();
  return new;
end $$;
create trigger stamp before update on public.product_listings for each row execute function public.stamp_listing();

create function public.withdraw_offers_in_old_currency() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  update public.marketplace_offers set status = 'withdrawn', responded_at = clock_timestamp()
    where product_id = new.id and status in ('pending', 'accepted');
  return null;
end $$;
comment on function public.withdraw_offers_in_old_currency() is 'Who offered 500 ZWG has not offered 500 USD.';
create trigger withdraw_offers after update of currency on public.product_listings
  for each row when (old.currency <> new.currency) execute function public.withdraw_offers_in_old_currency();
