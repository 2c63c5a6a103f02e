-- "Download my data". A person's rows are found by the keys between the tables, so a new table is part of it without
-- being named here. They are read with the person's own rights; only what those don't reach is named, in my_sealed_rows.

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

create function public.readable_keys(p_table regclass)
returns table (own text, parent regclass, theirs text, is_part boolean)
language sql stable set search_path = ''
as $$
  select string_agg(quote_ident(own.attname), ', ' order by pair.place), k.confrelid::regclass,
    string_agg(quote_ident(theirs.attname), ', ' order by pair.place), k.confdeltype = 'c'
  from pg_constraint k
  cross join unnest(k.conkey, k.confkey) with ordinality as pair (own, theirs, place)
  join pg_attribute own on own.attrelid = k.conrelid and own.attnum = pair.own
  join pg_attribute theirs on theirs.attrelid = k.confrelid and theirs.attnum = pair.theirs
  where k.conrelid = p_table and k.contype = 'f' and k.confrelid <> p_table
  group by k.oid, k.confrelid, k.confdeltype
  having bool_and(has_column_privilege('authenticated', p_table, own.attnum, 'select')
    and has_column_privilege('authenticated', k.confrelid, theirs.attnum, 'select'));
$$;
comment on function public.readable_keys(regclass) is
  'The foreign keys of a table that people can follow. A part is deleted with its parent.';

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
    select * from public.readable_keys(p_table)
    -- Being blocked is the other person's business, and a row stays theirs when one only dealt with it.
    where own not in ('blocked_id', 'decided_by', 'invited_by', 'closed_by', 'last_edited_by')
  loop
    if link.parent = 'public.users'::regclass then
      direct := direct || format('%s = $1', link.own);
    -- What is in a chat doesn't belong to its founder.
    elsif link.is_part and p_depth > 0 and link.parent <> 'public.conversations'::regclass then
      of_parent := public.own_rows_condition(link.parent, least(p_depth, 3) - 1);
      if of_parent is not null then
        inherited := inherited || format('(%s) in (select %s from %s where %s)', link.own, link.theirs, link.parent, of_parent);
      end if;
    end if;
  end loop;
  return array_to_string(coalesce(direct, inherited), ' or ');
end $$;
comment on function public.own_rows_condition(regclass, integer) is
  'Chooses the rows that name the person $1; in a table that names nobody, the parts of such rows.';

create function public.locked_rows_condition(p_table regclass, p_depth integer default 2) returns text
language plpgsql stable set search_path = ''
as $$
begin
  if public.exported_columns(p_table) ~ '(^|, )conversation_id(,|$)' then
    return 'conversation_id in (select p.conversation_id from public.user_pin_codes p)';
  elsif p_depth <= 0 then
    return null;
  end if;
  return (
    select string_agg('(' || k.own || ') in (select ' || k.theirs || ' from ' || k.parent::text || ' where '
      || public.locked_rows_condition(k.parent, least(p_depth, 2) - 1) || ')', ' or ')
    from public.readable_keys(p_table) k
    where k.parent <> 'public.users'::regclass and (k.is_part or k.parent = 'public.messages'::regclass)
  );
end $$;
comment on function public.locked_rows_condition(regclass, integer) is
  'Chooses the rows of chats that the caller keeps behind a PIN, and the parts of such rows.';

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

