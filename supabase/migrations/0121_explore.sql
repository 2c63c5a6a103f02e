-- Explore: the channels, communities and events that are open to everybody, by what goes on in them and by whom they suit.

create function public.open_places(p_since timestamptz)
returns table (
  kind text, id uuid, title text, avatar_url text, starts_at timestamptz,
  -- What it says about itself; whether the caller is in it, and in something like it.
  words text, joined boolean, familiar boolean,
  members integer, recent_joins integer, recent_posts integer
)
-- In plpgsql, which looks for its tables when it runs: events come in a later file.
language plpgsql stable security definer set search_path = ''
as $$
#variable_conflict use_column
begin
  return query
    select place.kind, place.id, place.title, place.avatar_url, place.starts_at, place.words,
      coalesce(place.joined, false), coalesce(place.familiar, false),
      place.members::integer, place.joins::integer, place.posts::integer
    from (
      select 'channel' as kind, c.id, c.name::text as title, c.avatar_url::text, null::timestamptz as starts_at,
        concat_ws(' ', c.name, c.description, c.category) as words, c.created_by as owner_id, people.*,
        c.category in (
          select mine.category from public.conversations mine
          where mine.id in (select conversation_id from public.my_conversations())
        ) as familiar,
        (select count(*) from public.messages m where m.conversation_id = c.id and m.created_at > p_since and not m.is_system) as posts
      from public.conversations c cross join lateral (
        select public.shown_member_count(c) as members, count(*) filter (where m.joined_at > p_since) as joins, bool_or(m.user_id = auth.uid()) as joined
        from public.conv_members m where m.conversation_id = c.id
      ) people
      where c.is_public and c.type = 'channel' and public.is_open_to_all(c) and not public.banned_from(c.id, auth.uid())
      union all
      select 'community', c.id, c.name, c.avatar_url, null, concat_ws(' ', c.name, c.description), c.owner_id, people.*,
        exists (
          select from public.community_channels link join public.my_conversations() using (conversation_id)
          where link.community_id = c.id
        ),
        (select count(*) from public.community_announcements a where a.community_id = c.id and a.created_at > p_since)
      from public.communities c cross join lateral (
        select count(*), count(*) filter (where m.joined_at > p_since), bool_or(m.user_id = auth.uid())
        from public.community_members m where m.community_id = c.id
      ) people
      where c.is_public
      union all
      select 'event', e.id, e.title, e.cover_image_url, e.starts_at, concat_ws(' ', e.title, e.description), e.creator_id, people.*,
        exists (
          select from public.event_attendees a join public.events other on other.id = a.event_id
          where a.user_id = auth.uid() and a.rsvp = 'yes' and other.creator_id = e.creator_id
        ),
        0
      from public.events e cross join lateral (
        select count(*) filter (where a.rsvp <> 'no'), count(*) filter (where a.rsvp <> 'no' and a.responded_at > p_since),
          bool_or(a.user_id = auth.uid()) or e.creator_id = auth.uid()
        from public.event_attendees a where a.event_id = e.id
      ) people
      where e.conversation_id is null and coalesce(e.ends_at, e.starts_at) > now()
    ) place
    left join public.users owner on owner.id = place.owner_id
    where not coalesce(owner.exclude_from_indexing, false) and not public.are_blocked(place.owner_id, auth.uid());
end $$;

create function public.discover_trending(p_days integer default 3, p_limit integer default 10)
returns table (
  kind text, id uuid, title text, avatar_url text, recent_joins integer, recent_posts integer, starts_at timestamptz,
  joined boolean
)
language sql stable security definer set search_path = '' rows 10
as $$
  select kind, id, title, avatar_url, recent_joins, recent_posts, starts_at, joined
  from public.open_places(now() - make_interval(days => greatest(least(p_days, 30), 0)))
  where recent_joins + recent_posts > 0
  order by recent_joins * 3 + recent_posts desc, id
  limit least(p_limit, 50);
$$;
grant execute on function public.discover_trending(integer, integer) to authenticated;

create function public.discover_for_you(p_limit integer default 10)
returns table (
  kind text, id uuid, title text, avatar_url text, reason text, matched text[], members integer, starts_at timestamptz
)
language sql stable security definer set search_path = '' rows 10
as $$
  select place.kind, place.id, place.title, place.avatar_url,
    case when fit.interests is not null then 'interest' when fit.by_history then 'history' else 'other' end,
    fit.interests, place.members, place.starts_at
  from public.users me cross join public.open_places('infinity') place
  cross join lateral (
    -- An interest counts at the beginning of a word: who likes art isn't after every party.
    select array_agg(i::text) as interests, me.personalize_with_history and place.familiar as by_history
    from unnest(me.interests) i where i <> '' and position(' ' || lower(i) in ' ' || lower(place.words)) > 0
  ) fit
  where me.id = auth.uid() and not place.joined
  order by cardinality(fit.interests) desc nulls last, fit.by_history desc, place.members desc nulls last, place.id
  limit least(p_limit, 50);
$$;
grant execute on function public.discover_for_you(integer) to authenticated;
