-- Campaigns: coins for a cause. They go straight to the organizer, whether the goal is reached or not.

-- Tables

create table public.campaigns (
  id uuid primary key default public.new_id(),
  organizer_id uuid not null references public.users on delete cascade,
  title text not null check (char_length(title) between 1 and 100),
  description public.note_text,
  goal_amount integer not null check (goal_amount between 10 and 100000000),
  raised_amount bigint not null default 0,
  backer_count integer not null default 0,
  cover_url public.media_address,
  category text check (category in ('Community', 'Medical', 'Education', 'Creative', 'Events', 'Emergency', 'Other')),
  ends_at public.moment,
  is_published boolean not null default true,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.campaigns is 'A call for coins. It is over once its end has come.';
create index on public.campaigns (created_at desc) where is_published;
create index on public.campaigns (organizer_id, created_at desc);

create table public.campaign_backers (
  id uuid primary key default gen_random_uuid(),
  campaign_id uuid not null references public.campaigns on delete cascade,
  backer_id uuid not null references public.users on delete cascade,
  amount integer not null check (amount > 0),
  message text check (char_length(message) <= 300),
  is_anonymous boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.campaign_backers is 'One gift to a campaign. Somebody may give several times.';
create index on public.campaign_backers (campaign_id, created_at desc);
create index on public.campaign_backers (backer_id, created_at desc);

create table public.campaign_updates (
  id uuid primary key default gen_random_uuid(),
  campaign_id uuid not null references public.campaigns on delete cascade,
  title text not null check (char_length(title) between 1 and 120),
  body_md public.note_text,
  posted_at timestamptz not null default clock_timestamp()
);
comment on table public.campaign_updates is 'News from the organizer.';
create index on public.campaign_updates (campaign_id, posted_at desc);

-- Rules

alter table public.campaigns enable row level security;
alter table public.campaign_backers enable row level security;
alter table public.campaign_updates enable row level security;

grant select, delete, insert (id, organizer_id, title, description, goal_amount, cover_url, category, ends_at, is_published),
  update (title, description, goal_amount, cover_url, category, ends_at, is_published) on public.campaigns to authenticated;
create policy "published and own" on public.campaigns for select to authenticated
  using (is_published or organizer_id = (select auth.uid()));
create policy "start one" on public.campaigns for insert to authenticated with check (organizer_id = (select auth.uid()));
create policy "change own" on public.campaigns for update to authenticated using (organizer_id = (select auth.uid()));
create policy "delete own while nobody has given" on public.campaigns for delete to authenticated
  using (organizer_id = (select auth.uid()) and raised_amount = 0);

grant select on public.campaign_backers to authenticated;
create policy "anonymous gifts for backer and organizer only" on public.campaign_backers for select to authenticated using (
  backer_id = (select auth.uid()) or exists (
    select from public.campaigns c where c.id = campaign_id and (not is_anonymous or c.organizer_id = (select auth.uid()))
  )
);

grant select, delete, insert (id, campaign_id, title, body_md) on public.campaign_updates to authenticated;
create policy "with the campaign" on public.campaign_updates for select to authenticated
  using (exists (select from public.campaigns c where c.id = campaign_id));
create policy "the organizer writes" on public.campaign_updates to authenticated
  using (campaign_id in (select c.id from public.campaigns c where c.organizer_id = (select auth.uid())));

-- Functions

create function public.back_campaign(
  p_campaign uuid, p_coins integer, p_message text default null, p_anonymous boolean default false,
  p_id uuid default gen_random_uuid()
) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  campaign public.campaigns;
begin
  if p_coins is null or p_coins < 1 then
    raise exception 'Give at least 1 coin.' using errcode = 'check_violation';
  end if;
  select * into campaign from public.campaigns where id = p_campaign for no key update;
  -- The backer's phone names the gift, so that a request that is repeated pays once.
  if exists (select from public.campaign_backers where id = p_id and backer_id = auth.uid()) then
    return;
  end if;
  if campaign.is_published is not true or not public.may_deal(auth.uid(), campaign.organizer_id) then
    raise exception 'This campaign isn’t available.' using errcode = 'check_violation';
  end if;
  if campaign.ends_at <= clock_timestamp() then
    raise exception 'This campaign has ended.' using errcode = 'check_violation';
  end if;
  if campaign.organizer_id = auth.uid() then
    raise exception 'You can’t back your own campaign.' using errcode = 'check_violation';
  end if;
  perform public.lock_wallets(auth.uid(), campaign.organizer_id);
  perform public.move_coins(auth.uid(), 'gift_sent', -p_coins, campaign.title);
  perform public.move_coins(campaign.organizer_id, 'gift_received', p_coins, campaign.title);
  update public.campaigns set
    raised_amount = raised_amount + p_coins,
    -- People, not gifts.
    backer_count = backer_count + (
      not exists (select from public.campaign_backers where campaign_id = p_campaign and backer_id = auth.uid())
    )::integer
  where id = p_campaign;
  insert into public.campaign_backers (id, campaign_id, backer_id, amount, message, is_anonymous)
    values (p_id, p_campaign, auth.uid(), p_coins, p_message, p_anonymous);
end $$;
grant execute on function public.back_campaign(uuid, integer, text, boolean, uuid) to authenticated;
