-- Everybody's own list of things to do.

create table public.message_tasks (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  message_id uuid references public.messages on delete set null,
  title text not null check (char_length(title) between 1 and 300),
  notes text check (char_length(notes) <= 2000),
  due_at public.moment,
  done_at public.moment,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.message_tasks is 'A to-do, typed or made from a message, which it outlives.';
create index on public.message_tasks (user_id, done_at desc);
create index on public.message_tasks (message_id) where message_id is not null;

alter table public.message_tasks enable row level security;
grant select, delete, insert (id, user_id, message_id, title, notes, due_at), update (title, notes, due_at, done_at)
  on public.message_tasks to authenticated;
create policy "own" on public.message_tasks to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy "from a message that one can read" on public.message_tasks as restrictive for insert to authenticated
  with check (message_id is null or exists (select from public.messages m where m.id = message_id));
