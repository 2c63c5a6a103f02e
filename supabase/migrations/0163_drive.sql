-- Everybody's private files: 50 MB a person, in folders, shared one by one.

-- Tables

create table public.user_folders (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  parent_id uuid references public.user_folders on delete cascade,
  name text not null check (char_length(name) between 1 and 80),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.user_folders is 'A folder of somebody''s drive; without a parent at the top level.';
create index on public.user_folders (user_id, name);
create index on public.user_folders (parent_id);

create table public.user_files (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  folder_id uuid references public.user_folders on delete set null,
  name public.short_text not null check (name <> ''),
  mime_type public.short_text,
  size_bytes integer not null default 0,
  -- It becomes part of an address that others ask for with their own rights: "%2e%2e/" or "?" would lead them elsewhere.
  url public.short_text not null unique check (url ~ '^[0-9a-f-]{36}/[A-Za-z0-9_-][A-Za-z0-9_.-]*$'),
  visibility text not null default 'private' check (visibility in ('private', 'shared')),
  created_at timestamptz not null default clock_timestamp(),
  updated_at public.moment not null default clock_timestamp()
);
comment on table public.user_files is 'A file of somebody''s drive. Its url is a path in the bucket "drive".';
create index on public.user_files (user_id, updated_at desc);
create index on public.user_files (folder_id);

create table public.user_file_shares (
  file_id uuid not null references public.user_files on delete cascade,
  shared_with uuid not null references public.users on delete cascade,
  permission text not null default 'read' check (permission = 'read'),
  created_at timestamptz not null default clock_timestamp(),
  primary key (file_id, shared_with)
);
comment on table public.user_file_shares is 'Somebody may open a file of somebody else.';
create index on public.user_file_shares (shared_with, created_at desc);

insert into storage.buckets (id, name, public, file_size_limit) values ('drive', 'drive', false, 10485760);

-- Rules

create function public.my_drive_folders() returns table (folder_id uuid)
language sql stable security definer set search_path = ''
as $$ select id from public.user_folders where user_id = auth.uid() $$;
grant execute on function public.my_drive_folders() to authenticated;

create function public.files_shared_with_me() returns table (file_id uuid, url text)
language sql stable security definer set search_path = ''
as $$
  select f.id, f.url from public.user_file_shares s join public.user_files f on f.id = s.file_id
  where s.shared_with = auth.uid() and not public.are_blocked(s.shared_with, f.user_id)
$$;
grant execute on function public.files_shared_with_me() to authenticated;

create function public.drive_used_bytes() returns bigint
language sql stable security definer set search_path = ''
as $$
  select coalesce(sum((metadata ->> 'size')::bigint), 0)::bigint from storage.objects
  where bucket_id = 'drive' and name like auth.uid() || '/%'
$$;
comment on function public.drive_used_bytes() is 'What the caller has in the bucket, whatever their rows say.';
grant execute on function public.drive_used_bytes() to authenticated;

create function public.drive_has_room(p_metadata jsonb) returns boolean
language plpgsql volatile security definer set search_path = ''
as $$
begin
  -- Two uploads at once must not both be given the last free bytes.
  perform pg_advisory_xact_lock(hashtext('drive:' || auth.uid()));
  return public.drive_used_bytes()
    + coalesce((p_metadata ->> 'size')::bigint, (p_metadata ->> 'contentLength')::bigint, 1) <= 52428800;
end $$;
grant execute on function public.drive_has_room(jsonb) to authenticated;

alter table public.user_folders enable row level security;
alter table public.user_files enable row level security;
alter table public.user_file_shares enable row level security;

grant select, delete, insert (id, user_id, parent_id, name), update (name) on public.user_folders to authenticated;
create policy "own" on public.user_folders to authenticated
  using (user_id = (select auth.uid()))
  with check (
    user_id = (select auth.uid())
    and (parent_id is null or parent_id in (select folder_id from public.my_drive_folders()))
  );

grant select, delete, insert (id, user_id, folder_id, name, mime_type, url), update (folder_id, name, updated_at)
  on public.user_files to authenticated;
create policy "own" on public.user_files to authenticated
  using (user_id = (select auth.uid()))
  with check (
    user_id = (select auth.uid())
    and (folder_id is null or folder_id in (select mine.folder_id from public.my_drive_folders() mine))
  );
create policy "shared with me" on public.user_files for select to authenticated
  using (id in (select file_id from public.files_shared_with_me()));

grant select, delete, insert (file_id, shared_with) on public.user_file_shares to authenticated;
create policy "the owner decides" on public.user_file_shares to authenticated
  using (file_id in (select id from public.user_files where user_id = (select auth.uid())))
  with check (
    file_id in (select id from public.user_files where user_id = (select auth.uid()))
    and shared_with <> (select auth.uid())
  );
create policy "see own" on public.user_file_shares for select to authenticated
  using (shared_with = (select auth.uid()));
create policy "drop own" on public.user_file_shares for delete to authenticated
  using (shared_with = (select auth.uid()));

create policy "add to own drive" on storage.objects for insert to authenticated
  with check (bucket_id = 'drive' and name like (select auth.uid()) || '/%' and public.drive_has_room(metadata));
create policy "open own and shared drive files" on storage.objects for select to authenticated
  using (
    bucket_id = 'drive'
    and (name like (select auth.uid()) || '/%' or name in (select url from public.files_shared_with_me()))
  );
create policy "remove from own drive" on storage.objects for delete to authenticated
  using (bucket_id = 'drive' and name like (select auth.uid()) || '/%');

-- Functions

create function public.forget_stray_drive_files() returns void
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.file_removals (bucket, name)
    select o.bucket_id, o.name from storage.objects o
    where o.bucket_id = 'drive' and o.created_at < now() - interval '1 hour'
      and not exists (select from public.user_files f where f.url = o.name)
  on conflict do nothing;
end $$;
comment on function public.forget_stray_drive_files() is
  'An upload that broke off before its row was written would take up space that nobody can free.';
insert into public.scheduled_jobs (name, every) values ('forget_stray_drive_files', 'hour');

-- Triggers

create function public.measure_drive_file() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  -- A row that named somebody else's upload could be shared, and would open it.
  select (o.metadata ->> 'size')::integer into new.size_bytes from storage.objects o
    where o.bucket_id = 'drive' and o.name = new.url and o.name like coalesce(auth.uid(), new.user_id) || '/%';
  if new.size_bytes is null then
    raise exception 'This file was not uploaded.' using errcode = 'check_violation';
  end if;
  return new;
end $$;
create trigger measure_drive_file before insert on public.user_files
  for each row execute function public.measure_drive_file();

create function public.mark_file_shared() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  update public.user_files set visibility = 'shared' where id = new.file_id;
  return null;
end $$;
create trigger mark_file_shared after insert on public.user_file_shares
  for each row execute function public.mark_file_shared();

create trigger refuse_sharing_across_block after insert on public.user_file_shares
  for each row execute function public.refuse_sharing_across_block('shared_with');

create trigger pace_offers after insert on public.user_file_shares
  for each row execute function public.pace_offers('shared_with');
