-- The log of what happens in groups and channels. Only the backend writes it, through log_group_action; admins read
-- it through the procedures of the group administration.

create table public.conv_audit_log (
  id bigint generated always as identity primary key,
  conversation_id uuid not null references public.conversations on delete cascade,
  at timestamptz not null default clock_timestamp(),
  action text not null,
  category text not null check (category in ('members', 'admins', 'settings', 'messages')),
  -- Empty for what the system did, and for an account that is gone: its name is in meta then.
  actor_id uuid references public.users on delete set null,
  target_id uuid references public.users on delete set null,
  meta jsonb not null default '{}'
);
comment on table public.conv_audit_log is 'Something that somebody did in a group or channel.';
create index conv_audit_log_page on public.conv_audit_log (conversation_id, at desc, id desc);
create index on public.conv_audit_log (actor_id, conversation_id);
create index on public.conv_audit_log (target_id, conversation_id);
alter table public.conv_audit_log enable row level security;

create function public.log_group_action(
  p_conv uuid, p_action text, p_target uuid default null, p_meta jsonb default '{}', p_actor uuid default auth.uid()
) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  -- Rows also go because their chat or their person does, which is nobody's act.
  insert into public.conv_audit_log (conversation_id, action, category, actor_id, target_id, meta)
  select c.id, p_action,
    case
      when p_action ~ '^(conv|member|request)_' then 'members'
      when p_action ~ '^(admin|ownership)_' then 'admins'
      when p_action ~ '^(messages?|live)_' then 'messages'
      else 'settings'
    end,
    (select u.id from public.users u where u.id = p_actor), p_target, jsonb_strip_nulls(coalesce(p_meta, '{}'))
  from public.conversations c
  where c.id = p_conv and c.type in ('group', 'channel')
    and (p_target is null or exists (select from public.users u where u.id = p_target));
end $$;
comment on function public.log_group_action(uuid, text, uuid, jsonb, uuid) is
  'Writes one entry, by the caller unless another actor, or null for the system, is given. Other chats have no log.';
