-- Money: a wallet in a real currency, filled by payments that a provider has confirmed.

-- Tables

create table public.user_wallets (
  user_id uuid primary key references public.users on delete cascade,
  balance numeric(12, 2) not null default 0 check (balance >= 0),
  currency text not null default 'USD',
  locked_at timestamptz,
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.user_wallets is 'How much money somebody has in the app.';

create table public.top_ups (
  reference text primary key default gen_random_uuid()::text,
  -- Outlives the account: the operator's books need it, and money may still be on its way.
  user_id uuid references public.users on delete set null,
  provider text not null check (provider in ('stripe', 'paynow')),
  amount numeric(12, 2) not null check (amount > 0),
  currency text not null check (currency ~ '^[A-Z]{3}$'),
  status text not null default 'pending' check (status in ('pending', 'paid', 'cancelled', 'error')),
  problem text,
  poll_url text,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.top_ups is 'A payment: what was asked for, and once it is paid, what the provider confirmed.';
create index on public.top_ups (user_id, created_at desc);

create view public.stripe_transactions with (security_invoker = true) as
  select reference, user_id, amount, currency, status, problem, created_at from public.top_ups where provider = 'stripe';
comment on view public.stripe_transactions is 'The payments by card.';

-- Rules: people read, only the payment functions write.

alter table public.user_wallets enable row level security;
alter table public.top_ups enable row level security;

grant select on public.user_wallets, public.stripe_transactions to authenticated;
grant select (reference, user_id, provider, amount, currency, status, problem, created_at) on public.top_ups
  to authenticated;
create policy "own money" on public.user_wallets for select to authenticated using (user_id = (select auth.uid()));
create policy "own payments" on public.top_ups for select to authenticated using (user_id = (select auth.uid()));

-- Functions

create function public.begin_top_up(p_user uuid, p_provider text, p_amount numeric, p_currency text) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  held text := (select currency from public.user_wallets where user_id = p_user);
  made text;
begin
  if held <> p_currency then
    raise exception 'Your wallet is in %.', held using errcode = 'PT400';
  end if;
  -- Each start can make a phone ring, and it may be anybody's. Starts that come at once are counted in turn.
  perform from public.users where id = p_user for no key update;
  if (
    select count(*) from public.top_ups
    where user_id = p_user and status <> 'paid' and created_at > now() - interval '10 minutes'
  ) >= 10 then
    raise exception 'Too many payments were started. Try again in a few minutes.' using errcode = 'PT429';
  end if;
  insert into public.top_ups (user_id, provider, amount, currency) values (p_user, p_provider, p_amount, p_currency)
    returning reference into made;
  return made;
end $$;
comment on function public.begin_top_up(uuid, text, numeric, text) is
  'Notes a payment before its provider hears of it, so that no confirmation comes for an unknown one.';

create function public.credit_top_up(p_provider text, p_reference text, p_amount numeric, p_currency text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  payer uuid;
begin
  -- Also one that was given up: money that has come counts. Of two reports at once, one finds it unpaid.
  update public.top_ups set status = 'paid', amount = p_amount, currency = upper(p_currency), problem = null
    where reference = p_reference and provider = p_provider and status <> 'paid' returning user_id into payer;
  if not found then
    return;
  end if;
  if payer is null then
    update public.top_ups set status = 'error', problem = 'This payment came after its account was deleted.'
      where reference = p_reference;
    return;
  end if;
  insert into public.user_wallets as wallet (user_id, balance, currency) values (payer, p_amount, upper(p_currency))
    on conflict (user_id) do update set balance = wallet.balance + excluded.balance, updated_at = clock_timestamp()
    where wallet.currency = excluded.currency;
  if not found then
    update public.top_ups set status = 'error',
      problem = 'This payment came in another currency than your wallet’s. Contact support to get it back.'
    where reference = p_reference;
  end if;
end $$;
comment on function public.credit_top_up(text, text, numeric, text) is
  'Puts what a provider has confirmed into the payer''s wallet: once, however often it is reported.';
