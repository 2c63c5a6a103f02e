-- Coins: what everybody has, and the one way in which that changes.

-- Tables

create table public.coin_wallets (
  user_id uuid primary key references public.users on delete cascade,
  balance integer not null default 0 check (balance >= 0),
  lifetime_earned bigint not null default 0,
  lifetime_spent bigint not null default 0,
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

-- Rules: people read, only functions write.

alter table public.coin_wallets enable row level security;
alter table public.coin_transactions enable row level security;

grant select on public.coin_wallets, public.coin_transactions to authenticated;
create policy "own coins" on public.coin_wallets for select to authenticated using (user_id = (select auth.uid()));
create policy "own coins" on public.coin_transactions for select to authenticated using (user_id = (select auth.uid()));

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

create function public.lock_wallets(p_one uuid, p_other uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.coin_wallets (user_id) values (least(p_one, p_other)), (greatest(p_one, p_other))
    on conflict do nothing;
  perform from public.coin_wallets where user_id in (p_one, p_other) order by user_id for update;
end $$;
comment on function public.lock_wallets(uuid, uuid) is
  'Before one pays the other. Always in one order, so that two who pay each other at once don''t wait for each other.';

create function public.may_deal(p_one uuid, p_other uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select not public.are_blocked(p_one, p_other) and not exists (
    select from public.user_bans
    where user_id in (p_one, p_other) and conversation_id is null and (expires_at is null or expires_at > now())
  )
$$;
comment on function public.may_deal(uuid, uuid) is
  'No block stands between them and neither is suspended: a fraud collects no more, and who can''t cancel isn''t charged.';

create function public.grant_coins(p_user uuid, p_coins integer, p_note text default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if p_coins is null or p_coins not between 1 and 100000000 then
    raise exception 'Grant 1 to 100000000 coins.' using errcode = 'check_violation';
  end if;
  perform public.move_coins(p_user, 'admin_grant', p_coins, p_note);
end $$;
comment on function public.grant_coins(uuid, integer, text) is 'For the operator: where all coins come from.';
