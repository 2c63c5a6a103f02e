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

create table public.unnamed_uploads (
  bucket text not null,
  name text not null,
  primary key (name, bucket)
);
comment on table public.unnamed_uploads is 'A file that no row has named yet.';

alter table public.unnamed_uploads enable row level security;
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

-- Names

-- In an address these signs mean something else, and would lead whoever opens it to another file.
create policy "under a plain name" on storage.objects as restrictive for insert to authenticated
  with check (name !~ '[%\\?#]');

create function public.refuse_swapped_file() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.named_files where name = new.name and uses > 0) then
    raise exception 'This name is taken.' using errcode = 'insufficient_privilege';
  end if;
  return null;
end $$;
comment on function public.refuse_swapped_file() is
  'What a row shows can''t be supplied or replaced once it has been reviewed or believed.';
-- Not a policy: a hosted project asks those when an upload address is signed, and not again when it is used.
create trigger refuse_swapped_file after insert or update of version on storage.objects
  for each row when (new.bucket_id = 'chat-media') execute function public.refuse_swapped_file();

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

-- Uploads that nothing ever came to name: a message that wasn't sent, a form that was left.

create function public.note_upload() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.unnamed_uploads (bucket, name) values (new.bucket_id, new.name) on conflict do nothing;
  return null;
end $$;
-- Only names that keep_named_uploads would know again. The drive looks after itself.
create trigger note_upload after insert on storage.objects for each row
  when (new.bucket_id in ('chat-media', 'view-once') and new.name ~ '^[\w-]+/[\w.-]*\w$')
  execute function public.note_upload();

create function public.keep_named_uploads() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- Up to the last letter: a sentence may end with an address.
  delete from public.unnamed_uploads where name = any (array(
    select hit[1] from regexp_matches(to_jsonb(new)::text, '(?:/chat-media/|view-once:)([\w-]+/[\w.-]*\w)', 'g') hit
  ));
  return null;
end $$;

create function public.forget_unnamed_uploads() returns void
language plpgsql security definer set search_path = ''
as $$
declare
  -- A phone may hold a message back for long.
  long_ago constant timestamptz := now() - interval '30 days';
begin
  -- Whoever next sees the link has its preview made again.
  delete from public.link_previews where fetched_at < long_ago;
  with forgotten as (
    delete from public.unnamed_uploads u
    where not exists (
        select from storage.objects o where o.bucket_id = u.bucket and o.name = u.name and o.updated_at > long_ago
      )
      and not exists (select from public.named_files n where n.name = u.name)
      and not exists (select from public.link_previews p where split_part(p.image_url, '/chat-media/', 2) = u.name)
    returning bucket, name
  )
  insert into public.file_removals (bucket, name) select bucket, name from forgotten on conflict do nothing;
end $$;
insert into public.scheduled_jobs (name, every) values ('forget_unnamed_uploads', 'hour');

create function public.forget_files_of_account() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.file_removals (bucket, name)
    select bucket_id, name from storage.objects
    where bucket_id = any (array(select id from storage.buckets))
      and name collate "C" > old.id || '/' and name collate "C" < old.id || '0'
  on conflict do nothing;
  return null;
end $$;
comment on function public.forget_files_of_account() is 'A person''s files go with their account, whoever deletes it.';
create trigger forget_files_of_account after delete on public.users
  for each row execute function public.forget_files_of_account();

create function public.take_pictures_along() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  theirs constant text := '%/chat-media/' || old.id || '/%';
begin
  update public.conversations set avatar_url = null where avatar_url like theirs;
  update public.conversations set background_image_url = null where background_image_url like theirs;
  update public.communities set avatar_url = null where avatar_url like theirs;
  update public.communities set banner_url = null where banner_url like theirs;
  update public.organizations set logo_url = null where logo_url like theirs;
  return null;
end $$;
comment on function public.take_pictures_along() is 'What outlives an account no longer names the pictures that went with it.';
create trigger take_pictures_along after delete on public.users
  for each row execute function public.take_pictures_along();

create function public.tell_of_file_removal() returns trigger
language plpgsql set search_path = ''
as $$
begin
  perform pg_notify('file_removals', '');
  return null;
end $$;
create trigger tell_of_file_removal after insert on public.file_removals
  for each row execute function public.tell_of_file_removal();
