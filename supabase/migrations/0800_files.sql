-- Uploaded files: how much a person may keep, and that a file goes with the last row that names it.

create table public.named_files (
  name text primary key,
  uses integer not null,
  changed_at timestamptz not null default clock_timestamp()
);
comment on table public.named_files is 'A file of chat-media, and how many rows name it.';
create index on public.named_files (changed_at) where uses <= 0;

create table public.file_removals (
  id bigint generated always as identity primary key,
  bucket text not null,
  name text not null,
  unique (bucket, name)
);
comment on table public.file_removals is
  'A file that the function remove-files is to remove. Deleting its row in storage would leave the file itself.';

alter table public.named_files enable row level security;
alter table public.file_removals enable row level security;

-- Room

create function public.has_room_for(p_metadata jsonb) returns boolean
language plpgsql volatile security definer set search_path = ''
as $$
declare
  -- What the smallest file counts as, so that their number has an end too.
  least_bytes constant integer := 32768;
  used bigint;
begin
  -- Two uploads at once must not both be given the last free bytes.
  perform pg_advisory_xact_lock(hashtext('files:' || auth.uid()));
  select coalesce(sum(greatest((metadata ->> 'size')::bigint, least_bytes)), 0) into used from storage.objects
    where bucket_id <> 'drive' and bucket_id = any (array(select id from storage.buckets))
      and name collate "C" > auth.uid() || '/' and name collate "C" < auth.uid() || '0';
  if used + greatest(coalesce(p_metadata ->> 'size', p_metadata ->> 'contentLength')::bigint, least_bytes)
    > (select storage_quota_mb::bigint * 1048576 from public.users where id = auth.uid())
  then
    raise exception 'Your storage is full. Delete some photos, videos or files that you sent.' using errcode = 'PT413';
  end if;
  return true;
end $$;
comment on function public.has_room_for(jsonb) is 'Refuses a file beyond the caller''s storage_quota_mb.';
grant execute on function public.has_room_for(jsonb) to authenticated;

-- The drive has a limit of its own.
create policy "room for it" on storage.objects as restrictive for insert to authenticated
  with check (bucket_id = 'drive' or public.has_room_for(metadata));

-- Counting. 0900_entry.sql gives every table that can name a file this trigger.

create function public.files_named(p_row jsonb, p_columns text[]) returns setof text
language sql immutable set search_path = ''
as $$
  -- Only what lies in a person's folder: the pictures of link previews are everybody's.
  select found[1] from unnest(p_columns) address,
    regexp_matches(p_row ->> address, '/storage/v1/object/public/chat-media/([0-9a-f-]{36}/[\w.-]+)', 'g') found
$$;

create function public.count_named_files() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.named_files as known (name, uses)
    select name, sum(step) from (
      select public.files_named(to_jsonb(new), tg_argv), 1
      union all
      select public.files_named(to_jsonb(old), tg_argv), -1
    ) changes (name, step)
    group by name having sum(step) <> 0 order by name
  on conflict (name) do update set uses = known.uses + excluded.uses, changed_at = clock_timestamp();
  return null;
end $$;

-- Removing

create function public.forget_unnamed_files() returns void
language plpgsql security definer set search_path = ''
as $$
begin
  -- Not at once: an editor may replace rows by deleting them first, and a forward may be on its way.
  with unnamed as (
    delete from public.named_files where uses <= 0 and changed_at < now() - interval '10 minutes' returning name
  )
  insert into public.file_removals (bucket, name) select 'chat-media', name from unnamed on conflict do nothing;
  -- Also what could not be removed before.
  if exists (select from public.file_removals) then
    perform pg_notify('file_removals', '');
  end if;
end $$;
insert into public.scheduled_jobs (name, every) values ('forget_unnamed_files', 'minute');

create function public.tell_of_file_removal() returns trigger
language plpgsql set search_path = ''
as $$
begin
  perform pg_notify('file_removals', '');
  return null;
end $$;
create trigger tell_of_file_removal after insert on public.file_removals
  for each row execute function public.tell_of_file_removal();
