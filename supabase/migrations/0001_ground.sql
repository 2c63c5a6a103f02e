-- What every area builds on: who has rights by default, the bounds of what clients write, the list of jobs.

-- Ground rules for every table and function that follows: nobody gets a right by default.
-- Each file grants what its area needs, by column where a table holds private values.
grant usage on schema public to anon, authenticated, service_role;
alter default privileges revoke execute on functions from public;
alter default privileges in schema public revoke all on tables from anon, authenticated;
alter default privileges in schema public revoke all on sequences from anon, authenticated;
alter default privileges in schema public revoke all on functions from anon, authenticated;
alter default privileges in schema public grant all on tables to service_role;
alter default privileges in schema public grant all on sequences to service_role;
alter default privileges in schema public grant execute on functions to service_role;

-- Bounds. A column that a client can write has one of these types, or a check of its own. JSON and lists are
-- checked by function, since the REST layer takes a domain over them for text.

create function public.json_fits(p_value jsonb, p_bytes integer) returns boolean
language sql immutable set search_path = ''
as $$
  select case when p_value is null then true when octet_length(p_value::text) > p_bytes then false
    else not jsonb_path_exists(p_value, 'strict $.**{9}', '{}', true) end
$$;
comment on function public.json_fits(jsonb, integer) is 'Whether a JSON value is this small, and at most eight levels deep.';
grant execute on function public.json_fits(jsonb, integer) to authenticated;

create function public.list_fits(p_list anyarray, p_count integer, p_length integer default 200) returns boolean
language sql immutable set search_path = ''
as $$
  select p_list is null or cardinality(p_list) <= p_count and coalesce(array_ndims(p_list), 1) = 1
    and not exists (select from unnest(p_list) entry where entry is null or char_length(entry::text) > p_length)
$$;
comment on function public.list_fits(anyarray, integer, integer) is 'Whether a list has at most so many entries, each at most so long.';
grant execute on function public.list_fits(anyarray, integer, integer) to authenticated;

create domain public.short_text as text check (char_length(value) <= 200);
comment on domain public.short_text is 'A name, a title, a label.';

create domain public.note_text as text check (char_length(value) <= 5000);
comment on domain public.note_text is 'A description, a comment, a note.';

create domain public.long_text as text check (char_length(value) <= 100000);
comment on domain public.long_text is 'The body of a message, a page or a document.';

create domain public.web_address as text check (char_length(value) <= 2000 and value ~* '^https?://[^\s]+$');
comment on domain public.web_address is 'A link that leads out of the app.';

create domain public.media_address as text check (
  char_length(value) <= 500 and value ~ '^https?://[^/@\s]+/storage/v1/object/public/chat-media/[\w-]+/[\w.-]+$'
);
comment on domain public.media_address is 'The address of an uploaded picture or file.';

create domain public.moment as timestamptz check (value >= '1900-01-01Z' and value < '2200-01-01Z');
create domain public.calendar_day as date check (value >= '1900-01-01' and value < '2200-01-01');

create domain public.quantity as integer check (value between 0 and 100000000);
comment on domain public.quantity is 'A count, a position in a list, a number of minutes or coins.';

create function public.new_id() returns uuid
language sql set search_path = ''
as $$ select (left(gen_random_uuid()::text, 24) || right(coalesce(auth.uid(), gen_random_uuid())::text, 12))::uuid $$;
comment on function public.new_id() is
  'The default of an id that phones may make too. It ends like its maker''s own id, and 0900_entry.sql takes no other.';
grant execute on function public.new_id() to authenticated;

create function public.refuse_too_many() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  parent uuid := to_jsonb(new) ->> tg_argv[0];
  held integer;
begin
  perform pg_advisory_xact_lock(hashtext(tg_table_name), hashtext(parent::text));
  execute format('select count(*) from public.%I where %I = $1', tg_table_name, tg_argv[0]) into held using parent;
  if held > tg_argv[1]::integer then
    raise exception '%', tg_argv[2] using errcode = 'check_violation';
  end if;
  return null;
end $$;
comment on function public.refuse_too_many() is
  'After an insert, for rows that other people load all at once: the parent''s column, how many, and what to say.';

-- Jobs

create table public.scheduled_jobs (
  name text primary key,
  every text not null check (every in ('minute', 'hour')),
  position integer generated always as identity
);
comment on table public.scheduled_jobs is
  'A function without arguments that runs by itself. An area adds its own in its file.';
alter table public.scheduled_jobs enable row level security;
