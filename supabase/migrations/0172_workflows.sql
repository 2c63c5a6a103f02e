-- Workflows: a few steps that somebody runs with one tap.

-- Tables

create table public.workflows (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  name text not null check (char_length(name) between 1 and 80),
  description text check (char_length(description) <= 300),
  enabled boolean not null default true,
  trigger_kind text not null default 'manual' check (trigger_kind = 'manual'),
  trigger_config jsonb not null default '{}',
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.workflows is 'A named list of steps, run by hand.';
create index on public.workflows (owner_id, created_at desc);

create table public.workflow_steps (
  id uuid primary key default public.new_id(),
  workflow_id uuid not null references public.workflows on delete cascade,
  position public.quantity not null default 0,
  action_kind text not null default 'send_message'
    check (action_kind in ('send_message', 'create_reminder', 'create_task')),
  action_config jsonb not null default '{}'
    check (jsonb_typeof(action_config) = 'object' and public.json_fits(action_config, 20000))
);
comment on table public.workflow_steps is 'One thing that a workflow does.';
create index on public.workflow_steps (workflow_id, position);

create table public.workflow_runs (
  id uuid primary key default gen_random_uuid(),
  workflow_id uuid not null references public.workflows on delete cascade,
  status text not null default 'running' check (status in ('running', 'succeeded', 'failed')),
  started_at timestamptz not null default clock_timestamp(),
  finished_at timestamptz,
  error text,
  log jsonb
);
comment on table public.workflow_runs is 'What happened in one run: a line {ok, detail} for each step that was tried.';
create index on public.workflow_runs (workflow_id, started_at desc);

-- Rules

alter table public.workflows enable row level security;
alter table public.workflow_steps enable row level security;
alter table public.workflow_runs enable row level security;

grant select, delete, insert (id, owner_id, name, description), update (name, description)
  on public.workflows to authenticated;
create policy "own" on public.workflows to authenticated
  using (owner_id = (select auth.uid())) with check (owner_id = (select auth.uid()));

grant select, delete, insert (id, workflow_id, position, action_kind, action_config),
  update (position, action_kind, action_config) on public.workflow_steps to authenticated;
create policy "of own workflows" on public.workflow_steps to authenticated
  using (workflow_id in (select id from public.workflows));

grant select on public.workflow_runs to authenticated;
create policy "of own workflows" on public.workflow_runs for select to authenticated
  using (workflow_id in (select id from public.workflows));

-- Functions. A step acts as the caller, raises when it can't, and answers with its line for the log.

create function public.send_step_message(config jsonb) returns text
language plpgsql security definer set search_path = ''
as $$
begin
  if coalesce(config ->> 'conversation_id', '') = '' then
    raise exception 'No chat is chosen.';
  elsif public.banned_from((config ->> 'conversation_id')::uuid, auth.uid()) then
    raise exception 'You are banned from this chat.';
  end if;
  -- Whatever stops a typed message stops this one: leaving, blocks, slow mode.
  perform public.post_as_me((config ->> 'conversation_id')::uuid, left(config ->> 'text', 4000));
  return 'Sent the message to ' || coalesce(left(config ->> 'label', 200), 'a chat');
end $$;

create function public.add_step_reminder(config jsonb) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  title text := left(btrim(config ->> 'title'), 200);
  minutes integer := coalesce(nullif(substring(config ->> 'in_minutes' from '^\d{1,9}$')::integer, 0), 60);
begin
  if coalesce(title, '') = '' then
    raise exception 'The reminder has no title.';
  end if;
  insert into public.user_reminders (user_id, title, due_at)
    values (auth.uid(), title, now() + make_interval(mins => least(minutes, 525600)));
  return format('Added the reminder "%s"', title);
end $$;

create function public.add_step_task(config jsonb) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  title text := left(btrim(config ->> 'title'), 200);
  days integer := substring(config ->> 'due_in_days' from '^\d{1,3}$')::integer;
  zone text := public.time_zone((select timezone from public.users where id = auth.uid()));
  project public.projects;
  first_column uuid;
begin
  select * into project from public.projects
    where id::text = config ->> 'project_id' and id in (select project_id from public.my_projects());
  if project.id is null then
    raise exception 'The project was deleted, or you are no longer a member.';
  elsif coalesce(title, '') = '' then
    raise exception 'The task has no title.';
  end if;
  select id into first_column from public.kanban_columns where project_id = project.id order by position, id limit 1;
  insert into public.project_tasks (project_id, column_id, title, created_by, position, due_at) values (
    project.id, first_column, title, auth.uid(),
    (select least(coalesce(max(position) + 1, 0), 100000000) from public.project_tasks where column_id = first_column),
    -- The end of that day, or a task for today would be overdue as soon as it is made.
    ((now() at time zone zone)::date + days + time '23:59') at time zone zone
  );
  return format('Added the task "%s" to %s', title, project.name);
end $$;

create function public.run_workflow(p_workflow uuid, p_run uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  step public.workflow_steps;
  detail text;
  failure text;
  lines jsonb := '[]';
  run public.workflow_runs;
begin
  -- One run at a time, so that a repeated request finds the record of the first.
  perform from public.workflows where id = p_workflow and owner_id = auth.uid() for no key update;
  if not found then
    raise exception 'This workflow was deleted.' using errcode = 'insufficient_privilege';
  elsif not (select allow_automation from public.users where id = auth.uid()) then
    raise exception 'Turn on "Allow workflows + scheduled jobs" in Settings first.';
  end if;
  select * into run from public.workflow_runs where id = p_run and workflow_id = p_workflow;
  if found then
    return jsonb_build_object('status', run.status, 'log', run.log, 'error', run.error);
  end if;
  for step in select * from public.workflow_steps where workflow_id = p_workflow order by position, id loop
    begin
      if step.action_kind = 'send_message' then
        detail := public.send_step_message(step.action_config);
      elsif step.action_kind = 'create_reminder' then
        detail := public.add_step_reminder(step.action_config);
      else
        detail := public.add_step_task(step.action_config);
      end if;
    exception when others then
      -- What the earlier steps did stays.
      failure := sqlerrm;
      detail := format('Step %s: %s', jsonb_array_length(lines) + 1, failure);
    end;
    lines := lines || jsonb_build_object('ok', failure is null, 'detail', detail);
    exit when failure is not null;
  end loop;
  insert into public.workflow_runs (id, workflow_id, status, started_at, finished_at, error, log) values (
    coalesce(p_run, gen_random_uuid()), p_workflow, case when failure is null then 'succeeded' else 'failed' end,
    now(), clock_timestamp(), failure, lines
  ) returning * into run;
  delete from public.workflow_runs where id in (
    select id from public.workflow_runs where workflow_id = p_workflow order by started_at desc offset 100
  );
  return jsonb_build_object('status', run.status, 'log', run.log, 'error', run.error);
end $$;
comment on function public.run_workflow(uuid, uuid) is
  'Does the steps in their order up to the first that fails, and records the run. Asked again for that run, only tells how it went.';
grant execute on function public.run_workflow(uuid, uuid) to authenticated;

-- Triggers

create trigger refuse_too_many after insert on public.workflow_steps for each row
  execute function public.refuse_too_many('workflow_id', 20, 'A workflow has at most 20 steps.');
