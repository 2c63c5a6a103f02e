-- Posts of a channel that are read for coins.

-- Tables

create table public.paid_posts (
  message_id uuid primary key references public.messages on delete cascade,
  body public.long_text,
  media_url public.media_address,
  media_type text check (media_type in ('image', 'video', 'audio', 'file')),
  media_name public.note_text,
  price integer not null check (price between 1 and 10000)
);
comment on table public.paid_posts is 'The locked part of a post. Handed out by get_paid_post only.';

create table public.post_unlocks (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  message_id uuid not null references public.messages on delete cascade,
  paid_coins integer not null,
  unlocked_at timestamptz not null default clock_timestamp(),
  unique (user_id, message_id)
);
comment on table public.post_unlocks is 'Somebody paid for a post.';
create index on public.post_unlocks (user_id, unlocked_at desc);
create index on public.post_unlocks (message_id);

-- Rules

alter table public.paid_posts enable row level security;
alter table public.post_unlocks enable row level security;

grant select on public.post_unlocks to authenticated;
create policy "own" on public.post_unlocks for select to authenticated using (user_id = (select auth.uid()));

-- Functions

create function public.create_paid_post(
  p_conversation uuid,
  p_teaser text,
  p_body text,
  p_media_url text default null,
  p_media_type text default null,
  p_media_name text default null,
  p_price integer default null,
  p_message_id uuid default null
) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  post uuid;
begin
  if not exists (select from public.conversations where id = p_conversation and type = 'channel') then
    raise exception 'Paid posts belong in channels.' using errcode = 'check_violation';
  end if;
  if p_price is null or p_price not between 1 and 10000 then
    raise exception 'The price must be 1 to 10000 coins.' using errcode = 'check_violation';
  end if;
  if coalesce(btrim(p_body), '') = '' and p_media_url is null then
    raise exception 'Add something that is worth unlocking.' using errcode = 'check_violation';
  end if;
  post := public.post_as_me(p_conversation, '🔒 ' || coalesce(p_teaser, ''), p_message_id);
  insert into public.paid_posts (message_id, body, media_url, media_type, media_name, price) values (
    post, p_body, p_media_url, case when p_media_url is not null then coalesce(p_media_type, 'image') end, p_media_name,
    p_price
  );
  return post;
end $$;
grant execute on function public.create_paid_post(uuid, text, text, text, text, text, integer, uuid) to authenticated;

create function public.get_paid_post(p_message uuid) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select coalesce((
    select jsonb_build_object(
      'paid', true, 'price', p.price,
      'unlocks', (select count(*) from public.post_unlocks u where u.message_id = p.message_id),
      'mine', m.sender_id = auth.uid(), 'unlocked', may_read,
      'has_media', p.media_url is not null, 'media_type', p.media_type,
      'body', case when may_read then p.body end,
      'media_url', case when may_read then p.media_url end,
      'media_name', case when may_read then p.media_name end
    )
    from public.paid_posts p
    join public.messages m on m.id = p.message_id
    cross join lateral (
      select m.sender_id = auth.uid() or exists (
        select from public.post_unlocks u where u.message_id = p.message_id and u.user_id = auth.uid()
      )
    ) as my (may_read)
    where p.message_id = p_message and public.is_conv_member(m.conversation_id)
  ), '{"paid": false}')
$$;
comment on function public.get_paid_post(uuid) is 'A paid post as the caller may see it.';
grant execute on function public.get_paid_post(uuid) to authenticated;

create function public.unlock_post(p_message uuid, p_expected_price integer) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  post record;
begin
  select p.price, m.sender_id into post
    from public.paid_posts p join public.messages m on m.id = p.message_id
    where p.message_id = p_message and public.is_conv_member(m.conversation_id);
  if post.price is null then
    raise exception 'This post is gone.';
  end if;
  if post.sender_id = auth.uid() then
    return;
  end if;
  -- The key lets one of two hasty taps pay.
  insert into public.post_unlocks (user_id, message_id, paid_coins) values (auth.uid(), p_message, post.price)
    on conflict do nothing;
  if not found then
    return;
  end if;
  if post.price is distinct from p_expected_price then
    raise exception 'The price has changed.' using errcode = 'check_violation';
  end if;
  perform public.lock_wallets(auth.uid(), post.sender_id);
  perform public.move_coins(auth.uid(), 'unlock', -post.price);
  perform public.move_coins(post.sender_id, 'unlock', post.price);
end $$;
comment on function public.unlock_post(uuid, integer) is
  'Pays the poster the price that the caller agreed to. Nobody pays twice.';
grant execute on function public.unlock_post(uuid, integer) to authenticated;
