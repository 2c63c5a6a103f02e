-- Searching all of one's messages.
--
-- The index of texts is quick for a rare word and slow for a common one, whose hits it can't put in order. So a search
-- reads the newest messages first, where a common word has a page of hits, and asks that index only for the rest.

create function public.is_searchable(m public.messages) returns boolean
language sql stable set search_path = ''
as $$
  select not m.view_once and not m.is_system and not m.is_secret and not m.is_exclusive
    and (m.media_type is null or m.media_type not in ('call', 'location', 'contact', 'audio'))
    and (m.expires_at is null or m.expires_at > now())
    and (m.delayed_until is null or m.delayed_until <= now() or m.sender_id = auth.uid())
    and not exists (select from public.message_hides h where h.user_id = auth.uid() and h.message_id = m.id)
$$;

create function public.recent_stretch(p_chats uuid[], p_before timestamptz, p_depth integer) returns timestamptz
-- The planner takes every chat for one of middling length, and would read a long one whole.
language sql stable set search_path = '' set enable_bitmapscan = off set enable_seqscan = off
as $$
  with ranked as (
    select chat, newest.created_at, row_number() over (order by newest.created_at desc) as place
    from unnest(p_chats) chat cross join lateral (
      select created_at from public.messages where conversation_id = chat and created_at < p_before
      order by created_at desc limit 1
    ) newest
  )
  select coalesce(max((
    select m.created_at from public.messages m where m.conversation_id = chat and m.created_at < p_before
    order by m.created_at desc offset p_depth / place limit 1
  )), '-infinity')
  from ranked
$$;
comment on function public.recent_stretch(uuid[], timestamptz, integer) is
  'A time after which these chats have few messages: the latest chat so many, the next half as many, and so on. '
  '-infinity when they have no more than that.';

create function public.pairs_of(p_text text) returns text[]
language sql immutable strict set search_path = ''
as $$
  select array(
    select one || other from unnest(characters, characters[2:]) pair (one, other) where other is not null
    union all select one from unnest(characters) one where one !~ '[a-z0-9 ]'
  ) || case when char_length(p_text) > 2000 then '{""}'::text[] end
  from string_to_array(lower(left(p_text, 2000)), null) characters
$$;
comment on function public.pairs_of(text) is
  'The neighbouring characters of a text, and its signs by themselves. An empty one says that the text goes on.';
-- Whoever writes a message fills the index.
grant execute on function public.pairs_of(text) to authenticated;

-- The index of texts knows threes of letters and digits, and so nothing of "ok", "北京" or "?!".
create index messages_pairs on public.messages using gin ((public.pairs_of(content) collate "C"));

-- Not a pattern for ilike, which starts over at each letter: "aaa…ab" would read a text of a's a hundred times.
create function public.expression_for(p_words text) returns text
language sql immutable set search_path = ''
as $$ select replace(regexp_replace(lower(p_words), '[][\\^$.|?*+(){}]', '\\\&', 'g'), 'i', '[iİ]') $$;
comment on function public.expression_for(text) is 'A regular expression for ~* that finds these words as they stand.';

create function public.messages_fitting(p_chats uuid[], p_words text, p_before timestamptz)
returns table (id uuid, created_at timestamptz)
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan
as $$
declare
  expression constant text := public.expression_for(p_words);
  pairs constant text[] := public.pairs_of(p_words);
begin
  -- For an expression the index of texts knows only the letters up to U+07FF: no Chinese, say.
  if regexp_replace(p_words, '[^\u0001-\u07ff]', ' ', 'g') ~ '[[:alnum:]]{3}' or pairs = '{}' then
    return query select m.id, m.created_at::timestamptz from public.messages m
      where m.content ~* expression and m.conversation_id = any (p_chats) and m.created_at < p_before;
  else
    return query select m.id, m.created_at::timestamptz from public.messages m
      where (public.pairs_of(m.content) collate "C" @> pairs or public.pairs_of(m.content) collate "C" @> '{""}')
        and m.content ~* expression and m.conversation_id = any (p_chats) and m.created_at < p_before;
  end if;
end $$;
comment on function public.messages_fitting(uuid[], text, timestamptz) is 'All messages of these chats that hold these words, by index.';

create function public.find_messages(p_chats uuid[], p_words text, p_before timestamptz, p_count integer) returns uuid[]
language plpgsql stable set search_path = '' set plan_cache_mode = force_custom_plan
as $$
declare
  expression constant text := public.expression_for(p_words);
  hits uuid[] := '{}';
  depth integer;
  since timestamptz;
  until timestamptz := p_before;
begin
  foreach depth in array '{300, 4000}'::integer[] loop
    since := public.recent_stretch(p_chats, until, depth);
    hits := hits || array(
      select (recent.m).id from unnest(p_chats) chat cross join lateral (
        -- The offset keeps the planner from turning to the index of texts.
        select m, m.content, m.created_at from public.messages m
        where m.conversation_id = chat and m.created_at >= since and m.created_at < until offset 0
      ) recent
      where recent.content ~* expression and public.is_searchable(recent.m)
      order by recent.created_at desc limit p_count - cardinality(hits)
    );
    if cardinality(hits) >= p_count or since = '-infinity' then
      return hits;
    end if;
    until := since;
  end loop;
  return hits || array(
    select older.id from (
      select m.id from public.messages_fitting(p_chats, p_words, until) m order by m.created_at desc offset 0
    ) older
    where (select public.is_searchable(m) from public.messages m where m.id = older.id)
    limit p_count - cardinality(hits)
  );
end $$;
comment on function public.find_messages(uuid[], text, timestamptz, integer) is 'The newest messages of these chats that hold these words.';

create function public.search_my_messages(
  q text,
  kind text default null,
  before timestamptz default null,
  lim integer default 30
) returns table (
  id uuid,
  conversation_id uuid,
  conv_type text,
  chat_title text,
  sender_id uuid,
  sender_name text,
  other_user_id uuid,
  content text,
  created_at timestamptz
)
language sql stable security definer set search_path = '' rows 30
as $$
  select x.id, x.conversation_id, c.type,
    case c.type
      when 'saved' then 'Saved Messages'
      when 'dm' then coalesce(partner.name, 'Member')
      else coalesce(c.name, initcap(c.type))
    end,
    x.sender_id, (select public.name_for(auth.uid(), s) from public.users s where s.id = x.sender_id),
    partner.id, x.content, x.created_at
  from unnest(case when btrim(q) <> '' then public.find_messages(
    array(
      select c.id from public.my_conversations() mine join public.conversations c on c.id = mine.conversation_id
      where (kind is null or c.type = kind)
        -- What stands in a locked chat shows only behind its PIN.
        and not exists (select from public.user_pin_codes l where l.user_id = auth.uid() and l.conversation_id = c.id)
    ),
    left(btrim(q), 100), coalesce(before, 'infinity'), greatest(least(lim, 100), 0)
  ) end) hit
  join public.messages x on x.id = hit
  join public.conversations c on c.id = x.conversation_id
  left join lateral (
    select u.id, public.name_for(auth.uid(), u) as name
    from public.conv_members m join public.users u on u.id = m.user_id
    where c.type = 'dm' and m.conversation_id = c.id and m.user_id <> auth.uid() limit 1
  ) partner on true
  order by x.created_at desc
$$;
grant execute on function public.search_my_messages(text, text, timestamptz, integer) to authenticated;
