-- What people keep about their chats for themselves: nicknames, labels, priority people, drafts, canned texts,
-- favourites, own reaction pictures. And the previews of links, which all share.

-- Tables

create table public.conv_user_state (
  conversation_id uuid not null references public.conversations on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  alias text check (char_length(alias) <= 60),
  updated_at public.moment not null default clock_timestamp(),
  primary key (conversation_id, user_id)
);
comment on table public.conv_user_state is 'Somebody''s own nickname for a chat.';
create index on public.conv_user_state (user_id);

create table public.user_custom_labels (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  name text not null check (char_length(name) <= 30),
  color public.short_text,
  position public.quantity not null default 0,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.user_custom_labels is 'A label that somebody puts on their chats.';
create index on public.user_custom_labels (user_id, position, created_at);

create table public.chat_label_links (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  label_id uuid not null references public.user_custom_labels on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  primary key (label_id, conversation_id)
);
comment on table public.chat_label_links is 'A chat carries a label.';
create index on public.chat_label_links (user_id);
create index on public.chat_label_links (conversation_id);

create table public.user_priority_senders (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  sender_id uuid not null references public.users on delete cascade,
  created_at timestamptz not null default clock_timestamp(),
  primary key (user_id, sender_id)
);
comment on table public.user_priority_senders is 'Somebody whose messages pass quiet hours, snoozes and mutes.';
create index on public.user_priority_senders (sender_id);

create table public.message_drafts_cross_device (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  conversation_id uuid not null references public.conversations on delete cascade,
  body text not null check (char_length(body) <= 100000),
  -- The time of the phone that wrote it: the newer draft wins by it, so nothing here may touch it.
  updated_at public.moment not null,
  primary key (user_id, conversation_id)
);
comment on table public.message_drafts_cross_device is 'A text typed and not sent yet, for the writer''s other phones.';
create index on public.message_drafts_cross_device (conversation_id);

create table public.saved_replies (
  id uuid primary key default public.new_id(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  shortcut text not null check (shortcut ~ '^[[:alnum:]_-]{1,30}$'),
  content text not null check (char_length(content) between 1 and 1000),
  use_count integer not null default 0,
  created_at timestamptz not null default clock_timestamp(),
  updated_at public.moment not null default clock_timestamp(),
  unique (user_id, shortcut)
);
comment on table public.saved_replies is 'A text that somebody sends often, called up by its shortcut.';

create table public.favourite_contacts (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  contact_id uuid not null references public.users on delete cascade,
  created_at timestamptz not null default clock_timestamp(),
  unique (user_id, contact_id)
);
comment on table public.favourite_contacts is 'A person whom somebody starred.';
create index on public.favourite_contacts (contact_id);

create table public.custom_reactions (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  name text not null check (char_length(name) between 1 and 100),
  image_url public.media_address not null,
  is_animated boolean not null default false,
  is_public boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.custom_reactions is 'A picture used as a reaction.';
create index on public.custom_reactions (owner_id, created_at desc);

create table public.user_installed_reactions (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  reaction_id uuid not null references public.custom_reactions on delete cascade,
  created_at timestamptz not null default clock_timestamp(),
  primary key (user_id, reaction_id)
);
comment on table public.user_installed_reactions is 'Somebody else''s reaction picture that a person took over.';
create index on public.user_installed_reactions (reaction_id);

create table public.link_previews (
  url text primary key,
  title text,
  description text,
  site_name text,
  image_url text,
  ok boolean not null,
  fetched_at timestamptz not null default clock_timestamp()
);
comment on table public.link_previews is 'What a linked page says about itself. Written by the function link-preview only.';

-- Rules

alter table public.conv_user_state enable row level security;
alter table public.user_custom_labels enable row level security;
alter table public.chat_label_links enable row level security;
alter table public.user_priority_senders enable row level security;
alter table public.message_drafts_cross_device enable row level security;
alter table public.saved_replies enable row level security;
alter table public.favourite_contacts enable row level security;
alter table public.custom_reactions enable row level security;
alter table public.user_installed_reactions enable row level security;
alter table public.link_previews enable row level security;

grant select, insert, update, delete on public.conv_user_state, public.message_drafts_cross_device to authenticated;
create policy "own, of own chats" on public.conv_user_state to authenticated
  using (user_id = (select auth.uid()))
  with check (
    user_id = (select auth.uid()) and conversation_id in (select conversation_id from public.my_conversations())
  );
create policy "own, of own chats" on public.message_drafts_cross_device to authenticated
  using (user_id = (select auth.uid()))
  with check (
    user_id = (select auth.uid()) and conversation_id in (select conversation_id from public.my_conversations())
  );

grant select, delete, insert (id, user_id, name, color, position), update (name, color, position)
  on public.user_custom_labels to authenticated;
create policy "own" on public.user_custom_labels to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select, insert, delete on public.chat_label_links to authenticated;
create policy "own label on own chat" on public.chat_label_links to authenticated
  using (user_id = (select auth.uid()))
  with check (
    user_id = (select auth.uid()) and conversation_id in (select conversation_id from public.my_conversations())
    and exists (select from public.user_custom_labels l where l.id = label_id)
  );

grant select, delete, insert (user_id, sender_id) on public.user_priority_senders to authenticated;
create policy "own" on public.user_priority_senders to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select, delete, insert (id, user_id, shortcut, content, updated_at), update (shortcut, content, updated_at)
  on public.saved_replies to authenticated;
create policy "own" on public.saved_replies to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select, delete, insert (user_id, contact_id) on public.favourite_contacts to authenticated;
create policy "own" on public.favourite_contacts to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Everybody who sees a reaction must find its picture.
grant select, delete, insert (owner_id, name, image_url, is_animated, is_public)
  on public.custom_reactions to authenticated;
create policy "everybody reads" on public.custom_reactions for select to authenticated using (true);
create policy "make own" on public.custom_reactions for insert to authenticated
  with check (owner_id = (select auth.uid()));
create policy "delete own" on public.custom_reactions for delete to authenticated
  using (owner_id = (select auth.uid()));

grant select, delete, insert (user_id, reaction_id) on public.user_installed_reactions to authenticated;
create policy "own" on public.user_installed_reactions to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Functions

create function public.use_saved_reply(p_id uuid) returns void
language sql security definer set search_path = ''
as $$ update public.saved_replies set use_count = use_count + 1 where id = p_id and user_id = auth.uid() $$;
comment on function public.use_saved_reply(uuid) is 'Lists show what is used most first.';
grant execute on function public.use_saved_reply(uuid) to authenticated;

create function public.get_link_preview(p_url text) returns table (
  url text,
  title text,
  description text,
  site_name text,
  image_url text,
  ok boolean,
  fetched_at timestamptz
)
language sql stable security definer set search_path = '' rows 1
as $$
  select p.url, p.title, p.description, p.site_name, p.image_url, p.ok, p.fetched_at
  from public.link_previews p where p.url = p_url and auth.uid() is not null
$$;
grant execute on function public.get_link_preview(text) to authenticated;