create function public.my_sealed_rows() returns jsonb
language sql stable security definer set search_path = ''
as $$
  with locked as (
    select conversation_id from public.user_pin_codes where user_id = auth.uid()
  ), out_of_sight as (
    -- A chat that one is in comes with its messages by another way.
    select conversation_id from locked
    union select conversation_id from public.conv_members where user_id = auth.uid()
  )
  select jsonb_build_object(
    'account', (select to_jsonb(r) from (
      select email, phone, created_at, last_sign_in_at from auth.users where id = auth.uid()) r),
    'terms_acceptances', (select jsonb_agg(r) from public.terms_acceptances r where user_id = auth.uid()),
    'wellness_consents', (select jsonb_agg(r) from public.wellness_consents r where user_id = auth.uid()),
    'nearby_areas', (select jsonb_agg(r) from public.nearby_areas r where user_id = auth.uid()),
    'user_contacts', (select jsonb_agg(r) from (
      select contact_id, created_at from public.user_contacts where user_id = auth.uid()) r),
    'profile_boosts', (select jsonb_agg(r) from public.profile_boosts r where user_id = auth.uid()),
    'stream_unlocks', (select jsonb_agg(r) from public.stream_unlocks r where user_id = auth.uid()),
    'view_once_openings', (select jsonb_agg(r) from public.view_once_openings r where user_id = auth.uid()),
    'ad_viewers', (select jsonb_agg(r) from public.ad_viewers r where user_id = auth.uid()),
    'ai_usage', (select jsonb_agg(r) from public.ai_usage r where user_id = auth.uid()),
    'games', (select jsonb_agg(r) from public.games r where created_by = auth.uid()),
    -- Who gave may be hiding from the one who got it.
    'gift_sends', (select jsonb_agg(r) from (
      select recipient_id, gift_id, coins, note, created_at from public.gift_sends
      where auth.uid() in (sender_id, recipient_id)) r),
    'form_anonymous_responders', (select jsonb_agg(r) from public.form_anonymous_responders r where user_id = auth.uid()),
    'form_responses', (select jsonb_agg(r) from (
      select form_id, submitted_at, (
        select jsonb_agg(jsonb_build_object('question', q.prompt, 'answer', coalesce(to_jsonb(a.answer_multi), to_jsonb(a.answer)))
          order by q.position)
        from public.form_response_answers a join public.form_questions q on q.id = a.question_id
        where a.response_id = response.id
      ) as answers
      from public.form_responses response where responder_id = auth.uid()) r),
    'conv_audit_log', (select jsonb_agg(r) from (
      select conversation_id, at, action from public.conv_audit_log
      where actor_id = auth.uid() and conversation_id not in (table locked)) r),
    'checklist_items', (select jsonb_agg(r) from (
      select i.checklist_id, i.text, i.done_at from public.checklist_items i join public.checklists c on c.id = i.checklist_id
      where auth.uid() in (c.creator_id, i.done_by) and c.conversation_id not in (table locked)) r),
    'paid_posts', (select jsonb_agg(post) from public.paid_posts post join public.messages m on m.id = post.message_id
      where m.sender_id = auth.uid() and m.conversation_id not in (table locked)),
    'messages_in_former_chats', (select jsonb_agg(r) from (
      select id, conversation_id, content, media_type, media_name, created_at, edited_at from public.messages
      where sender_id = auth.uid() and not is_system and conversation_id not in (table out_of_sight)
        and (expires_at is null or expires_at > now())
      order by created_at) r),
    'reactions_in_former_chats', (select jsonb_agg(r) from (
      select message_id, emoji, created_at from public.reactions
      where user_id = auth.uid() and conversation_id not in (table out_of_sight)) r),
    'polls_in_former_chats', (select jsonb_agg(r) from (
      select id, question from public.polls
      where creator_id = auth.uid() and conversation_id not in (table out_of_sight)) r),
    'wiki_page_comments_in_former_chats', (select jsonb_agg(c)
      from public.wiki_page_comments c join public.wiki_pages page on page.id = c.page_id
      where c.user_id = auth.uid() and page.conversation_id not in (table out_of_sight)),
    'wiki_page_history_in_former_chats', (select jsonb_agg(version)
      from public.wiki_page_history version join public.wiki_pages page on page.id = version.page_id
      where version.edited_by = auth.uid() and page.conversation_id not in (table out_of_sight)),
    'poll_votes_in_former_chats', (select jsonb_agg(vote) from public.poll_votes vote join public.polls p on p.id = vote.poll_id
      where vote.user_id = auth.uid() and p.conversation_id not in (table out_of_sight))
  );
$$;
comment on function public.my_sealed_rows() is
  'What is kept of the caller in tables that people don''t read directly, and in chats that they have left.';

create function public.my_files() returns jsonb
language sql stable security definer set search_path = ''
as $$
  -- The address of a file opens it, so those of chats behind a PIN are left out.
  with locked as (
    select public.files_named(jsonb_build_object('all', concat(m, post)), '{all}')
    from public.user_pin_codes pin
    join public.messages m on m.conversation_id = pin.conversation_id
    left join public.paid_posts post on post.message_id = m.id
    where pin.user_id = auth.uid() and m.sender_id = auth.uid()
    union
    select public.files_named(to_jsonb(s), '{media_url}')
    from public.user_pin_codes pin join public.scheduled_messages s using (conversation_id)
    where pin.user_id = auth.uid()
  )
  select coalesce(jsonb_agg(jsonb_build_object('bucket', bucket_id, 'name', name, 'bytes', metadata -> 'size',
    'type', metadata -> 'mimetype', 'uploaded_at', created_at) order by created_at), '[]')
  from storage.objects
  where bucket_id = any (array(select id from storage.buckets))
    and name collate "C" > auth.uid() || '/' and name collate "C" < auth.uid() || '0' and name not in (table locked);
$$;
comment on function public.my_files() is 'What the caller has uploaded, in every bucket.';

create function public.my_data() returns jsonb
language plpgsql stable set search_path = ''
as $$
declare
  source record;
  found_rows jsonb;
  everything jsonb := public.my_unsigned_rows() || jsonb_strip_nulls(public.my_sealed_rows());
  has_locks boolean := exists (select user_id from public.user_pin_codes);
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
    execute format('select jsonb_agg(r) from (select %s from %s where (%s) and (%s) is not true) r',
      source.columns, source.name, source.condition,
      coalesce(case when has_locks then public.locked_rows_condition(source.name) end, 'false'))
      into found_rows using auth.uid();
    continue when found_rows is null;
    everything := everything || jsonb_build_object(source.relname, found_rows);
  end loop;
  return everything;
end $$;
comment on function public.my_data() is 'The caller''s rows of every area, by table.';

grant execute on function public.exported_columns(regclass), public.own_rows_condition(regclass, integer),
  public.readable_keys(regclass), public.locked_rows_condition(regclass, integer),
  public.my_unsigned_rows(), public.my_sealed_rows(), public.my_files(), public.my_data() to authenticated;
