-- Forms: questions that their owner asks, and what people answered.

-- Tables

create table public.forms (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  title text not null check (char_length(title) between 1 and 120),
  description text check (char_length(description) <= 1000),
  is_anonymous boolean not null default false,
  requires_signin boolean not null default true,
  allow_multiple_responses boolean not null default false,
  expires_at public.moment,
  response_count integer not null default 0,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.forms is 'A survey or sign-up sheet, open to whoever has its link until expires_at.';
create index on public.forms (owner_id, created_at desc);

create table public.form_questions (
  id uuid primary key default gen_random_uuid(),
  form_id uuid not null references public.forms on delete cascade,
  position public.quantity not null default 0,
  prompt text not null check (char_length(prompt) between 1 and 300),
  kind text not null default 'short_text'
    check (kind in ('short_text', 'long_text', 'multiple_choice', 'checkbox', 'scale')),
  required boolean not null default false,
  options text[] not null default '{}' check (public.list_fits(options, 20, 120)),
  check (case when kind in ('multiple_choice', 'checkbox') then cardinality(options) >= 2 else options = '{}' end)
);
comment on table public.form_questions is 'One question of a form.';
create index on public.form_questions (form_id, position);

create table public.form_responses (
  id uuid primary key default gen_random_uuid(),
  form_id uuid not null references public.forms on delete cascade,
  responder_id uuid references public.users on delete cascade,
  submitted_at timestamptz,
  -- Of its answers as they are listed.
  size_bytes integer not null default 0
);
comment on table public.form_responses is 'One filling-in of a form. An anonymous one has neither person nor time.';
create index on public.form_responses (form_id, submitted_at desc);
create index on public.form_responses (responder_id, form_id);

create table public.form_response_answers (
  response_id uuid not null references public.form_responses on delete cascade,
  question_id uuid not null references public.form_questions on delete cascade,
  answer text,
  answer_multi text[],
  primary key (response_id, question_id)
);
comment on table public.form_response_answers is 'The answer to one question: ticked options, or else a text.';
create index on public.form_response_answers (question_id);

create table public.form_anonymous_responders (
  form_id uuid not null references public.forms on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  primary key (form_id, user_id)
);
comment on table public.form_anonymous_responders is
  'Somebody has answered an anonymous form. Tells neither what nor when, and nobody reads it.';
create index on public.form_anonymous_responders (user_id);

-- Rules. Responses are read through list_form_responses alone: a plain read would give them in the order they came.

alter table public.forms enable row level security;
alter table public.form_questions enable row level security;
alter table public.form_responses enable row level security;
alter table public.form_response_answers enable row level security;
alter table public.form_anonymous_responders enable row level security;

grant select, delete, insert (id, owner_id, title, description),
  update (title, description, is_anonymous, allow_multiple_responses, expires_at) on public.forms to authenticated;
create policy "own" on public.forms to authenticated
  using (owner_id = (select auth.uid())) with check (owner_id = (select auth.uid()));

grant select, delete, insert (id, form_id, position, prompt, kind, required, options),
  update (position, prompt, kind, required, options) on public.form_questions to authenticated;
create policy "of own forms" on public.form_questions to authenticated
  using (form_id in (select id from public.forms)) with check (form_id in (select id from public.forms));

-- Functions: answering

create function public.has_answered_form(p_form uuid) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (select from public.form_responses where form_id = p_form and responder_id = auth.uid())
    or exists (select from public.form_anonymous_responders where form_id = p_form and user_id = auth.uid())
$$;

create function public.get_form_for_fill(p_form uuid) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object(
    'form', jsonb_build_object(
      'title', f.title, 'description', f.description,
      'owner_name', coalesce(public.name_for(auth.uid(), u), 'The form''s owner'),
      'is_anonymous', f.is_anonymous, 'allow_multiple_responses', f.allow_multiple_responses
    ),
    'questions', (
      select coalesce(jsonb_agg(to_jsonb(q) - 'form_id' - 'position' order by q.position, q.id), '[]')
      from public.form_questions q where q.form_id = f.id
    ),
    'closed', coalesce(f.expires_at <= now(), false),
    'already_submitted', public.has_answered_form(f.id)
  )
  from public.forms f join public.users u on u.id = f.owner_id
  where f.id = p_form and public.may_deal(auth.uid(), f.owner_id)
$$;
comment on function public.get_form_for_fill(uuid) is 'A form as somebody sees it who has its link.';
grant execute on function public.get_form_for_fill(uuid) to authenticated;

create function public.answer_fits(question public.form_questions, answer text, ticked text[]) returns boolean
language sql immutable set search_path = ''
as $$
  select coalesce(case
    when question.kind = 'checkbox' then answer is null and ticked <@ question.options
    when ticked is not null then false
    when question.kind = 'multiple_choice' then answer = any (question.options)
    when question.kind = 'scale' then answer ~ '^[1-5]$'
    when question.kind = 'long_text' then char_length(answer) <= 5000
    else char_length(answer) <= 500
  end, false)
$$;

create function public.submit_form_response(
  p_form uuid, p_answers jsonb, p_anonymous boolean default false, p_id uuid default gen_random_uuid()
) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  form public.forms;
  question public.form_questions;
  given record;
  -- The phone's id ends like its maker's, and must not give away who answered.
  response constant uuid := md5(p_id::text)::uuid;
  unanswered text;
begin
  select * into form from public.forms
    where id = p_form and public.may_deal(auth.uid(), owner_id) for no key update;
  if form.id is null then
    raise exception 'This form is no longer available.';
  elsif exists (select from public.form_responses where id = response and form_id = p_form) then
    -- The phone names its response, so that a request that is repeated stores one.
    return;
  elsif form.expires_at <= now() then
    raise exception 'This form is closed and no longer takes answers.';
  elsif not form.allow_multiple_responses and public.has_answered_form(p_form) then
    raise exception 'You have already answered this form.';
  elsif p_anonymous and not form.is_anonymous then
    raise exception 'This form is no longer anonymous. Send again if its owner may see your name.';
  elsif jsonb_typeof(p_answers) is distinct from 'array' or not public.json_fits(p_answers, 1000000) then
    raise exception 'These answers could not be read.';
  end if;

  if form.is_anonymous then
    insert into public.form_anonymous_responders values (p_form, auth.uid()) on conflict do nothing;
    insert into public.form_responses (id, form_id) values (response, p_form);
  else
    insert into public.form_responses (id, form_id, responder_id, submitted_at)
      values (response, p_form, auth.uid(), clock_timestamp());
  end if;

  for given in
    select a.question_id, nullif(btrim(a.answer, E' \t\r\n'), '') as answer,
      nullif(array(
        select choice from unnest(a.answer_multi) with ordinality as t (choice, place) group by choice order by min(place)
      ), '{}') as ticked
    from jsonb_to_recordset(p_answers) as a (question_id uuid, answer text, answer_multi text[])
  loop
    continue when given.answer is null and given.ticked is null;
    select * into question from public.form_questions where id = given.question_id and form_id = p_form;
    if question.id is null or not public.answer_fits(question, given.answer, given.ticked) then
      raise exception 'The form has changed. Please look over your answers and send them again.';
    end if;
    insert into public.form_response_answers values (response, question.id, given.answer, given.ticked)
      on conflict do nothing;
  end loop;
  update public.form_responses set size_bytes = (
    select coalesce(sum(octet_length(to_jsonb(a)::text)), 0) from public.form_response_answers a
    where a.response_id = response
  ) where id = response;

  select q.prompt into unanswered from public.form_questions q
    where q.form_id = p_form and q.required
      and not exists (select from public.form_response_answers a where a.response_id = response and a.question_id = q.id)
    order by q.position limit 1;
  if unanswered is not null then
    raise exception '"%" needs an answer.', unanswered;
  end if;
end $$;
comment on function public.submit_form_response(uuid, jsonb, boolean, uuid) is
  'Stores one response. p_anonymous says that the person was promised anonymity, which the owner may have ended since.';
grant execute on function public.submit_form_response(uuid, jsonb, boolean, uuid) to authenticated;

-- Functions: the owner's

create function public.list_form_responses(p_form uuid) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select coalesce(jsonb_agg(to_jsonb(newest) order by newest.submitted_at desc nulls last, newest.id), '[]')
  from (
    select r.id, r.form_id, r.responder_id, r.submitted_at, (
      select coalesce(jsonb_agg(to_jsonb(a) - 'response_id' order by a.question_id), '[]')
      from public.form_response_answers a where a.response_id = r.id
    ) as answers
    from (
      select *, sum(size_bytes) over (order by submitted_at desc nulls last, id) as bytes_so_far
      from public.form_responses
      where form_id = p_form and form_id in (select id from public.forms where owner_id = auth.uid())
    ) r
    -- Five hundred of the largest would be half a gigabyte, and stall everybody.
    where r.bytes_so_far <= 5000000
    order by r.submitted_at desc nulls last, r.id limit 500
  ) newest
$$;
comment on function public.list_form_responses(uuid) is
  '500 responses and 5 MB at most: named ones newest first, then anonymous ones in the order of their random ids.';
grant execute on function public.list_form_responses(uuid) to authenticated;

create function public.delete_form_response(p_response uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.form_responses
    where id = p_response and form_id in (select id from public.forms where owner_id = auth.uid());
  if not found then
    raise exception 'This response is gone.';
  end if;
end $$;
grant execute on function public.delete_form_response(uuid) to authenticated;

-- Triggers

create function public.count_form_response() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  update public.forms set response_count = response_count + case tg_op when 'INSERT' then 1 else -1 end
    where id = coalesce(new.form_id, old.form_id);
  return null;
end $$;
create trigger count_form_response after insert or delete on public.form_responses
  for each row execute function public.count_form_response();

create function public.close_form_now() returns trigger
language plpgsql set search_path = ''
as $$
begin
  -- A phone whose clock runs ahead would leave the form open for a while.
  if new.expires_at between now() and now() + interval '10 minutes' then
    new.expires_at := now();
  end if;
  return new;
end $$;
create trigger close_form_now before update of expires_at on public.forms
  for each row execute function public.close_form_now();

create trigger refuse_too_many after insert on public.form_questions for each row
  execute function public.refuse_too_many('form_id', 200, 'A form can have up to 200 questions.');
