-- How much one person may do in a day, above all how much they may add to the database.

create table public.daily_uses (
  -- No foreign key: deleting an account writes rows in its name too. The day's end clears them.
  user_id uuid not null,
  what text not null,
  day date not null default current_date,
  amount bigint not null
);
comment on table public.daily_uses is 'A part of what somebody has used today of something that has a limit.';
create index on public.daily_uses (user_id, what, day);
alter table public.daily_uses enable row level security;

create function public.use_today(p_user uuid, p_what text, p_amount bigint) returns bigint
language plpgsql security definer set search_path = ''
as $$
begin
  -- Requests that run side by side each take a row of their own: none waits, so none can lock another out for good.
  update public.daily_uses set amount = amount + p_amount where ctid = (
    select ctid from public.daily_uses where user_id = p_user and what = p_what and day = current_date
    limit 1 for update skip locked
  );
  if not found then
    insert into public.daily_uses (user_id, what, amount) values (p_user, p_what, p_amount);
  end if;
  return (select sum(amount) from public.daily_uses where user_id = p_user and what = p_what and day = current_date);
end $$;
comment on function public.use_today(uuid, text, bigint) is 'Adds to what a person has used of something today, and gives the sum.';

create function public.forget_daily_uses() returns void
language sql security definer set search_path = ''
as $$ delete from public.daily_uses where day < current_date $$;
insert into public.scheduled_jobs (name, every) values ('forget_daily_uses', 'hour');

create function public.is_deleting() returns boolean
language sql stable set search_path = ''
as $$
  select coalesce(current_setting('request.method', true) = 'DELETE'
    or current_setting('request.path', true) like '%/rpc/delete_my_account', false)
$$;
comment on function public.is_deleting() is 'Leaving and deleting write rows too, and are never refused.';

-- 0900_entry.sql gives the tables these two triggers.

create function public.refuse_slow_write() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if auth.uid() is not null and not public.is_deleting() then
    raise exception 'This is too much at once.' using errcode = 'PT400';
  end if;
  return new;
end $$;
comment on function public.refuse_slow_write() is
  'A short request can change thousands of rows. The embedded database can''t be interrupted, so it stops by itself.';

create function public.count_bytes_written() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  most_bytes constant bigint := 200 * 1048576;
  -- Clearing a chat hides each of its messages, and how many those are is up to the others in it.
  hides constant boolean := tg_table_name = 'message_hides';
  -- What the smallest row counts as, so that their number has an end too.
  least_bytes constant integer := case when hides then 200 else 1024 end;
  bytes bigint;
begin
  if auth.uid() is null then
    return null;
  end if;
  select coalesce(sum(greatest(pg_column_size(added.*), least_bytes)), 0) into bytes from added;
  if tg_op = 'UPDATE' then
    select bytes - coalesce(sum(greatest(pg_column_size(replaced.*), least_bytes)), 0) into bytes from replaced;
  end if;
  if bytes <= 0 then
    return null;
  end if;
  if public.use_today(auth.uid(), case when hides then 'hides' else 'bytes' end, bytes) > most_bytes
    and not public.is_deleting()
  then
    raise exception 'You have stored a great deal today. Try again tomorrow.' using errcode = 'PT429';
  end if;
  return null;
end $$;
comment on function public.count_bytes_written() is 'One person adds at most 200 MB a day, in all tables together.';

create function public.pace_offers() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  other uuid := to_jsonb(new) ->> tg_argv[0];
begin
  if other <> auth.uid() and not public.is_contact(other, auth.uid()) then
    if public.use_today(auth.uid(), 'offers to ' || other, 1) > 20 then
      raise exception 'You have shared a lot with this person today. Try again tomorrow.' using errcode = 'PT429';
    end if;
  end if;
  return null;
end $$;
comment on function public.pace_offers() is
  'After an insert that puts something into another person''s lists, with their column: a stranger must not bury them.';
