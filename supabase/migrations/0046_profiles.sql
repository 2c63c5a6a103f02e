-- Profiles: who follows and likes whom, photos, statuses, and what each person may see of another.

-- Tables

create table public.user_follows (
  follower_id uuid not null references public.users on delete cascade,
  followee_id uuid not null references public.users on delete cascade check (followee_id <> follower_id),
  created_at timestamptz not null default clock_timestamp(),
  primary key (follower_id, followee_id)
);
comment on table public.user_follows is 'One person follows another.';
create index on public.user_follows (followee_id, created_at desc);

create table public.user_contacts (
  user_id uuid not null references public.users on delete cascade,
  contact_id uuid not null references public.users on delete cascade,
  -- Whether the member proved the number by a code. Anybody can type one, so only this opens "contacts only".
  confirmed boolean not null default true,
  created_at timestamptz not null default clock_timestamp(),
  primary key (user_id, contact_id)
);
comment on table public.user_contacts is 'A member whose number the user has in their phone. No address book is kept.';
create index on public.user_contacts (contact_id);

create table public.profile_likes (
  liker_id uuid not null references public.users on delete cascade,
  user_id uuid not null references public.users on delete cascade check (user_id <> liker_id),
  created_at timestamptz not null default clock_timestamp(),
  primary key (liker_id, user_id)
);
comment on table public.profile_likes is 'One person likes another''s profile.';
create index on public.profile_likes (user_id, created_at desc);

