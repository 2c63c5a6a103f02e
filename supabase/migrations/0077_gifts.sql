-- Tips and gifts: coins from one person to another. A gift also stays on the profile of who got it.

-- Tables

create table public.gifts (
  id text primary key,
  name text not null,
  icon text not null,
  price_coins integer not null check (price_coins > 0)
);
comment on table public.gifts is 'A gift that can be sent.';
insert into public.gifts (id, name, icon, price_coins) values
  ('rose', 'Rose', '🌹', 5), ('cookie', 'Cookie', '🍪', 10), ('heart', 'Heart', '💖', 25), ('cake', 'Cake', '🎂', 50),
  ('teddy', 'Teddy', '🧸', 100), ('trophy', 'Trophy', '🏆', 250), ('rocket', 'Rocket', '🚀', 500),
  ('diamond', 'Diamond', '💎', 1000);

create table public.gift_sends (
  -- The sender's phone makes it, so that a request that is repeated pays once.
  id uuid primary key,
  sender_id uuid references public.users on delete set null,
  recipient_id uuid not null references public.users on delete cascade,
  -- None for a tip.
  gift_id text references public.gifts,
  coins integer not null check (coins between 1 and 100000),
  note public.short_text,
  pinned_at timestamptz,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.gift_sends is 'A gift or a tip that somebody has sent.';
create index on public.gift_sends (recipient_id, created_at desc);
create index on public.gift_sends (sender_id);
create index on public.gift_sends (gift_id);

-- Rules: people read, only functions write.

alter table public.gifts enable row level security;
alter table public.gift_sends enable row level security;

grant select on public.gifts to authenticated;
create policy "the catalogue is public" on public.gifts for select to authenticated using (true);

-- Functions

create function public.give_coins(
  p_id uuid, p_recipient uuid, p_coins integer, p_gift public.gifts, p_note text, p_conversation uuid, p_stream uuid
) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  kind text := case when p_gift.id is null then 'tip' else 'gift' end;
  what text := coalesce(p_gift.icon || ' ' || p_gift.name, p_coins || case p_coins when 1 then ' coin' else ' coins' end);
  note text := nullif(btrim(p_note), '');
  sender public.users;
  recipient public.users;
  sender_name text;
begin
  perform public.lock_wallets(auth.uid(), u.id) from public.users u where u.id = p_recipient;
  if exists (select from public.gift_sends where id = p_id and sender_id = auth.uid()) then
    return;
  end if;
  select * into sender from public.users where id = auth.uid();
  select * into recipient from public.users where id = p_recipient;
  if not found or recipient.id = sender.id or public.are_blocked(sender.id, recipient.id)
    or not (case kind when 'tip' then recipient.allow_tips else recipient.allow_gift_messages end)
  then
    raise exception 'This person isn''t accepting %s.', kind using errcode = 'insufficient_privilege';
  end if;
  -- A note is a message: it comes only from where the two have met.
  if num_nonnulls(p_conversation, p_stream) <> 1 or not (
    public.is_conv_member(p_conversation) and exists (
      select from public.messages m where m.conversation_id = p_conversation and m.sender_id = recipient.id
    ) or exists (
      select from public.live_streams s join public.my_rooms() mine on mine.room_id = s.id and mine.seated
      where s.id = p_stream and s.host_id = recipient.id
    )
  ) then
    raise exception 'You can send this from a chat or a stream that you are in.' using errcode = 'insufficient_privilege';
  end if;

  sender_name := coalesce(public.name_for(recipient.id, sender), 'Someone');
  insert into public.gift_sends (id, sender_id, recipient_id, gift_id, coins, note)
    values (p_id, sender.id, recipient.id, p_gift.id, p_coins, note);
  perform public.move_coins(sender.id, kind || '_sent', -p_coins,
    concat_ws(' · ', p_gift.name, 'To ' || coalesce(public.name_for(sender.id, recipient), 'someone')));
  perform public.move_coins(recipient.id, kind || '_received', p_coins,
    concat_ws(' · ', p_gift.name, 'From ' || sender_name, note));
  if p_conversation is null then
    insert into public.stream_messages (stream_id, sender_id, kind, content)
      values (p_stream, sender.id, kind, concat_ws(': ', 'sent ' || what, note));
  else
    perform public.queue_push(null, recipient.id, jsonb_build_object(
      'title', sender_name || ' sent you a ' || kind, 'body', what, 'data', jsonb_build_object('url', '/coins')));
  end if;
end $$;

create function public.send_tip(
  p_id uuid, p_recipient uuid, p_amount integer, p_note text default null,
  p_conversation uuid default null, p_stream uuid default null
) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if p_amount is null or p_amount not between 1 and 100000 then
    raise exception 'A tip is between 1 and 100,000 coins.' using errcode = 'check_violation';
  end if;
  perform public.give_coins(p_id, p_recipient, p_amount, null, p_note, p_conversation, p_stream);
end $$;
grant execute on function public.send_tip(uuid, uuid, integer, text, uuid, uuid) to authenticated;

create function public.send_gift(
  p_id uuid, p_recipient uuid, p_gift text, p_note text default null,
  p_conversation uuid default null, p_stream uuid default null
) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  gift public.gifts;
begin
  select * into gift from public.gifts where id = p_gift;
  if not found then
    raise exception 'This gift is no longer available.' using errcode = 'check_violation';
  end if;
  perform public.give_coins(p_id, p_recipient, gift.price_coins, gift, p_note, p_conversation, p_stream);
end $$;
grant execute on function public.send_gift(uuid, uuid, text, text, uuid, uuid) to authenticated;

create function public.profile_gifts(p_user uuid, p_limit integer default 24) returns jsonb
language sql stable security definer set search_path = ''
as $$
  with received as (
    select s.id, g.name, g.icon, case when p_user = auth.uid() then s.note end as note, s.pinned_at, s.created_at
    from public.gift_sends s join public.gifts g on g.id = s.gift_id
    where s.recipient_id = p_user and not public.are_blocked(auth.uid(), p_user)
      and exists (select from public.users u where u.id = p_user and public.name_for(auth.uid(), u) is not null)
  )
  select jsonb_build_object('total', (select count(*) from received), 'gifts', (
    select coalesce(jsonb_agg(
      jsonb_build_object('id', id, 'name', name, 'icon', icon, 'note', note, 'pinned', pinned_at is not null)
      order by pinned_at is null, created_at desc
    ), '[]')
    from (select * from received order by pinned_at is null, created_at desc limit least(greatest(p_limit, 0), 100)) shown
  ))
$$;
comment on function public.profile_gifts(uuid, integer) is 'Pinned gifts first. A note is for who got the gift alone.';
grant execute on function public.profile_gifts(uuid, integer) to authenticated;

create function public.pin_profile_gift(p_send uuid, p_pin boolean) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform from public.users where id = auth.uid() for no key update;
  update public.gift_sends set pinned_at = case when p_pin then clock_timestamp() end
    where id = p_send and recipient_id = auth.uid() and gift_id is not null;
  if not found then
    raise exception 'This gift isn''t yours.' using errcode = 'insufficient_privilege';
  end if;
  if (select count(*) from public.gift_sends where recipient_id = auth.uid() and pinned_at is not null) > 6 then
    raise exception 'You can pin up to 6 gifts. Unpin one first.' using errcode = 'check_violation';
  end if;
end $$;
grant execute on function public.pin_profile_gift(uuid, boolean) to authenticated;
