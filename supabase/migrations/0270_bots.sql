-- Bots: accounts that nobody signs in to. They answer slash commands, and post what arrives at their webhook.

-- Tables

create table public.bots (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null references public.users on delete cascade,
  -- The bot's own account, which is the member of chats.
  user_id uuid not null unique references public.users on delete cascade,
  name text not null check (char_length(name) <= 40 and btrim(name) <> ''),
  username text not null unique check (username ~ '^[a-z0-9_]{2,27}bot$'),
  avatar_url public.media_address,
  description text check (char_length(description) <= 300),
  active boolean not null default true,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.bots is 'A bot that somebody made. While it is off it stays in its chats and says nothing.';
create index on public.bots (owner_id, created_at desc);

create table public.bot_commands (
  id uuid primary key default public.new_id(),
  bot_id uuid not null references public.bots on delete cascade,
  command text not null check (command ~ '^[a-z0-9_]{1,32}$'),
  description text check (char_length(description) <= 80),
  reply text not null check (char_length(reply) <= 2000 and btrim(reply) <> ''),
  created_at timestamptz not null default clock_timestamp(),
  unique (bot_id, command)
);
comment on table public.bot_commands is 'A slash command with its ready reply.';

create table public.bot_tokens (
  bot_id uuid primary key references public.bots on delete cascade,
  token_hash text not null unique,
  -- The posts of the minute that began then.
  counted_since timestamptz not null default clock_timestamp(),
  posts integer not null default 0
);
comment on table public.bot_tokens is 'What recognises the token of a bot''s webhook. The token itself is kept nowhere.';

-- Rules

alter table public.bots enable row level security;
alter table public.bot_commands enable row level security;
alter table public.bot_tokens enable row level security;

grant select, update (name, description, avatar_url, active) on public.bots to authenticated;
create policy "own" on public.bots to authenticated using (owner_id = (select auth.uid()));

grant select, delete, insert (id, bot_id, command, description, reply), update (command, description, reply)
  on public.bot_commands to authenticated;
create policy "with the bot" on public.bot_commands to authenticated
  using (bot_id in (select b.id from public.bots b));

-- Functions: for the function "bots"

create function public.create_bot(
  p_owner uuid, p_name text, p_username text, p_description text default null, p_avatar_url text default null
) returns public.bots
language plpgsql security definer set search_path = ''
as $$
declare
  account uuid := gen_random_uuid();
  bot public.bots;
begin
  perform from public.users where id = p_owner for no key update;
  if (select count(*) from public.bots where owner_id = p_owner) >= 5 then
    raise exception 'You can have up to 5 bots. Delete one to make another.' using errcode = 'PT409';
  end if;
  if exists (select from public.users where username = p_username) then
    raise exception 'The username % is already taken.', p_username using errcode = 'PT409';
  end if;
  -- No address, number or password: there is nothing to sign in with.
  insert into auth.users (id, aud, role, raw_user_meta_data, created_at, updated_at)
    values (account, 'authenticated', 'authenticated', jsonb_build_object('username', p_username), now(), now());
  begin
    -- The hosted account service can't list accounts that have nulls here.
    update auth.users set confirmation_token = '', recovery_token = '', email_change = '', email_change_token_new = ''
      where id = account;
  exception when undefined_column then
    -- The embedded one has no such columns.
    null;
  end;
  update public.users set
    is_bot = true, who_can_add_to_groups = 'nobody', who_can_call_me = 'nobody', allow_tips = false, allow_gift_messages = false,
    show_in_people_you_may_know = false, allow_friend_suggestions = false
  where id = account;
  insert into public.bots (owner_id, user_id, name, username, description, avatar_url)
    values (p_owner, account, p_name, p_username, p_description, p_avatar_url) returning * into bot;
  return bot;
end $$;
comment on function public.create_bot(uuid, text, text, text, text) is 'Makes a bot together with its account.';

create function public.chats_of_bot(bot public.bots) returns table (conversation_id uuid, type text, name text)
language sql stable security definer set search_path = ''
as $$
  select c.id, c.type, c.name
  from public.conv_members m join public.conversations c on c.id = m.conversation_id
  where m.user_id = bot.user_id
    and (c.type in ('group', 'channel') or c.dm_pair = public.dm_key(bot.user_id, bot.owner_id))
  order by m.joined_at
$$;
comment on function public.chats_of_bot(public.bots) is
  'The chats that are its owner''s business: what other people write to the bot is not.';

create function public.bot_refusal(bot public.bots, conversation uuid) returns text
language sql stable security definer set search_path = ''
as $$
  select case
    when not bot.active then 'This bot is switched off.'
    when exists (
      select from public.user_bans b
      where b.user_id in (bot.owner_id, bot.user_id) and (b.conversation_id is null or b.conversation_id = conversation)
        and (b.expires_at is null or b.expires_at > now())
    ) then 'This bot is suspended.'
    when (select not c.bot_messages_allowed from public.conversations c where c.id = conversation)
      then 'Bots are not allowed in this chat.'
    else public.post_refusal(conversation, bot.user_id)
  end
$$;
comment on function public.bot_refusal(public.bots, uuid) is 'Why a bot can''t post in a chat now. Null when it can.';

create function public.post_as_bot(p_token_hash text, p_text text, p_chat text default null) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  token public.bot_tokens;
  bot public.bots;
  chats uuid[];
  refusal text;
  posted uuid;
begin
  update public.bot_tokens set
    posts = case when counted_since > now() - interval '1 minute' then posts + 1 else 1 end,
    counted_since = case when counted_since > now() - interval '1 minute' then counted_since else now() end
  where token_hash = p_token_hash returning * into token;
  if not found then
    raise exception 'This webhook link is wrong or was turned off.' using errcode = 'PT401';
  end if;
  if token.posts > 20 then
    raise exception 'A bot can post 20 messages a minute. Wait a little.' using errcode = 'PT429';
  end if;
  select * into bot from public.bots where id = token.bot_id;
  chats := array(
    select c.conversation_id from public.chats_of_bot(bot) c
    where case when p_chat is null then c.type <> 'dm' else c.conversation_id::text = lower(p_chat) end
  );
  if cardinality(chats) = 0 then
    raise exception 'This bot is not in %.', case when p_chat is null then 'any group or channel' else 'that chat' end
      using errcode = 'PT404';
  elsif cardinality(chats) > 1 then
    raise exception 'This bot is in several chats. Add &chat=<chat id> to the link.' using errcode = 'PT400';
  end if;
  refusal := public.bot_refusal(bot, chats[1]);
  if refusal is not null then
    raise exception '%', refusal using errcode = 'PT403';
  end if;
  insert into public.messages (conversation_id, sender_id, content) values (chats[1], bot.user_id, p_text)
    returning id into posted;
  return posted;
end $$;
comment on function public.post_as_bot(text, text, text) is 'Posts what arrived at a webhook, and gives the message''s id.';

-- Functions: for the owner

create function public.own_bot(p_bot uuid) returns public.bots
language plpgsql stable security definer set search_path = ''
as $$
declare
  bot public.bots;
begin
  select * into bot from public.bots where id = p_bot and owner_id = auth.uid();
  if not found then
    raise exception 'This bot was not found.' using errcode = 'PT404';
  end if;
  return bot;
end $$;

create function public.my_bot_chats(p_bot uuid) returns table (conversation_id uuid, type text, name text)
language sql stable security definer set search_path = ''
as $$ select * from public.chats_of_bot(public.own_bot(p_bot)) $$;
grant execute on function public.my_bot_chats(uuid) to authenticated;

create function public.add_bot_to_chat(p_bot uuid, p_conversation uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  bot public.bots := public.own_bot(p_bot);
  chat public.conversations;
begin
  select * into chat from public.conversations c
    where c.id = p_conversation and (c.type = 'group' and public.is_conv_member(c.id) or public.is_conv_admin(c.id));
  if not found then
    raise exception 'Bots can join groups you’re in and channels you run.' using errcode = 'PT403';
  elsif not bot.active then
    raise exception 'Turn it on first to add it to chats.' using errcode = 'PT403';
  elsif not chat.bot_messages_allowed then
    raise exception 'Bots are not allowed in this chat.' using errcode = 'PT403';
  elsif public.banned_from(chat.id, bot.user_id) then
    raise exception 'This bot is banned here.' using errcode = 'PT403';
  end if;
  -- The chat's own rules on who may add members hold too.
  insert into public.conv_members (conversation_id, user_id) values (chat.id, bot.user_id) on conflict do nothing;
  if chat.type = 'channel' then
    update public.conv_members set role = 'admin' where conversation_id = chat.id and user_id = bot.user_id;
  end if;
end $$;
grant execute on function public.add_bot_to_chat(uuid, uuid) to authenticated;

create function public.remove_bot_from_chat(p_bot uuid, p_conversation uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  bot public.bots := public.own_bot(p_bot);
begin
  delete from public.conv_members m using public.conversations c
    where c.id = p_conversation and c.type in ('group', 'channel') and m.conversation_id = c.id and m.user_id = bot.user_id;
end $$;
grant execute on function public.remove_bot_from_chat(uuid, uuid) to authenticated;

-- Triggers

create trigger refuse_too_many after insert on public.bot_commands for each row
  execute function public.refuse_too_many('bot_id', 100, 'A bot can have up to 100 commands.');

create function public.keep_bot_account() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if tg_op = 'DELETE' then
    delete from public.conversations where dm_pair = public.dm_key(old.user_id, old.owner_id);
    delete from auth.users where id = old.user_id;
  else
    update public.users set display_name = new.name, avatar_url = new.avatar_url, bio = new.description
      where id = new.user_id;
  end if;
  return null;
end $$;
comment on function public.keep_bot_account() is
  'Chats and profiles show the bot''s account. It follows the bot, and takes its messages and its owner''s test chat along when the bot goes.';
create trigger keep_bot_account after insert or delete or update of name, avatar_url, description on public.bots
  for each row execute function public.keep_bot_account();

create function public.take_bots_along() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.conv_members m using public.bots b, public.conversations c
    where b.owner_id = old.user_id and c.id = old.conversation_id and m.conversation_id = c.id and m.user_id = b.user_id
      and (c.type = 'channel' or c.type = 'group' and tg_op = 'DELETE');
  return null;
end $$;
comment on function public.take_bots_along() is
  'Who has left a chat, or no longer runs a channel, can''t go on speaking there through a bot.';
create trigger take_bots_along after delete on public.conv_members
  for each row execute function public.take_bots_along();
create trigger take_bots_along_demoted after update of role on public.conv_members
  for each row when (old.role = 'admin' and new.role <> 'admin') execute function public.take_bots_along();

create function public.bot_answer(p_bot uuid, p_command text, p_asker text) returns text
language sql stable security definer set search_path = ''
as $$
  select coalesce(
    (select replace(c.reply, '{name}', p_asker) from public.bot_commands c where c.bot_id = p_bot and c.command = p_command),
    case when p_command = 'help' then (
      select coalesce(
        left(E'Commands:\n' || string_agg('/' || c.command || coalesce(' – ' || c.description, ''), E'\n' order by c.command), 20000),
        'I have no commands yet.'
      )
      from public.bot_commands c where c.bot_id = p_bot
    ) end
  )
$$;
comment on function public.bot_answer(uuid, text, text) is 'What a bot says to a command. Null when it doesn''t know it.';

create function public.reply_to_command() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  command text := lower(substring(new.content from '^/([A-Za-z0-9_]{1,32})(?:\s|$)'));
  asker text;
  bot public.bots;
  answer text;
begin
  -- Bots never answer each other: two of them would go on for ever.
  if command is null or exists (select from public.bots b where b.user_id = new.sender_id) then
    return null;
  end if;
  select coalesce(public.name_for(null, u), 'Someone') into asker from public.users u where u.id = new.sender_id;
  for bot in
    select b.* from public.conv_members m join public.bots b on b.user_id = m.user_id
    where m.conversation_id = new.conversation_id order by m.joined_at
  loop
    answer := public.bot_answer(bot.id, command, asker);
    -- A bot that may not post stays silent, and the person's own message still goes through.
    if answer is not null and public.bot_refusal(bot, new.conversation_id) is null then
      insert into public.messages (conversation_id, sender_id, content, parent_thread_id)
        values (new.conversation_id, bot.user_id, answer, new.parent_thread_id);
    end if;
  end loop;
  return null;
end $$;
-- At the end of the transaction, when everything else has dealt with the command: the answer comes second everywhere.
create constraint trigger reply_to_command after insert on public.messages deferrable initially deferred
  for each row when (new.content like '/%' and new.sender_id is not null and new.media_type is null and not new.is_system)
  execute function public.reply_to_command();
