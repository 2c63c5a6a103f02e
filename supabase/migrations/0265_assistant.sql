-- Private chats with the assistant, and how much of a model each person may use. The function "ai-assist" writes the turns.

-- Tables

create table public.ai_conversations (
  id uuid primary key default public.new_id(),
  user_id uuid not null references public.users on delete cascade,
  title text check (char_length(title) <= 80),
  model text,
  system_prompt text check (char_length(system_prompt) <= 1000),
  pinned boolean not null default false,
  created_at timestamptz not null default clock_timestamp(),
  -- The time of the last turn: pinning and renaming don't move a chat.
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.ai_conversations is 'Somebody''s private chat with the assistant.';
create index on public.ai_conversations (user_id, pinned desc, updated_at desc);

create table public.ai_messages (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references public.ai_conversations on delete cascade,
  role text not null check (role in ('user', 'assistant')),
  content public.long_text not null,
  tokens_in integer,
  tokens_out integer,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.ai_messages is 'A question or an answer.';
create index on public.ai_messages (conversation_id, created_at desc);

create table public.ai_usage (
  user_id uuid primary key references public.users on delete cascade,
  day date not null,
  used integer not null
);
comment on table public.ai_usage is 'How much of their allowance somebody used on the last day (UTC) that they used any.';

-- Rules

alter table public.ai_conversations enable row level security;
alter table public.ai_messages enable row level security;
alter table public.ai_usage enable row level security;

grant select, delete, insert (id, user_id, title, system_prompt), update (title, system_prompt, pinned)
  on public.ai_conversations to authenticated;
create policy "own" on public.ai_conversations to authenticated using (user_id = (select auth.uid()));

grant select on public.ai_messages to authenticated;
create policy "with the chat" on public.ai_messages for select to authenticated
  using (conversation_id in (select c.id from public.ai_conversations c));

-- Functions

create function public.spend_ai_allowance(p_user uuid, p_cost integer, p_limit integer) returns boolean
language plpgsql set search_path = ''
as $$
declare
  today date := (now() at time zone 'UTC')::date;
begin
  -- One statement, so that requests at the same moment can't pass the limit together.
  insert into public.ai_usage as u (user_id, day, used) select p_user, today, p_cost where p_cost <= p_limit
  on conflict (user_id) do update set day = today, used = p_cost + case when u.day = today then u.used else 0 end
    where u.day <> today or u.used + p_cost <= p_limit;
  return found;
end $$;
comment on function public.spend_ai_allowance(uuid, integer, integer) is
  'Counts a request against today''s limit. False, and nothing counted, when it doesn''t fit.';

-- Triggers

create function public.after_ai_message() returns trigger
language plpgsql set search_path = ''
as $$
declare
  words text := regexp_replace(new.content, '\s+', ' ', 'g');
begin
  update public.ai_conversations set
    updated_at = new.created_at,
    title = coalesce(title, case
      when new.role <> 'user' then null
      when char_length(words) <= 60 then words
      else rtrim(left(words, 59)) || '…'
    end)
  where id = new.conversation_id;
  return null;
end $$;
comment on function public.after_ai_message() is 'A turn dates its chat, and a question names a chat that has no name.';
create trigger after_ai_message after insert on public.ai_messages
  for each row execute function public.after_ai_message();
