-- What a community decides together: proposals, one vote for each member, and comments.

-- Tables

create table public.governance_proposals (
  id uuid primary key default public.new_id(),
  community_id uuid not null references public.communities on delete cascade,
  -- What was decided outlasts the account of who asked.
  proposer_id uuid default auth.uid() references public.users on delete set null,
  title text not null check (char_length(title) <= 160 and btrim(title) <> ''),
  body text check (char_length(body) <= 4000),
  options text[] not null check (cardinality(options) >= 2 and public.list_fits(options, 10, 80) and '' <> all (options)),
  status text not null default 'open' check (status in ('open', 'closed')),
  closes_at public.moment,
  closed_at timestamptz,
  closed_by uuid references public.users on delete set null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.governance_proposals is 'A question that is put to the vote of a community.';
create index on public.governance_proposals (community_id, created_at desc);
create index on public.governance_proposals (proposer_id);
create index on public.governance_proposals (closed_by);

create table public.governance_votes (
  proposal_id uuid not null references public.governance_proposals on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  option_index integer not null check (option_index between 0 and 9),
  voted_at timestamptz not null default clock_timestamp(),
  primary key (proposal_id, user_id)
);
comment on table public.governance_votes is 'Somebody''s one vote on a proposal, for good.';
create index on public.governance_votes (user_id);

create table public.governance_proposal_comments (
  id uuid primary key default gen_random_uuid(),
  proposal_id uuid not null references public.governance_proposals on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  body text not null check (char_length(body) <= 2000 and btrim(body) <> ''),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.governance_proposal_comments is 'What a member thinks of a proposal.';
create index on public.governance_proposal_comments (proposal_id, created_at);
create index on public.governance_proposal_comments (user_id);

-- Rules

alter table public.governance_proposals enable row level security;
alter table public.governance_votes enable row level security;
alter table public.governance_proposal_comments enable row level security;

grant select, delete, insert (id, community_id, proposer_id, title, body, options, closes_at)
  on public.governance_proposals to authenticated;
create policy "members read" on public.governance_proposals for select to authenticated
  using (community_id in (select community_id from public.my_communities()));
create policy "members propose" on public.governance_proposals for insert to authenticated
  with check (proposer_id = (select auth.uid()) and community_id in (select community_id from public.my_communities()));
create policy "delete own, and admins all" on public.governance_proposals for delete to authenticated using (
  proposer_id = (select auth.uid()) and community_id in (select community_id from public.my_communities())
  or community_id in (select community_id from public.my_communities() where is_admin)
);

grant select, insert (proposal_id, user_id, option_index) on public.governance_votes to authenticated;
create policy "with the proposal" on public.governance_votes for select to authenticated
  using (proposal_id in (select id from public.governance_proposals));
-- Whether it still takes votes is decided by check_vote, which can say why not.
create policy "members vote" on public.governance_votes for insert to authenticated
  with check (user_id = (select auth.uid()) and proposal_id in (select id from public.governance_proposals));

grant select, delete, insert (id, proposal_id, user_id, body) on public.governance_proposal_comments to authenticated;
create policy "with the proposal" on public.governance_proposal_comments for select to authenticated
  using (proposal_id in (select id from public.governance_proposals));
create policy "members comment" on public.governance_proposal_comments for insert to authenticated
  with check (user_id = (select auth.uid()) and proposal_id in (select id from public.governance_proposals));
create policy "delete own, and admins all" on public.governance_proposal_comments for delete to authenticated using (
  user_id = (select auth.uid()) or proposal_id in (
    select p.id from public.governance_proposals p join public.my_communities() mine using (community_id)
    where mine.is_admin
  )
);

-- Views

create view public.governance_tallies with (security_invoker = true) as
  select p.*,
    array(
      select (select count(*)::integer from public.governance_votes v where v.proposal_id = p.id and v.option_index = n)
      from generate_series(0, cardinality(p.options) - 1) n order by n
    ) as counts,
    (select v.option_index from public.governance_votes v where v.proposal_id = p.id and v.user_id = auth.uid()) as my_vote
  from public.governance_proposals p;
comment on view public.governance_tallies is 'Proposals with the votes for each option, and the caller''s own.';
grant select on public.governance_tallies to authenticated;

-- Functions

create function public.close_governance_proposal(p_proposal uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not exists (
    select from public.governance_proposals p join public.my_communities() mine using (community_id)
    where p.id = p_proposal and mine.is_admin
  ) then
    raise exception 'Only community admins can close voting.' using errcode = 'insufficient_privilege';
  end if;
  update public.governance_proposals set status = 'closed', closed_at = clock_timestamp(), closed_by = auth.uid()
    where id = p_proposal and status = 'open';
end $$;
grant execute on function public.close_governance_proposal(uuid) to authenticated;

-- Triggers

create function public.check_vote() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  proposal public.governance_proposals;
begin
  -- Closing waits for the votes that are on their way, and later ones see that it happened.
  select * into proposal from public.governance_proposals where id = new.proposal_id for share;
  if proposal.status <> 'open' or proposal.closes_at <= clock_timestamp() then
    raise exception 'Voting has ended.' using errcode = 'insufficient_privilege';
  end if;
  if new.option_index >= cardinality(proposal.options) then
    raise exception 'This is not one of the options.' using errcode = 'check_violation';
  end if;
  return null;
end $$;
-- Afterwards, so that the rule has turned strangers away and the key a second vote.
create trigger check_vote after insert on public.governance_votes for each row execute function public.check_vote();
