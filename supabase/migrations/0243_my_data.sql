-- "Download my data". A person's rows are found by the keys between the tables, so a new table is part of it without
-- being named here. They are read with the person's own rights: the file tells nothing that the app couldn't.

create function public.exported_columns(p_table regclass) returns text
language sql stable set search_path = ''
as $$
  select string_agg(quote_ident(attname), ', ' order by attnum)
  from pg_attribute
  where attrelid = p_table and attnum > 0 and not attisdropped
    and has_column_privilege('authenticated', p_table, attnum, 'select')
    -- The file gets handed around: nothing in it may open a door.
    and attname !~ '(^|_)(token|secret|hash|password|salt|pin|api_key|stream_key|(invite|join|access)_code|(ics|poll|webhook)_url)$'
    -- Messages come by another way, which heeds locks and protection.
    and attname <> 'last_message_preview';
$$;

create function public.own_rows_condition(p_table regclass, p_depth integer default 3) returns text
language plpgsql stable set search_path = ''
as $$
declare
  link record;
  of_parent text;
  direct text[];
  inherited text[];
begin
  for link in
    select own.attname as own, k.confrelid::regclass as parent, theirs.attname as theirs,
      k.confrelid = 'public.users'::regclass as is_person,
      k.confdeltype = 'c' and has_column_privilege('authenticated', k.confrelid, theirs.attnum, 'select') as is_part
    from pg_constraint k
    join pg_attribute own on own.attrelid = k.conrelid and own.attnum = k.conkey[1]
    join pg_attribute theirs on theirs.attrelid = k.confrelid and theirs.attnum = k.confkey[1]
    where k.conrelid = p_table and k.contype = 'f' and k.confrelid <> p_table
      and has_column_privilege('authenticated', p_table, own.attnum, 'select')
      -- Being blocked is the other person's business.
      and own.attname <> 'blocked_id'
  loop
    if link.is_person then
      direct := direct || format('%I = $1', link.own);
    elsif link.is_part and p_depth > 0 then
      of_parent := public.own_rows_condition(link.parent, p_depth - 1);
      if of_parent is not null then
        inherited := inherited || format('%I in (select %I from %s where %s)', link.own, link.theirs, link.parent, of_parent);
      end if;
    end if;
  end loop;
  return array_to_string(coalesce(direct, inherited), ' or ');
end $$;
comment on function public.own_rows_condition(regclass, integer) is
  'Chooses the rows that name the person $1; in a table that names nobody, the parts of such rows.';

create function public.my_unsigned_rows() returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  hidden record;
  found_rows jsonb;
  everything jsonb := '{}';
begin
  for hidden in
    select c.oid::regclass as source, c.relname, a.attname, public.exported_columns(c.oid) as columns
    from pg_constraint k
    join pg_class c on c.oid = k.conrelid and c.relnamespace = 'public'::regnamespace
    join pg_attribute a on a.attrelid = c.oid and a.attnum = k.conkey[1]
    where k.contype = 'f' and k.confrelid = 'public.users'::regclass
      and a.attname in ('user_id', 'author_id', 'sender_id', 'asker_id', 'voter_id', 'respondent_id', 'donor_id')
      and not has_column_privilege('authenticated', c.oid, a.attnum, 'select')
  loop
    continue when hidden.columns is null;
    execute format('select jsonb_agg(r) from (select %s from %s where %I = $1) r', hidden.columns, hidden.source, hidden.attname)
      into found_rows using auth.uid();
    continue when found_rows is null;
    everything := everything || jsonb_build_object(hidden.relname || '_unsigned', found_rows);
  end loop;
  return everything;
end $$;
comment on function public.my_unsigned_rows() is 'What the caller wrote where nobody may read who did.';

create function public.my_data() returns jsonb
language plpgsql stable set search_path = ''
as $$
declare
  source record;
  found_rows jsonb;
  everything jsonb := public.my_unsigned_rows();
begin
  for source in
    select c.oid::regclass as name, c.relname, public.exported_columns(c.oid) as columns,
      -- A view named "my_…" holds the private side of the caller's rows.
      case when c.relkind = 'v' then 'true' else public.own_rows_condition(c.oid) end as condition
    from pg_class c
    where c.relnamespace = 'public'::regnamespace and (c.relkind = 'r' or c.relkind = 'v' and c.relname like 'my\_%')
      -- The app reads these by itself: the profile, and the messages in pages.
      and c.relname not in ('users', 'my_user', 'messages')
  loop
    continue when source.columns is null or source.condition is null;
    if source.columns ~ '(^|, )conversation_id(,|$)' then
      -- Nothing of a chat behind a PIN.
      source.condition := format('(%s) and (conversation_id in (select p.conversation_id from public.user_pin_codes p)) is not true', source.condition);
    end if;
    execute format('select jsonb_agg(r) from (select %s from %s where %s) r', source.columns, source.name, source.condition)
      into found_rows using auth.uid();
    continue when found_rows is null;
    everything := everything || jsonb_build_object(source.relname, found_rows);
  end loop;
  return everything;
end $$;
comment on function public.my_data() is 'The caller''s rows of every area, by table.';

grant execute on function public.exported_columns(regclass), public.own_rows_condition(regclass, integer),
  public.my_unsigned_rows(), public.my_data() to authenticated;
