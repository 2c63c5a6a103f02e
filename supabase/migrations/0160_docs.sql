-- Documents that people write together, each with its history and its whiteboard.

-- Tables

create table public.live_documents (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  conversation_id uuid references public.conversations on delete set null,
  title public.short_text not null default 'Untitled' check (btrim(title) <> ''),
  body_md public.long_text not null default '',
  -- For the list, which would otherwise fetch every text whole.
  first_line text not null generated always as (left(split_part(ltrim(body_md, E' \t\r\n'), E'\n', 1), 200)) stored,
  last_edited_by uuid references public.users on delete set null,
  updated_at timestamptz not null default clock_timestamp(),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.live_documents is 'A title and a text. After its creation only save_live_doc changes it.';
create index on public.live_documents (owner_id, updated_at desc);
create index on public.live_documents (conversation_id);
create index on public.live_documents (last_edited_by);

create table public.live_doc_collaborators (
  document_id uuid not null references public.live_documents on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  permission text not null default 'view' check (permission in ('edit', 'view')),
  created_at timestamptz not null default clock_timestamp(),
  primary key (document_id, user_id)
);
comment on table public.live_doc_collaborators is 'Somebody whom the owner lets edit or read a document.';
create index on public.live_doc_collaborators (user_id);

create table public.live_doc_revisions (
  id uuid primary key default gen_random_uuid(),
  document_id uuid not null references public.live_documents on delete cascade,
  editor_id uuid references public.users on delete set null,
  patch jsonb not null,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.live_doc_revisions is 'One of the last 500 saves of a document: {title, body, restored_from}.';
create index on public.live_doc_revisions (document_id, created_at desc);
create index on public.live_doc_revisions (editor_id);

create table public.shared_whiteboards (
  id uuid primary key default gen_random_uuid(),
  document_id uuid not null unique references public.live_documents on delete cascade,
  owner_id uuid default auth.uid() references public.users on delete set null,
  title public.short_text not null default 'Whiteboard'
);
comment on table public.shared_whiteboards is 'The one whiteboard of a document, and who started it.';
create index on public.shared_whiteboards (owner_id);

create table public.whiteboard_strokes (
  id uuid primary key default gen_random_uuid(),
  whiteboard_id uuid not null references public.shared_whiteboards on delete cascade,
  drawer_id uuid not null default auth.uid() references public.users on delete cascade,
  -- x, y, x, y, …: up to 900 points, in whole numbers from 0 to 1000.
  path jsonb not null default '[0, 0]' check (
    public.json_fits(path, 12000) and path::text ~ '^\[(\d{1,3}|1000)(, (\d{1,3}|1000))*\]$'
    and jsonb_array_length(path) <= 1800 and jsonb_array_length(path) % 2 = 0
  ),
  color text check (color ~ '^#[0-9A-Fa-f]{6}$'),
  width integer not null default 6 check (width in (3, 6, 12)),
  drawn_at timestamptz not null default clock_timestamp()
);
comment on table public.whiteboard_strokes is 'One line on a whiteboard.';
create index on public.whiteboard_strokes (whiteboard_id, drawn_at);
create index on public.whiteboard_strokes (drawer_id);

-- Rules

create function public.my_documents() returns table (document_id uuid, role text)
language sql stable security definer set search_path = ''
as $$
  select id, 'owner' from public.live_documents where owner_id = auth.uid()
  union all
  select c.document_id, c.permission from public.live_doc_collaborators c
  join public.live_documents d on d.id = c.document_id
  where c.user_id = auth.uid() and not public.are_blocked(c.user_id, d.owner_id)
$$;
comment on function public.my_documents() is 'The documents that the caller may open, as owner, to edit or to view.';
grant execute on function public.my_documents() to authenticated;

create function public.my_whiteboards() returns table (whiteboard_id uuid, role text)
language sql stable security definer set search_path = ''
as $$ select b.id, d.role from public.shared_whiteboards b join public.my_documents() d using (document_id) $$;
grant execute on function public.my_whiteboards() to authenticated;

alter table public.live_documents enable row level security;
alter table public.live_doc_collaborators enable row level security;
alter table public.live_doc_revisions enable row level security;
alter table public.shared_whiteboards enable row level security;
alter table public.whiteboard_strokes enable row level security;

grant select, delete, insert (id, owner_id, title, body_md) on public.live_documents to authenticated;
create policy "own" on public.live_documents to authenticated
  using (owner_id = (select auth.uid())) with check (owner_id = (select auth.uid()));
create policy "its people read" on public.live_documents for select to authenticated
  using (id in (select document_id from public.my_documents()));

grant select, delete, insert (document_id, user_id, permission), update (permission)
  on public.live_doc_collaborators to authenticated;
create policy "the owner decides" on public.live_doc_collaborators to authenticated
  using (document_id in (select document_id from public.my_documents() where role = 'owner'))
  with check (
    document_id in (select document_id from public.my_documents() where role = 'owner')
    and user_id <> (select auth.uid())
  );
create policy "its people read" on public.live_doc_collaborators for select to authenticated
  using (document_id in (select document_id from public.my_documents()));
create policy "leave" on public.live_doc_collaborators for delete to authenticated
  using (user_id = (select auth.uid()));

grant select on public.live_doc_revisions to authenticated;
create policy "its people read" on public.live_doc_revisions for select to authenticated
  using (document_id in (select document_id from public.my_documents()));

grant select, insert (owner_id, document_id, title) on public.shared_whiteboards to authenticated;
create policy "its people read" on public.shared_whiteboards for select to authenticated
  using (document_id in (select document_id from public.my_documents()));
create policy "editors start it" on public.shared_whiteboards for insert to authenticated
  with check (
    owner_id = (select auth.uid())
    and document_id in (select document_id from public.my_documents() where role <> 'view')
  );

grant select, delete, insert (id, whiteboard_id, drawer_id, path, color, width)
  on public.whiteboard_strokes to authenticated;
create policy "its people watch" on public.whiteboard_strokes for select to authenticated
  using (whiteboard_id in (select whiteboard_id from public.my_whiteboards()));
create policy "editors draw" on public.whiteboard_strokes for insert to authenticated
  with check (
    drawer_id = (select auth.uid())
    and whiteboard_id in (select whiteboard_id from public.my_whiteboards() where role <> 'view')
  );
create policy "editors undo own lines, the owner clears" on public.whiteboard_strokes for delete to authenticated
  using (
    whiteboard_id in (select whiteboard_id from public.my_whiteboards() where role = 'owner')
    or drawer_id = (select auth.uid())
      and whiteboard_id in (select whiteboard_id from public.my_whiteboards() where role = 'edit')
  );

-- Functions

create function public.save_live_doc(
  p_doc uuid, p_title text, p_body text,
  p_base timestamptz default null, p_restored_from uuid default null, p_force boolean default false
) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  doc public.live_documents;
  outcome text := 'conflict';
begin
  select * into doc from public.live_documents
    where id = p_doc and id in (select document_id from public.my_documents() where role <> 'view') for update;
  if doc.id is null then
    raise exception 'This document was deleted, or you can no longer edit it.' using errcode = 'insufficient_privilege';
  end if;
  if char_length(p_body) > 100000 then
    raise exception 'A document holds up to 100,000 characters.' using errcode = 'check_violation';
  end if;
  -- Whoever names no base can't have seen what they would overwrite.
  if p_force or p_base = doc.updated_at then
    update public.live_documents set
      title = coalesce(nullif(left(btrim(p_title, E' \t\r\n'), 200), ''), 'Untitled'),
      body_md = coalesce(p_body, ''),
      last_edited_by = auth.uid(),
      -- A whole millisecond later at least: phones compare no finer.
      updated_at = greatest(clock_timestamp(), updated_at + interval '1 millisecond')
    where id = p_doc returning * into doc;
    insert into public.live_doc_revisions (document_id, editor_id, patch, created_at) values (
      p_doc, auth.uid(),
      jsonb_build_object('title', doc.title, 'body', doc.body_md, 'restored_from', p_restored_from), doc.updated_at
    );
    delete from public.live_doc_revisions where id in (
      select id from public.live_doc_revisions where document_id = p_doc order by created_at desc offset 500
    );
    outcome := 'saved';
  end if;
  return jsonb_build_object('status', outcome, 'updated_at', doc.updated_at, 'title', doc.title,
    'body', doc.body_md, 'last_edited_by', doc.last_edited_by);
end $$;
comment on function public.save_live_doc(uuid, text, text, timestamptz, uuid, boolean) is
  'Stores a text that began from the newest version; else answers "conflict" with that version.';
grant execute on function public.save_live_doc(uuid, text, text, timestamptz, uuid, boolean) to authenticated;

-- Triggers

create function public.refuse_sharing_across_block() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if public.are_blocked(auth.uid(), (to_jsonb(new) ->> tg_argv[0])::uuid) then
    raise exception 'You can''t add this person.' using errcode = 'insufficient_privilege';
  end if;
  return null;
end $$;
comment on function public.refuse_sharing_across_block() is
  'Nothing is put before somebody who blocked the caller, or whom the caller blocked. Takes the column that names them.';
create trigger refuse_sharing_across_block after insert on public.live_doc_collaborators
  for each row execute function public.refuse_sharing_across_block('user_id');

create function public.refuse_thousands() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  parent uuid;
  held integer;
begin
  for parent in execute format('select distinct %I from added order by 1', tg_argv[0]) loop
    perform pg_advisory_xact_lock(hashtext(tg_table_name), hashtext(parent::text));
    execute format('select count(*) from public.%I where %I = $1', tg_table_name, tg_argv[0]) into held using parent;
    if held > tg_argv[1]::integer then
      raise exception '%', tg_argv[2] using errcode = 'check_violation';
    end if;
  end loop;
  return null;
end $$;
comment on function public.refuse_thousands() is
  'As refuse_too_many, but once a statement: counting thousands of rows for each new one would stall the server.';
create trigger refuse_thousands after insert on public.whiteboard_strokes referencing new table as added
  for each statement
  execute function public.refuse_thousands('whiteboard_id', 5000, 'This whiteboard is full. Undo lines, or clear it.');

alter publication supabase_realtime add table public.live_documents, public.whiteboard_strokes;

create trigger pace_offers after insert on public.live_doc_collaborators
  for each row execute function public.pace_offers('user_id');
