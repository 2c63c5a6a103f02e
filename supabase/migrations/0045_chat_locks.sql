-- Chat locks: a PIN of one's own on any chat.

create table public.user_pin_codes (
  user_id uuid not null references public.users on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  pin_hash text not null,
  failed_tries integer not null default 0,
  locked_until timestamptz,
  -- The try that was counted and is not answered yet, and the transaction that counted it.
  tried_hash text,
  tried_in bigint,
  primary key (user_id, conversation_id)
);
comment on table public.user_pin_codes is 'A chat that somebody locked with a PIN on their own phones.';
create index on public.user_pin_codes (conversation_id);

alter table public.user_pin_codes enable row level security;
-- Deleting needs no PIN here: the phone asks its owner first, for people who forgot theirs.
grant select (user_id, conversation_id), delete on public.user_pin_codes to authenticated;
create policy "own locks" on public.user_pin_codes to authenticated using (user_id = (select auth.uid()));

-- A request can be made to fail after its procedure has answered, with the answer in the error: the try would be
-- rolled back, and cost nothing. So one request counts a try ("again"), and only a later one is told how it went.
create function public.try_chat_pin(p_conversation uuid, p_pin text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  tries_in_a_row constant integer := 5;
  lock public.user_pin_codes;
  tried text;
  is_counted boolean;
begin
  select * into lock from public.user_pin_codes
    where user_id = auth.uid() and conversation_id = p_conversation for update;
  if lock.user_id is null then
    return jsonb_build_object('ok', false, 'reason', 'none');
  end if;
  tried := extensions.crypt(coalesce(p_pin, ''), lock.pin_hash);
  is_counted := coalesce(lock.tried_hash = tried and lock.tried_in <> txid_current(), false);

  if is_counted then
    update public.user_pin_codes set tried_hash = null,
      failed_tries = case when tried <> pin_hash then failed_tries else 0 end,
      locked_until = case when tried <> pin_hash then locked_until end
    where user_id = lock.user_id and conversation_id = lock.conversation_id;
    if tried = lock.pin_hash then
      return jsonb_build_object('ok', true);
    end if;
  end if;
  if lock.locked_until > now() then
    return jsonb_build_object('ok', false, 'reason', 'locked',
      'retry_after', ceil(extract(epoch from lock.locked_until - now()))::integer);
  elsif is_counted then
    return jsonb_build_object('ok', false, 'reason', 'wrong',
      'left', tries_in_a_row - lock.failed_tries % tries_in_a_row);
  end if;

  update public.user_pin_codes set tried_hash = tried, tried_in = txid_current(), failed_tries = failed_tries + 1,
    -- Five minutes, then twice as long each time, up to a day.
    locked_until = case when (failed_tries + 1) % tries_in_a_row = 0
      then now() + least(interval '5 minutes' * 2 ^ least(failed_tries / tries_in_a_row, 10), interval '1 day') end
  where user_id = lock.user_id and conversation_id = lock.conversation_id;
  return jsonb_build_object('ok', false, 'reason', 'again');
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