create table public.user_photos (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  url public.media_address not null,
  position public.quantity not null default 0,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.user_photos is 'A profile photo; the lowest position is the main one.';
create index on public.user_photos (user_id, position);

create table public.contact_notes (
  owner_id uuid not null references public.users on delete cascade,
  target_id uuid not null references public.users on delete cascade,
  note text not null check (char_length(note) between 1 and 1000),
  updated_at public.moment not null default clock_timestamp(),
  primary key (owner_id, target_id)
);
comment on table public.contact_notes is 'What somebody noted for themselves about another person.';
create index on public.contact_notes (target_id);

create table public.user_status_templates (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  name public.short_text not null,
  status public.short_text,
  emoji public.short_text,
  message public.short_text,
  duration_minutes public.quantity,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.user_status_templates is 'A status that its owner saved to set again.';
create index on public.user_status_templates (user_id);

create table public.user_presence_history (
  id bigint generated always as identity primary key,
  user_id uuid not null references public.users on delete cascade,
  changed_at timestamptz not null default clock_timestamp(),
  status public.short_text not null,
  source public.short_text
);
comment on table public.user_presence_history is 'A change of somebody''s status.';
create index on public.user_presence_history (user_id, changed_at desc);

create table public.user_streaks (
  user_id uuid primary key references public.users on delete cascade,
  current_days integer not null default 0,
  longest_days integer not null default 0,
  last_active_date date,
  updated_at timestamptz not null default clock_timestamp()
);
comment on table public.user_streaks is 'Days in a row on which somebody wrote a message.';

-- Functions: who sees what of whom

create function public.i_share_chat_with(p_user uuid) returns boolean
language sql stable security definer set search_path = ''
as $$ select public.shares_chat_with(p_user) $$;
grant execute on function public.i_share_chat_with(uuid) to authenticated;

create function public.chats_with(p_owner uuid, p_other uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (
    select from public.conv_members theirs
    join public.conv_members other using (conversation_id)
    join public.conversations c on c.id = theirs.conversation_id and c.type <> 'channel' and not public.is_open_to_all(c)
    where theirs.user_id = p_owner and other.user_id = p_other and (coalesce(theirs.added_by, p_owner) = p_owner or exists (
      select from public.messages m where m.conversation_id = theirs.conversation_id and m.sender_id = p_owner
    ))
  )
$$;
comment on function public.chats_with(uuid, uuid) is
  'They share a closed chat that the owner went into or wrote in. Anybody can put somebody into one, and anybody can '
  'walk into a channel or an open group, which says nothing.';

create function public.audiences_of(p_owner uuid) returns text[]
-- plpgsql keeps its plans, which counts when a list asks about fifty people at once.
language plpgsql stable security definer set search_path = ''
as $$
begin
  if p_owner = auth.uid() then
    return '{everyone, contacts_only, nobody}';
  end if;
  if exists (
    select from public.blocks
    where (blocker_id = p_owner and blocked_id = auth.uid()) or (blocker_id = auth.uid() and blocked_id = p_owner)
  ) then
    return '{}';
  end if;
  if public.chats_with(p_owner, auth.uid()) or public.is_contact(p_owner, auth.uid()) then
    return '{everyone, contacts_only}';
  end if;
  return '{everyone}';
end $$;
comment on function public.audiences_of(uuid) is
  'The audiences of a person that the caller belongs to: what show_photo_to and its like may say to let them see.';

create function public.may_see(p_audience text, p_owner uuid) returns boolean
language sql stable security definer set search_path = ''
as $$ select p_audience = any (public.audiences_of(p_owner)) $$;

create function public.may_know(p_person uuid, p_viewer uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select p_viewer is not null and (u.id = p_viewer or (
    not u.require_contact_match
    or public.chats_with(u.id, p_viewer)
    or exists (select from public.user_contacts where user_id = p_viewer and contact_id = u.id)
  ) and (
    not u.anonymous_in_groups
    or exists (
      select from public.conversations where dm_pair = public.dm_key(u.id, p_viewer) and created_by = u.id
    )
    or public.is_contact(u.id, p_viewer)
  ))
  from public.users u where u.id = p_person;
$$;
comment on function public.may_know(uuid, uuid) is
  'Whether somebody knows a person who hides from strangers, or is a contact of one who is anonymous in groups.';

create function public.sees_reserved_person(p_user uuid) returns boolean
language sql stable security definer set search_path = ''
as $$ select public.may_know(p_user, auth.uid()) $$;
grant execute on function public.sees_reserved_person(uuid) to authenticated;

-- A hidden person's row is missing altogether, so that every list shows them as just "Member".
drop policy "people see each other" on public.users;
create policy "people see each other" on public.users for select to authenticated using (
  id = (select auth.uid())
  or not (require_contact_match or anonymous_in_groups)
  or public.sees_reserved_person(id)
);

-- Rules

alter table public.user_follows enable row level security;
alter table public.user_contacts enable row level security;
alter table public.profile_likes enable row level security;
alter table public.user_photos enable row level security;
alter table public.contact_notes enable row level security;
alter table public.user_status_templates enable row level security;
alter table public.user_presence_history enable row level security;
alter table public.user_streaks enable row level security;

grant select, delete on public.user_follows to authenticated;
grant insert (follower_id, followee_id) on public.user_follows to authenticated;
-- Whom somebody follows, and who follows them, would tell who a hidden person is.
create policy "follows between people I can see" on public.user_follows for select to authenticated using (
  follower_id = (select auth.uid())
  or exists (select from public.users u where u.id = follower_id) and exists (select from public.users u where u.id = followee_id)
);
create policy "follow" on public.user_follows for insert to authenticated
  with check (follower_id = (select auth.uid()) and not public.are_blocked(follower_id, followee_id));
create policy "unfollow" on public.user_follows for delete to authenticated
  using (follower_id = (select auth.uid()));

grant select, delete on public.profile_likes to authenticated;
grant insert (liker_id, user_id) on public.profile_likes to authenticated;
create policy "likes between people I can see" on public.profile_likes for select to authenticated using (
  liker_id = (select auth.uid())
  or exists (select from public.users u where u.id = liker_id) and exists (select from public.users u where u.id = user_id)
);
create policy "like" on public.profile_likes for insert to authenticated
  with check (liker_id = (select auth.uid()) and not public.are_blocked(liker_id, user_id));
create policy "unlike" on public.profile_likes for delete to authenticated
  using (liker_id = (select auth.uid()));

create function public.sees_photos_of(p_user uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select public.may_see(show_photo_to, id) and public.may_know(id, auth.uid()) from public.users where id = p_user
$$;
grant execute on function public.sees_photos_of(uuid) to authenticated;

grant select, delete on public.user_photos to authenticated;
grant insert (user_id, url, position), update (position) on public.user_photos to authenticated;
create policy "photos, for whom they are" on public.user_photos for select to authenticated
  using (user_id = (select auth.uid()) or public.sees_photos_of(user_id));
create policy "add own" on public.user_photos for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "change own" on public.user_photos for update to authenticated
  using (user_id = (select auth.uid()));
create policy "remove own" on public.user_photos for delete to authenticated
  using (user_id = (select auth.uid()));

grant select, delete on public.contact_notes to authenticated;
-- A note is written over by an upsert, which names every column.
grant insert (owner_id, target_id, note, updated_at), update (owner_id, target_id, note, updated_at)
  on public.contact_notes to authenticated;
create policy "own notes" on public.contact_notes to authenticated
  using (owner_id = (select auth.uid())) with check (owner_id = (select auth.uid()));

grant select, delete on public.user_status_templates to authenticated;
grant insert (user_id, name, status, emoji, message, duration_minutes) on public.user_status_templates to authenticated;
create policy "own statuses" on public.user_status_templates to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select on public.user_presence_history to authenticated;
grant insert (user_id, status, source) on public.user_presence_history to authenticated;
create policy "own history" on public.user_presence_history to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select on public.user_streaks to authenticated;
create policy "own streak" on public.user_streaks for select to authenticated
  using (user_id = (select auth.uid()));

-- Who is online: everybody signed in may join the one channel for it.
create policy "see who is online" on realtime.messages for select to authenticated
  using ((select realtime.topic()) = 'tolvek:presence' and extension = 'presence');
create policy "be seen online" on realtime.messages for insert to authenticated
  with check ((select realtime.topic()) = 'tolvek:presence' and extension = 'presence');

-- Functions: another person's profile

create function public.profile_details(p_ids uuid[])
returns table (id uuid, avatar_url text, bio text, last_seen timestamptz, age integer)
language sql stable security definer set search_path = '' rows 50
as $$
  select u.id,
    case when u.show_photo_to = any (my.audiences) then u.own_avatar_url end,
    case when u.show_bio_to = any (my.audiences) then u.own_bio end,
    case when u.id = auth.uid() or u.show_last_seen and u.last_seen_to = any (my.audiences) then u.own_last_seen end,
    -- The date of birth was asked for to check the age, not to tell strangers.
    case when 'contacts_only' = any (my.audiences) then extract(year from age(u.own_birthday))::integer end
  from (
    select person, public.audiences_of(person) from unnest(p_ids[:1000]) person offset 0
  ) my (id, audiences)
  join public.users u using (id)
  where u.id = auth.uid() or not (u.require_contact_match or u.anonymous_in_groups)
    or public.sees_reserved_person(u.id);
$$;
comment on function public.profile_details(uuid[]) is 'What the caller may see of people who show some things to some only.';
grant execute on function public.profile_details(uuid[]) to authenticated;

create function public.profile_phones(p_ids uuid[]) returns table (id uuid, phone text)
language sql stable security definer set search_path = '' rows 50
as $$
  select u.id, u.phone from public.users u
  where u.id = any (p_ids[:1000]) and u.phone is not null
    and public.may_see(u.show_phone_to, u.id) and public.may_know(u.id, auth.uid());
$$;
grant execute on function public.profile_phones(uuid[]) to authenticated;

create function public.profile_social(p_user uuid) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object(
    'followers', (select count(*) from public.user_follows where followee_id = p_user),
    'following', (select count(*) from public.user_follows where follower_id = p_user),
    'likes', (select count(*) from public.profile_likes where user_id = p_user),
    'i_follow', exists (select from public.user_follows where follower_id = auth.uid() and followee_id = p_user),
    'follows_me', exists (select from public.user_follows where follower_id = p_user and followee_id = auth.uid()),
    'i_like', exists (select from public.profile_likes where liker_id = auth.uid() and user_id = p_user)
  ) where public.may_know(p_user, auth.uid());
$$;
grant execute on function public.profile_social(uuid) to authenticated;

create function public.profile_mutuals(p_user uuid) returns jsonb
language sql stable security definer set search_path = ''
as $$
  with common as (
    select c.id, c.name, c.avatar_url
    from public.conversations c
    join public.conv_members mine on mine.conversation_id = c.id and mine.user_id = auth.uid()
    join public.conv_members theirs on theirs.conversation_id = c.id and theirs.user_id = p_user
    where c.type = 'group' and c.member_list_visibility = 'everyone'
  )
  select case when u.mutual_contacts_visible and not public.are_blocked(p_user, auth.uid())
    and public.may_know(p_user, auth.uid()) then
    jsonb_build_object(
      'visible', true,
      'mutual_contacts', (
        select count(*) from public.user_contacts mine join public.user_contacts theirs using (contact_id)
        where mine.user_id = auth.uid() and theirs.user_id = p_user
      ),
      'groups_in_common', (select count(*) from common),
      'groups', (select coalesce(jsonb_agg(common order by name), '[]') from common)
    )
  else '{"visible": false}' end
  from public.users u where u.id = p_user;
$$;
grant execute on function public.profile_mutuals(uuid) to authenticated;

create function public.peer_to_peer_allowed(p_other uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select count(*) = 2 and bool_and(
    public.may_reach(case u.call_p2p when 'contacts' then 'contacts_only' else u.call_p2p end, u.id,
      case when u.id = p_other then auth.uid() else p_other end)
  )
  from public.users u where u.id in (p_other, auth.uid());
$$;
comment on function public.peer_to_peer_allowed(uuid) is
  'Whether a call may connect directly, which tells each the address of the other: both have to allow it.';
grant execute on function public.peer_to_peer_allowed(uuid) to authenticated;

-- Functions: the live status

create function public.live_status_of(person public.users) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  lasting boolean := person.availability_expires_at is null or person.availability_expires_at > now();
begin
  -- What somebody set by hand wins over everything that is worked out.
  if lasting and (
    coalesce(person.own_availability_status, 'available') <> 'available'
    or person.own_availability_emoji is not null or person.own_availability_message is not null
  ) then
    return jsonb_build_object('status', person.own_availability_status, 'emoji', person.own_availability_emoji,
      'message', person.own_availability_message, 'source', 'manual');
  end if;
  if person.auto_status_in_call and person.in_call_until > now() then
    return '{"status": "busy", "emoji": "📞", "message": "In a call", "source": "call"}';
  end if;
  if person.auto_status_based_on_calendar and (exists (
    select from public.busy_windows where user_id = person.id and starts_at <= now() and ends_at > now()
  ) or exists (
    select from public.event_attendees a join public.events e on e.id = a.event_id
    where a.user_id = person.id and a.rsvp = 'yes' and not e.all_day
      and e.starts_at <= now() and coalesce(e.ends_at, e.starts_at + interval '1 hour') > now()
  )) then
    return '{"status": "in_meeting", "emoji": null, "message": null, "source": "calendar"}';
  end if;
  if person.auto_status_after_inactive_minutes > 0
    and person.own_last_seen < now() - make_interval(mins => person.auto_status_after_inactive_minutes) then
    return jsonb_strip_nulls(jsonb_build_object('status', 'away', 'source', 'inactive',
      'since', case when person.show_last_seen and person.last_seen_to = 'everyone' then person.own_last_seen end))
      || '{"emoji": null, "message": null}';
  end if;
  return '{"status": "available", "emoji": null, "message": null, "source": "manual"}';
end $$;

create function public.person_marks(p_ids uuid[]) returns table (id uuid, live_status jsonb, verified boolean)
language sql stable security definer set search_path = '' rows 50
as $$
  select u.id,
    case
      when u.show_availability_to = 'everyone' and not public.are_blocked(u.id, auth.uid()) then u.live_status
      when u.show_availability_to = 'contacts_only' and public.may_see('contacts_only', u.id) then public.live_status_of(u)
    end,
    u.verified
  from public.users u
  where u.id = any (p_ids[:1000])
    and (not (u.require_contact_match or u.anonymous_in_groups) or public.sees_reserved_person(u.id));
$$;
comment on function public.person_marks(uuid[]) is
  'What stands beside names: the status as the caller may see it. The column live_status is only the copy for everyone.';
grant execute on function public.person_marks(uuid[]) to authenticated;

create function public.set_live_status() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  new.live_status := case when new.show_availability_to = 'everyone' then public.live_status_of(new) end;
  return new;
end $$;

create function public.refresh_live_statuses() returns void
language sql security definer set search_path = ''
as $$
  update public.users u set live_status = null
  where u.show_availability_to = 'everyone' and (
    u.availability_expires_at <= now() or u.in_call_until <= now()
    or u.auto_status_based_on_calendar or u.auto_status_after_inactive_minutes > 0
  ) and public.live_status_of(u) is distinct from u.live_status;
$$;
comment on function public.refresh_live_statuses() is
  'Run every minute: statuses that change with time alone. The trigger fills in the new value.';

create function public.set_call_status(p_active boolean) returns void
language sql security definer set search_path = ''
as $$
  -- The phone repeats itself every three minutes; a call that broke off ends by itself.
  update public.users set in_call_until = case when p_active then now() + interval '4 minutes' end
  where id = auth.uid() and (p_active or in_call_until is not null);
$$;
grant execute on function public.set_call_status(boolean) to authenticated;

-- Triggers

create trigger users_4_status before insert or update on public.users
  for each row execute function public.set_live_status();

create function public.limit_user_photos() returns trigger
language plpgsql set search_path = ''
as $$
begin
  perform pg_advisory_xact_lock(hashtext('user_photos ' || new.user_id));
  if (select count(*) from public.user_photos where user_id = new.user_id) >= 10 then
    raise exception 'A profile holds up to 10 photos. Remove one first.';
  end if;
  return new;
end $$;
create trigger limit_user_photos before insert on public.user_photos
  for each row execute function public.limit_user_photos();

create function public.count_streak() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  today date := (select (now() at time zone coalesce(timezone, 'UTC'))::date from public.users where id = new.sender_id);
begin
  insert into public.user_streaks as s (user_id, current_days, longest_days, last_active_date)
    values (new.sender_id, 1, 1, today)
  on conflict (user_id) do update set
    current_days = case when s.last_active_date = today - 1 then s.current_days + 1 else 1 end,
    longest_days = greatest(s.longest_days, case when s.last_active_date = today - 1 then s.current_days + 1 else 1 end),
    last_active_date = today,
    updated_at = clock_timestamp()
  -- Somebody who flew west must not lose the day they already have.
  where s.last_active_date is null or s.last_active_date < today;
  return null;
end $$;
create trigger count_streak after insert on public.messages
  for each row when (new.sender_id is not null and not new.is_system) execute function public.count_streak();
