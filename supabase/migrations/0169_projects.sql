-- Projects: boards of tasks in columns, with their members and the time that these log.

-- Tables

create table public.projects (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  conversation_id uuid references public.conversations on delete set null,
  name text not null check (char_length(name) between 1 and 80),
  description text check (char_length(description) <= 500),
  color text check (color ~ '^#[0-9A-Fa-f]{6}$'),
  archived_at timestamptz,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.projects is 'A board that several people work on.';
create index on public.projects (owner_id);
create index on public.projects (conversation_id);

create table public.project_members (
  project_id uuid not null references public.projects on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  role text not null default 'member' check (role in ('owner', 'admin', 'member')),
  joined_at timestamptz not null default clock_timestamp(),
  primary key (project_id, user_id)
);
comment on table public.project_members is 'Somebody belongs to a project; its owner has a row too.';
create index on public.project_members (user_id);

create table public.kanban_columns (
  id uuid primary key default gen_random_uuid(),
  project_id uuid not null references public.projects on delete cascade,
  name text not null check (char_length(name) between 1 and 40),
  position public.quantity not null default 0
);
comment on table public.kanban_columns is 'A column of a project''s board.';
create index on public.kanban_columns (project_id, position);

create table public.project_tasks (
  id uuid primary key default gen_random_uuid(),
  project_id uuid not null references public.projects on delete cascade,
  column_id uuid references public.kanban_columns on delete set null,
  title public.short_text not null check (title <> ''),
  description text check (char_length(description) <= 4000),
  position public.quantity not null default 0,
  due_at public.moment,
  done_at public.moment,
  created_by uuid default auth.uid() references public.users on delete set null,
  assignee_id uuid references public.users on delete set null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.project_tasks is 'A card on a board. Without a column it shows in the first.';
create index on public.project_tasks (project_id, position);
create index on public.project_tasks (column_id);
create index on public.project_tasks (created_by);
create index on public.project_tasks (assignee_id);

create table public.task_time_entries (
  id uuid primary key default gen_random_uuid(),
  task_id uuid not null references public.project_tasks on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  started_at public.moment not null default clock_timestamp(),
  ended_at public.moment,
  notes public.short_text
);
comment on table public.task_time_entries is 'A stretch of somebody''s work on a task; without an end a running timer.';
create index on public.task_time_entries (task_id, started_at desc);
create index on public.task_time_entries (user_id);
-- A second timer, started on another phone, would count the same time twice.
create unique index on public.task_time_entries (task_id, user_id) where ended_at is null;

-- Rules

create function public.my_projects() returns table (project_id uuid, role text)
language sql stable security definer set search_path = ''
as $$ select project_id, role from public.project_members where user_id = auth.uid() $$;
grant execute on function public.my_projects() to authenticated;

alter table public.projects enable row level security;
alter table public.project_members enable row level security;
alter table public.kanban_columns enable row level security;
alter table public.project_tasks enable row level security;
alter table public.task_time_entries enable row level security;

grant select, delete, insert (id, owner_id, name, description, color), update (name, description, color)
  on public.projects to authenticated;
create policy "own" on public.projects to authenticated
  using (owner_id = (select auth.uid())) with check (owner_id = (select auth.uid()));
create policy "members read" on public.projects for select to authenticated
  using (id in (select project_id from public.my_projects()));

grant select, delete, insert (project_id, user_id), update (role) on public.project_members to authenticated;
create policy "members read" on public.project_members for select to authenticated
  using (project_id in (select project_id from public.my_projects()));
create policy "managers add" on public.project_members for insert to authenticated
  with check (project_id in (select p.project_id from public.my_projects() p where p.role <> 'member'));
create policy "the owner names admins" on public.project_members for update to authenticated
  using (role <> 'owner' and project_id in (select p.project_id from public.my_projects() p where p.role = 'owner'))
  with check (role <> 'owner');
create policy "managers remove, members leave" on public.project_members for delete to authenticated
  using (
    role <> 'owner' and (
      user_id = (select auth.uid())
      or project_id in (select p.project_id from public.my_projects() p where p.role <> 'member')
    )
  );

grant select, delete, insert (id, project_id, name, position), update (name, position)
  on public.kanban_columns to authenticated;
create policy "members read" on public.kanban_columns for select to authenticated
  using (project_id in (select project_id from public.my_projects()));
create policy "managers shape" on public.kanban_columns to authenticated
  using (project_id in (select project_id from public.my_projects() where role <> 'member'));

grant select, delete, insert (id, project_id, column_id, title, description, position, due_at, assignee_id),
  update (column_id, title, description, position, due_at, done_at, assignee_id)
  on public.project_tasks to authenticated;
create policy "members work" on public.project_tasks to authenticated
  using (project_id in (select project_id from public.my_projects()));

grant select, delete, insert (id, task_id, user_id, started_at, ended_at, notes), update (ended_at)
  on public.task_time_entries to authenticated;
create policy "members read" on public.task_time_entries for select to authenticated
  using (exists (select from public.project_tasks t where t.id = task_id));
create policy "own" on public.task_time_entries to authenticated
  using (user_id = (select auth.uid()) and exists (select from public.project_tasks t where t.id = task_id));

-- Triggers

create function public.start_project() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.project_members (project_id, user_id, role) values (new.id, new.owner_id, 'owner');
  insert into public.kanban_columns (project_id, name, position)
    values (new.id, 'To do', 0), (new.id, 'In progress', 1), (new.id, 'Done', 2);
  return null;
end $$;
create trigger start_project after insert on public.projects
  for each row execute function public.start_project();

-- After the write, so that only who may write learns anything from the refusal.
create function public.guard_project_task() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if new.column_id is not null and new.column_id is distinct from old.column_id
    and not exists (select from public.kanban_columns where id = new.column_id and project_id = new.project_id) then
    raise exception 'This column is gone.' using errcode = 'check_violation';
  end if;
  if new.assignee_id is not null and new.assignee_id is distinct from old.assignee_id
    and not exists (select from public.project_members where project_id = new.project_id and user_id = new.assignee_id) then
    raise exception 'This person is not in the project.' using errcode = 'check_violation';
  end if;
  return null;
end $$;
create trigger guard_project_task after insert or update of column_id, assignee_id on public.project_tasks
  for each row execute function public.guard_project_task();

create function public.guard_time_entry() returns trigger
language plpgsql set search_path = ''
as $$
declare
  -- A phone's clock may be wrong.
  latest constant timestamptz := now() + interval '1 day';
  -- A timer that was forgotten has run for as long as it has. Nothing else is longer than a day.
  is_timer constant boolean := tg_op = 'UPDATE' and old.ended_at is null;
  length interval;
begin
  length := coalesce(new.ended_at, now()) - new.started_at;
  if greatest(new.started_at, new.ended_at) > latest or length < '-25 hours' or length > '25 hours' and not is_timer
  then
    raise exception 'Log between 1 minute and 24 hours at a time.' using errcode = 'check_violation';
  end if;
  return null;
end $$;
create trigger guard_time_entry after insert or update on public.task_time_entries
  for each row execute function public.guard_time_entry();

create function public.stop_timers_of_leaver() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  update public.task_time_entries set ended_at = clock_timestamp()
    where user_id = old.user_id and ended_at is null
      and task_id in (select id from public.project_tasks where project_id = old.project_id);
  return null;
end $$;
comment on function public.stop_timers_of_leaver() is 'Nobody else could stop them, and they would count for ever.';
create trigger stop_timers_of_leaver after delete on public.project_members
  for each row execute function public.stop_timers_of_leaver();

create trigger refuse_sharing_across_block after insert on public.project_members
  for each row execute function public.refuse_sharing_across_block('user_id');

create trigger refuse_thousands after insert on public.project_tasks referencing new table as added
  for each statement
  execute function public.refuse_thousands('project_id', 5000, 'A board can have up to 5,000 tasks.');
create trigger refuse_thousands after insert on public.task_time_entries referencing new table as added
  for each statement
  execute function public.refuse_thousands('task_id', 1000, 'A task can have up to 1,000 entries of time.');
create trigger refuse_too_many after insert on public.kanban_columns for each row
  execute function public.refuse_too_many('project_id', 50, 'A board can have up to 50 columns.');

create trigger pace_offers after insert on public.project_members
  for each row execute function public.pace_offers('user_id');
