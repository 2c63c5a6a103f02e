-- Live events and files don't pass check_request, so their tables ask themselves whether a person may be here:
-- a suspended account, a sign-in that still owes its second factor and a device signed out elsewhere hear nothing.

do $$
declare
  live record;
begin
  -- user_sessions stays open: it is where a device learns that it was signed out.
  for live in
    select schemaname, tablename from pg_publication_tables
    where pubname = 'supabase_realtime' and schemaname = 'public' and tablename <> 'user_sessions'
  loop
    execute format(
      'create policy "only people who may be here" on %I.%I as restrictive for select to authenticated
        using ((select public.may_enter()))', live.schemaname, live.tablename);
  end loop;
end $$;

-- The few requests that check_request lets through for everybody could embed other tables, by way of this one.
create policy "only people who may be here" on public.users as restrictive for select to authenticated
  using ((select public.may_enter()));
create policy "only people who may be here" on storage.objects as restrictive to authenticated
  using ((select public.may_enter())) with check ((select public.may_enter()));
create policy "only people who may be here" on realtime.messages as restrictive to authenticated
  using ((select public.may_enter())) with check ((select public.may_enter()));

-- A file goes with the last row that names it, so every column that can hold its address is counted.
do $$
declare
  named record;
begin
  for named in
    select c.oid::regclass as relation,
      string_agg(quote_literal(a.attname), ', ') as names,
      string_agg(format('new.%I is not null', a.attname), ' or ') as names_one,
      string_agg(format('old.%I is not null', a.attname), ' or ') as named_one,
      string_agg(format('new.%1$I is distinct from old.%1$I', a.attname), ' or ') as names_another
    from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r' and (
      a.atttypid in ('public.media_address'::regtype, 'public.web_address'::regtype)
      or exists (
        select from pg_constraint k
        where k.conrelid = c.oid and k.conkey = array[a.attnum] and pg_get_constraintdef(k.oid) like '%media_address%'
      )
    )
    group by c.oid
  loop
    execute format(
      'create trigger count_files_named after insert on %1$s for each row when (%3$s)
        execute function public.count_named_files(%2$s);
      create trigger count_files_changed after update on %1$s for each row when (%4$s)
        execute function public.count_named_files(%2$s);
      create trigger count_files_dropped after delete on %1$s for each row when (%5$s)
        execute function public.count_named_files(%2$s)',
      named.relation, named.names, named.names_one, named.names_another, named.named_one);
  end loop;
end $$;

-- Nobody fills the disk: whatever a person's requests add to any table counts towards their day's allowance.
do $$
declare
  filled record;
begin
  for filled in
    select c.oid::regclass as relation, exists (
      select from pg_attribute a join pg_type t on t.oid = a.atttypid
      where a.attrelid = c.oid and has_column_privilege('authenticated', c.oid, a.attnum, 'update')
        and (t.typname in ('note_text', 'long_text', 'web_address', 'text', 'jsonb') or t.typcategory = 'A')
    ) as rows_grow
    from pg_class c
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r' and c.relname not in (
      -- The backend's own books, and what it passes on to all members of a chat.
      'daily_uses', 'named_files', 'unnamed_uploads', 'file_removals', 'live_events', 'pushes', 'notification_log',
      -- Protecting oneself is never refused. These have limits of their own.
      'blocks', 'reports', 'dsar_requests'
    )
  loop
    execute format('create trigger refuse_slow_write before insert or update on %s for each row
      when (clock_timestamp() > statement_timestamp() + interval ''10 seconds'')
      execute function public.refuse_slow_write()', filled.relation);
    execute format('create trigger count_bytes_added after insert on %s referencing new table as added
      for each statement execute function public.count_bytes_written()', filled.relation);
    if filled.rows_grow then
      execute format('create trigger count_bytes_grown after update on %s
        referencing old table as replaced new table as added
        for each statement execute function public.count_bytes_written()', filled.relation);
    end if;
  end loop;
end $$;

-- An upload stays once any row has named it: in a text, a list or JSON too.
do $$
declare
  holder record;
begin
  for holder in
    select c.oid::regclass as relation, string_agg(quote_ident(a.attname), ', ') as columns,
      string_agg(format('new.%I', a.attname), ', ') as texts
    from pg_class c
    join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped and a.attgenerated = ''
    join pg_type t on t.oid = a.atttypid and (t.typcategory in ('S', 'A') or t.typname in ('json', 'jsonb'))
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r' and c.relname not in (
      'daily_uses', 'named_files', 'unnamed_uploads', 'file_removals', 'live_events', 'pushes', 'link_previews'
    )
    group by c.oid
  loop
    execute format(
      'create trigger keep_named_uploads after insert or update of %s on %s for each row
        when (strpos(row(%s)::text, %L) > 0) execute function public.keep_named_uploads()',
      holder.columns, holder.relation, holder.texts,
      case when holder.relation = 'public.view_once_media'::regclass then 'view-once:' else '/chat-media/' end);
  end loop;
end $$;

-- Nobody can name the id of another person's row: not to learn that it exists, and not, once it is deleted, to
-- inherit the links that point to it.
do $$
declare
  relation regclass;
begin
  for relation in
    select adrelid from pg_attrdef where pg_get_expr(adbin, adrelid) in ('new_id()', 'public.new_id()')
  loop
    execute format('create policy "an id of one''s own making" on %s as restrictive for insert to authenticated
      with check (right(id::text, 12) = right((select auth.uid())::text, 12))', relation);
  end loop;
end $$;

-- What repeats is written by a job, in nobody's name: so there is an end to how much of it one person sets up.
create trigger refuse_thousands after insert on public.scheduled_messages referencing new table as added
  for each statement
  execute function public.refuse_thousands('sender_id', 1000, 'You can have up to 1,000 scheduled messages.');
create trigger refuse_thousands after insert on public.recurring_reminders referencing new table as added
  for each statement
  execute function public.refuse_thousands('user_id', 1000, 'You can have up to 1,000 recurring reminders.');
