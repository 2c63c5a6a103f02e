-- Organisations: a team, club or workplace, the people invited to it, and what happened in it.

-- Tables

create table public.organizations (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  name text not null check (char_length(name) <= 80 and btrim(name) <> ''),
  slug text unique check (slug ~ '^[a-z0-9-]{1,47}$'),
  description text check (char_length(description) <= 500),
  logo_url public.media_address,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.organizations is 'A space for a team, club or workplace.';
create index on public.organizations (owner_id);

create table public.org_members (
  org_id uuid not null references public.organizations on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  role text not null default 'member' check (role in ('owner', 'admin', 'member')),
  status text not null default 'invited' check (status in ('invited', 'active')),
  invited_by uuid references public.users on delete set null,
  joined_at timestamptz not null default clock_timestamp(),
  primary key (org_id, user_id)
);
comment on table public.org_members is 'Somebody''s place in an organisation, or their invitation to it.';
create index on public.org_members (user_id);
create index on public.org_members (invited_by);

create table public.org_audit_log (
  id uuid primary key default gen_random_uuid(),
  org_id uuid not null references public.organizations on delete cascade,
  actor_id uuid references public.users on delete set null,
  action text not null,
  -- As a rule the id of the person acted upon.
  target text,
  metadata jsonb,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.org_audit_log is 'Something that happened in an organisation. Only the backend writes it.';
create index on public.org_audit_log (org_id, created_at desc);
create index on public.org_audit_log (actor_id);

-- Functions: who is who

create function public.my_orgs() returns table (org_id uuid, is_active boolean, manages boolean)
language sql stable security definer set search_path = '' rows 10
as $$
  select m.org_id, m.status = 'active', m.status = 'active' and m.role in ('owner', 'admin')
  from public.org_members m where m.user_id = auth.uid()
$$;
comment on function public.my_orgs() is 'The organisations that the caller belongs or is invited to, and as what.';
grant execute on function public.my_orgs() to authenticated;

-- Rules

alter table public.organizations enable row level security;
alter table public.org_members enable row level security;
alter table public.org_audit_log enable row level security;

grant select, delete, insert (id, owner_id, name, slug, description), update (name, description)
  on public.organizations to authenticated;
create policy "members and the invited" on public.organizations for select to authenticated
  using (id in (select org_id from public.my_orgs()));
create policy "the owner's" on public.organizations to authenticated
  using (owner_id = (select auth.uid())) with check (owner_id = (select auth.uid()));

grant select, delete, insert (org_id, user_id, role, status, invited_by) on public.org_members to authenticated;
create policy "own row, and members all" on public.org_members for select to authenticated
  using (user_id = (select auth.uid()) or org_id in (select org_id from public.my_orgs() where is_active));
create policy "admins invite" on public.org_members for insert to authenticated with check (
  status = 'invited' and role <> 'owner' and invited_by = (select auth.uid())
  and org_id in (select org_id from public.my_orgs() where manages)
);
create policy "leave, or remove people" on public.org_members for delete to authenticated using (
  role <> 'owner' and (user_id = (select auth.uid()) or org_id in (select org_id from public.my_orgs() where manages))
);

grant select on public.org_audit_log to authenticated;
create policy "admins read" on public.org_audit_log for select to authenticated
  using (org_id in (select org_id from public.my_orgs() where manages));

-- Views

create view public.my_organizations with (security_invoker = true) as
  select o.*, mine.role, mine.status, mine.invited_by,
    (select count(*)::integer from public.org_members m where m.org_id = o.id and m.status = 'active') as member_count
  from public.org_members mine join public.organizations o on o.id = mine.org_id
  where mine.user_id = auth.uid();
comment on view public.my_organizations is 'The caller''s organisations. Who is only invited sees, and so counts, no members.';
grant select on public.my_organizations to authenticated;

-- Functions

create function public.respond_org_invite(p_org uuid, p_accept boolean) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if p_accept then
    update public.org_members set status = 'active', joined_at = clock_timestamp()
      where org_id = p_org and user_id = auth.uid() and status = 'invited';
  else
    delete from public.org_members where org_id = p_org and user_id = auth.uid() and status = 'invited';
  end if;
  if not found then
    raise exception 'This invitation is no longer waiting.' using errcode = 'insufficient_privilege';
  end if;
end $$;
grant execute on function public.respond_org_invite(uuid, boolean) to authenticated;

create function public.set_org_member_role(p_org uuid, p_user uuid, p_role text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not exists (select from public.my_orgs() mine where mine.org_id = p_org and mine.manages) then
    raise exception 'Only the owner and admins can change roles.' using errcode = 'insufficient_privilege';
  end if;
  update public.org_members set role = p_role
    where org_id = p_org and user_id = p_user and user_id <> auth.uid() and status = 'active'
      and role <> 'owner' and p_role in ('admin', 'member');
  if not found then
    raise exception 'You can''t give this person that role.' using errcode = 'insufficient_privilege';
  end if;
end $$;
grant execute on function public.set_org_member_role(uuid, uuid, text) to authenticated;

-- Triggers

create function public.seat_org_owner() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.org_members (org_id, user_id, role, status) values (new.id, new.owner_id, 'owner', 'active');
  return null;
end $$;
create trigger seat_org_owner after insert on public.organizations for each row execute function public.seat_org_owner();

create function public.check_org_invite() returns trigger
language plpgsql set search_path = ''
as $$
begin
  if public.are_blocked(new.invited_by, new.user_id) then
    raise exception 'You can''t invite one of these people.' using errcode = 'insufficient_privilege';
  end if;
  return new;
end $$;
create trigger check_org_invite before insert on public.org_members
  for each row execute function public.check_org_invite();

create function public.log_org_member() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  member public.org_members := coalesce(new, old);
  -- Somebody whose account goes has left, whoever deleted it.
  by_self boolean := member.user_id = auth.uid() or not exists (select from public.users u where u.id = member.user_id);
begin
  insert into public.org_audit_log (org_id, actor_id, action, target, metadata)
  select o.id, (select u.id from public.users u where u.id = auth.uid()),
    case
      when tg_op = 'INSERT' then case when new.role = 'owner' then 'created' else 'invited' end
      when tg_op = 'UPDATE' then case when new.status <> old.status then 'joined' else 'role_changed' end
      when old.status = 'invited' then case when by_self then 'declined' else 'invite_cancelled' end
      else case when by_self then 'left' else 'removed' end
    end,
    member.user_id, jsonb_build_object('role', member.role)
  -- Nothing is left to tell when the members go with their organisation.
  from public.organizations o where o.id = member.org_id;
  return null;
end $$;
create trigger log_org_member after insert or delete on public.org_members
  for each row execute function public.log_org_member();
create trigger log_org_member_change after update on public.org_members for each row
  when ((new.role, new.status) <> (old.role, old.status)) execute function public.log_org_member();

create function public.hand_over_orgs() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  with heirs as (
    update public.org_members set role = 'owner' where (org_id, user_id) in (
      select distinct on (o.id) o.id, m.user_id
      from public.organizations o join public.org_members m on m.org_id = o.id
      where o.owner_id = old.id and m.role = 'admin' and m.status = 'active'
      order by o.id, m.joined_at
    )
    returning org_id, user_id
  )
  update public.organizations o set owner_id = heirs.user_id from heirs where o.id = heirs.org_id;
  return old;
end $$;
comment on function public.hand_over_orgs() is
  'When the owner''s account goes, the admin who joined first takes over. An organisation without one goes too.';
create trigger hand_over_orgs before delete on public.users for each row execute function public.hand_over_orgs();

create trigger pace_offers after insert on public.org_members
  for each row execute function public.pace_offers('user_id');
