-- Chat locks: a PIN of one's own on any chat.

create table public.user_pin_codes (
  user_id uuid not null references public.users on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  pin_hash text not null,
  failed_tries integer not null default 0,
  locked_until timestamptz,
  primary key (user_id, conversation_id)
);
comment on table public.user_pin_codes is 'A chat that somebody locked with a PIN on their own phones.';
create index on public.user_pin_codes (conversation_id);

alter table public.user_pin_codes enable row level security;
-- Deleting needs no PIN here: the phone asks its owner first, for people who forgot theirs.
grant select (user_id, conversation_id), delete on public.user_pin_codes to authenticated;
create policy "own locks" on public.user_pin_codes to authenticated using (user_id = (select auth.uid()));

create function public.try_chat_pin(p_conversation uuid, p_pin text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  tries_in_a_row constant integer := 5;
  lock public.user_pin_codes;
  wait interval;
begin
  select * into lock from public.user_pin_codes
    where user_id = auth.uid() and conversation_id = p_conversation for update;
  if lock.user_id is null then
    return jsonb_build_object('ok', false, 'reason', 'none');
  end if;
  if lock.locked_until > now() then
    return jsonb_build_object('ok', false, 'reason', 'locked',
      'retry_after', ceil(extract(epoch from lock.locked_until - now()))::integer);
  end if;

  if lock.pin_hash = extensions.crypt(coalesce(p_pin, ''), lock.pin_hash) then
    update public.user_pin_codes set failed_tries = 0, locked_until = null
      where user_id = lock.user_id and conversation_id = lock.conversation_id;
    return jsonb_build_object('ok', true);
  end if;

  lock.failed_tries := lock.failed_tries + 1;
  if lock.failed_tries % tries_in_a_row = 0 then
    -- Five minutes, then twice as long each time, up to a day.
    wait := least(interval '5 minutes' * 2 ^ least(lock.failed_tries / tries_in_a_row - 1, 10), interval '1 day');
  end if;
  update public.user_pin_codes set failed_tries = lock.failed_tries, locked_until = now() + wait
    where user_id = lock.user_id and conversation_id = lock.conversation_id;
  if wait is not null then
    return jsonb_build_object('ok', false, 'reason', 'locked', 'retry_after', extract(epoch from wait)::integer);
  end if;
  return jsonb_build_object('ok', false, 'reason', 'wrong',
    'left', tries_in_a_row - lock.failed_tries % tries_in_a_row);
end $$;

create function public.verify_chat_pin(p_conversation uuid, p_pin text) returns jsonb
language sql security definer set search_path = ''
as $$ select public.try_chat_pin(p_conversation, p_pin) $$;
grant execute on function public.verify_chat_pin(uuid, text) to authenticated;

create function public.set_chat_pin(p_conversation uuid, p_pin text, p_current_pin text default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  tried jsonb;
begin
  if not public.is_conv_member(p_conversation) then
    raise exception 'You are not in this chat.' using errcode = 'insufficient_privilege';
  end if;
  if p_pin !~ '^[0-9]{4,8}$' or p_pin is null then
    raise exception 'Use 4 to 8 digits.' using errcode = 'invalid_parameter_value';
  end if;
  tried := public.try_chat_pin(p_conversation, p_current_pin);
  if not (tried ->> 'ok')::boolean and tried ->> 'reason' <> 'none' then
    return tried;
  end if;
  insert into public.user_pin_codes (user_id, conversation_id, pin_hash)
    values (auth.uid(), p_conversation, extensions.crypt(p_pin, extensions.gen_salt('bf', 6)))
    on conflict (user_id, conversation_id) do update set pin_hash = excluded.pin_hash;
  return jsonb_build_object('ok', true);
end $$;
grant execute on function public.set_chat_pin(uuid, text, text) to authenticated;

create function public.remove_chat_pin(p_conversation uuid, p_pin text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  tried jsonb := public.try_chat_pin(p_conversation, p_pin);
begin
  if (tried ->> 'ok')::boolean then
    delete from public.user_pin_codes where user_id = auth.uid() and conversation_id = p_conversation;
  end if;
  return tried;
end $$;
grant execute on function public.remove_chat_pin(uuid, text) to authenticated;
