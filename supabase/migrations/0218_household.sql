-- A household: the people and pets that somebody looks after, and what is to be done for them.

create table public.household_members (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  name public.short_text not null check (btrim(name) <> ''),
  relationship public.short_text,
  birthdate public.calendar_day,
  avatar_url public.media_address,
  is_pet boolean not null default false,
  notes public.note_text,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.household_members is 'A person or pet in somebody''s own records; not an account.';
create index on public.household_members (owner_id, created_at);

create table public.pet_profiles (
  id uuid primary key default gen_random_uuid(),
  member_id uuid not null unique references public.household_members on delete cascade,
  species public.short_text
);
comment on table public.pet_profiles is 'What is known of a member who is a pet.';

create table public.care_schedules (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  subject_member_id uuid references public.household_members on delete cascade,
  task_name public.short_text not null check (btrim(task_name) <> ''),
  frequency text not null default 'daily' check (frequency in ('daily', 'weekly', 'monthly', 'as-needed')),
  rrule public.short_text,
  next_due_at public.moment,
  reminder_minutes_before public.quantity not null default 30,
  last_done_at public.moment,
  active boolean not null default true
);
comment on table public.care_schedules is 'A task that comes back, for one member or for anyone.';
create index on public.care_schedules (owner_id, next_due_at);
create index on public.care_schedules (subject_member_id);

create table public.family_links (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  related_user_id uuid not null references public.users on delete cascade check (related_user_id <> user_id),
  relationship public.short_text,
  confirmed boolean not null default false,
  created_at timestamptz not null default clock_timestamp(),
  unique (user_id, related_user_id)
);
comment on table public.family_links is 'One account calls another family; it holds once the other confirms.';
create index on public.family_links (related_user_id);

-- Rules

alter table public.household_members enable row level security;
grant select, delete, insert (id, name, relationship, birthdate, is_pet, notes),
  update (name, relationship, birthdate, notes) on public.household_members to authenticated;
create policy "own household" on public.household_members to authenticated using (owner_id = (select auth.uid()));

alter table public.pet_profiles enable row level security;
grant select, insert (member_id, species) on public.pet_profiles to authenticated;
create policy "with the member" on public.pet_profiles to authenticated
  using (member_id in (select id from public.household_members));

alter table public.care_schedules enable row level security;
grant select, insert (id, subject_member_id, task_name, frequency, next_due_at, reminder_minutes_before),
  update (next_due_at, last_done_at, active) on public.care_schedules to authenticated;
create policy "own tasks, for own members" on public.care_schedules to authenticated
  using (owner_id = (select auth.uid()))
  with check (
    owner_id = (select auth.uid())
    and (subject_member_id is null or subject_member_id in (select id from public.household_members))
  );

alter table public.family_links enable row level security;
grant select, delete, insert (related_user_id, relationship), update (confirmed) on public.family_links to authenticated;
create policy "both see it" on public.family_links for select to authenticated
  using ((select auth.uid()) in (user_id, related_user_id));
create policy "propose" on public.family_links for insert to authenticated
  with check (user_id = (select auth.uid()) and not public.are_blocked(user_id, related_user_id));
create policy "the other confirms" on public.family_links for update to authenticated
  using (related_user_id = (select auth.uid()));
create policy "either ends it" on public.family_links for delete to authenticated
  using ((select auth.uid()) in (user_id, related_user_id));
