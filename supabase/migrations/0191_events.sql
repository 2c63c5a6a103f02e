-- Events, the answers to them, and invitations between people who have a direct chat.

-- Tables

create table public.events (
  id uuid primary key default public.new_id(),
  creator_id uuid not null default auth.uid() references public.users on delete cascade,
  conversation_id uuid references public.conversations on delete cascade,
  title text not null check (char_length(title) between 1 and 80),
  description public.note_text,
  location_text text check (char_length(location_text) <= 120),
  starts_at public.moment not null,
  ends_at public.moment,
  all_day boolean not null default false,
  timezone public.short_text,
  cover_image_url public.media_address,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.events is 'Something to go to: open to everybody, unless it belongs to a conversation.';
create index events_creator on public.events (creator_id, starts_at);
create index events_conversation on public.events (conversation_id);

create table public.event_attendees (
  event_id uuid not null references public.events on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  rsvp text not null check (rsvp in ('yes', 'maybe', 'no')),
  responded_at public.moment not null default now(),
  primary key (event_id, user_id)
);
comment on table public.event_attendees is 'One person''s answer to one event.';
create index event_attendees_user on public.event_attendees (user_id);

create table public.event_invites (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references public.events on delete cascade,
  inviter_id uuid not null references public.users on delete cascade,
  invitee_id uuid not null references public.users on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined', 'responded')),
  created_at timestamptz not null default clock_timestamp(),
  unique (event_id, invitee_id)
);
comment on table public.event_invites is 'An invitation: pending until the invitee answers the event.';
create index event_invites_invitee on public.event_invites (invitee_id, created_at desc);
create index event_invites_inviter on public.event_invites (inviter_id);

-- Rules

alter table public.events enable row level security;
grant select, delete, insert (
  id, creator_id, conversation_id, title, description, location_text, starts_at, ends_at, all_day, timezone, cover_image_url
) on public.events to authenticated;
create policy "open events, and those of my chats" on public.events for select to authenticated
  using (
    conversation_id is null or creator_id = (select auth.uid())
    or conversation_id in (select conversation_id from public.my_conversations())
  );
-- An event, and an answer to one, tell where somebody will be and when.
create policy "not across a block" on public.events as restrictive for select to authenticated
  using (not public.are_blocked((select auth.uid()), creator_id));
create policy "make an event" on public.events for insert to authenticated
  with check (creator_id = (select auth.uid()) and (conversation_id is null or public.can_post(conversation_id)));
create policy "the maker deletes" on public.events for delete to authenticated using (creator_id = (select auth.uid()));

alter table public.event_attendees enable row level security;
grant select, insert (event_id, user_id, rsvp, responded_at),
  update (event_id, user_id, rsvp, responded_at) on public.event_attendees to authenticated;
create policy "answers to readable events" on public.event_attendees for select to authenticated
  using (
    exists (select from public.events e where e.id = event_id) and not public.are_blocked((select auth.uid()), user_id)
  );
create policy "own answer" on public.event_attendees to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from public.events e where e.id = event_id));

alter table public.event_invites enable row level security;
grant select on public.event_invites to authenticated;
create policy "both ends of an invitation" on public.event_invites for select to authenticated
  using ((select auth.uid()) in (inviter_id, invitee_id));

-- Functions

create function public.event_status_of(rsvp text) returns text
language sql immutable set search_path = ''
as $$ select case rsvp when 'yes' then 'accepted' when 'no' then 'declined' when 'maybe' then 'responded' end $$;

create function public.may_read_event(happening public.events, person uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select (
    happening.conversation_id is null or happening.creator_id = person
    or exists (select from public.conv_members where conversation_id = happening.conversation_id and user_id = person)
  ) and not (person = auth.uid() and public.are_blocked(person, happening.creator_id))
$$;
comment on function public.may_read_event(public.events, uuid) is 'Only the caller''s own blocks count: those of others aren''t told.';

create function public.event_invite_candidates(p_event uuid) returns table (
  id uuid, display_name text, username text, avatar_url text, can_invite boolean, status text
)
language sql stable security definer set search_path = '' rows 50
as $$
  select u.id, known.name, case when known.name is not null then u.username end,
    case when known.name is not null then u.avatar_url end,
    public.may_reach(u.allow_event_invites_from, u.id, auth.uid()) and public.may_read_event(e, u.id),
    coalesce(public.event_status_of(answer.rsvp), invite.status)
  from public.events e
  cross join public.my_conversations() mine
  join public.conversations c on c.id = mine.conversation_id and c.type = 'dm'
  join public.conv_members partner on partner.conversation_id = c.id and partner.user_id <> auth.uid()
  join public.users u on u.id = partner.user_id and not u.is_bot
  cross join lateral (select public.name_for(auth.uid(), u)) as known (name)
  left join public.event_attendees answer on answer.event_id = e.id and answer.user_id = u.id
    and not public.are_blocked(auth.uid(), u.id)
  left join public.event_invites invite on invite.event_id = e.id and invite.invitee_id = u.id
    and not public.are_blocked(auth.uid(), u.id)
  where e.id = p_event and public.may_read_event(e, auth.uid())
  order by lower(known.name), u.id
$$;
comment on function public.event_invite_candidates(uuid) is
  'The people with whom the caller has a direct chat, and where each stands with this event.';
grant execute on function public.event_invite_candidates(uuid) to authenticated;

create function public.invite_to_event(p_event uuid, p_user_ids uuid[])
returns table (user_id uuid, result text, conversation_id uuid)
language plpgsql security definer set search_path = '' rows 10
as $$
begin
  if not public.list_fits(p_user_ids, 200) then
    raise exception 'Invite up to 200 people at a time.';
  end if;
  if not exists (select from public.events e where e.id = p_event and public.may_read_event(e, auth.uid())) then
    raise exception 'This event no longer exists.';
  end if;
  return query
    with asked as (
      select wanted.id, c.can_invite, c.status
      from (select distinct unnest(p_user_ids)) as wanted (id)
      left join public.event_invite_candidates(p_event) c using (id)
    ), made as (
      insert into public.event_invites (event_id, inviter_id, invitee_id)
        select p_event, auth.uid(), id from asked where can_invite and status is null
        on conflict do nothing returning invitee_id
    )
    select asked.id,
      case when made.invitee_id is not null then 'invited' when asked.can_invite then 'already' else 'not_accepted' end,
      (select c.id from public.conversations c where c.dm_pair = public.dm_key(auth.uid(), asked.id))
    from asked left join made on made.invitee_id = asked.id;
end $$;
comment on function public.invite_to_event(uuid, uuid[]) is
  'Records invitations. The message about each is the inviter''s to send.';
grant execute on function public.invite_to_event(uuid, uuid[]) to authenticated;

-- Triggers

create function public.settle_event_invite() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  update public.event_invites set status = public.event_status_of(new.rsvp)
    where event_id = new.event_id and invitee_id = new.user_id;
  return null;
end $$;
create trigger settle_event_invite after insert or update on public.event_attendees
  for each row execute function public.settle_event_invite();

create trigger pace_offers after insert on public.event_invites
  for each row execute function public.pace_offers('invitee_id');
