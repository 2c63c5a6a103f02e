-- Free courses: lessons, a final quiz that is marked here, and a certificate at the end.
--
-- What hangs on a course can be read by whoever can read the course: its rule is asked, not repeated.

-- Tables

create table public.courses (
  id uuid primary key default public.new_id(),
  instructor_id uuid not null default auth.uid() references public.users on delete cascade,
  title text not null check (char_length(title) between 1 and 120),
  description text check (char_length(description) <= 1000),
  cover_url public.media_address,
  category text check (char_length(category) <= 40),
  level text check (level in ('beginner', 'intermediate', 'advanced')),
  is_published boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.courses is 'A course of one teacher: a draft until it is published.';
create index courses_instructor on public.courses (instructor_id, created_at desc);
create index courses_published on public.courses (created_at desc) where is_published;

create table public.course_lessons (
  id uuid primary key default public.new_id(),
  course_id uuid not null references public.courses on delete cascade,
  position public.quantity not null,
  title text not null check (char_length(title) between 1 and 140),
  content_md text check (char_length(content_md) <= 20000),
  video_url public.web_address,
  duration_s public.quantity
);
comment on table public.course_lessons is 'A lesson. Positions have gaps, and ties are broken by the id.';
create index course_lessons_course on public.course_lessons (course_id, position);

create table public.course_enrollments (
  course_id uuid not null references public.courses on delete cascade,
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  enrolled_at timestamptz not null default clock_timestamp(),
  completed_at timestamptz,
  primary key (course_id, user_id)
);
comment on table public.course_enrollments is 'Somebody who has joined a course.';
create index course_enrollments_user on public.course_enrollments (user_id, enrolled_at desc);

create table public.lesson_progress (
  user_id uuid not null default auth.uid() references public.users on delete cascade,
  lesson_id uuid not null references public.course_lessons on delete cascade,
  completed_at public.moment,
  updated_at public.moment not null default now(),
  primary key (user_id, lesson_id)
);
comment on table public.lesson_progress is 'A learner''s tick on a lesson. It stays when they leave the course.';
create index lesson_progress_lesson on public.lesson_progress (lesson_id);

create table public.quizzes (
  id uuid primary key default public.new_id(),
  course_id uuid not null unique references public.courses on delete cascade,
  title text not null check (char_length(title) <= 120),
  pass_score integer not null default 70 check (pass_score between 0 and 100)
);
comment on table public.quizzes is 'The final quiz of a course, with its pass mark in percent.';

create table public.quiz_questions (
  id uuid primary key default public.new_id(),
  quiz_id uuid not null references public.quizzes on delete cascade,
  position public.quantity not null,
  prompt text not null check (char_length(prompt) between 1 and 500),
  options text[] not null check (public.list_fits(options, 6) and cardinality(options) >= 2),
  correct_idx integer not null check (correct_idx >= 0 and correct_idx < cardinality(options))
);
comment on table public.quiz_questions is 'A question with its right answer, and so for the teacher''s eyes only.';
create index quiz_questions_quiz on public.quiz_questions (quiz_id, position);

create table public.quiz_attempts (
  id uuid primary key default gen_random_uuid(),
  quiz_id uuid not null references public.quizzes on delete cascade,
  user_id uuid not null references public.users on delete cascade,
  score integer not null check (score between 0 and 100),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.quiz_attempts is 'One marked go at a quiz.';
create index quiz_attempts_quiz on public.quiz_attempts (quiz_id, user_id, score desc);
create index quiz_attempts_user on public.quiz_attempts (user_id);

create table public.certificates (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users on delete cascade,
  course_id uuid not null references public.courses on delete cascade,
  issued_at timestamptz not null default clock_timestamp(),
  unique (user_id, course_id)
);
comment on table public.certificates is 'Proof that somebody finished a course.';
create index certificates_course on public.certificates (course_id);

-- Rules

create function public.my_taught_courses() returns table (course_id uuid)
language sql stable security definer set search_path = '' rows 10
as $$ select id from public.courses where instructor_id = auth.uid() $$;
grant execute on function public.my_taught_courses() to authenticated;

alter table public.courses enable row level security;
grant select, delete,
  insert (id, instructor_id, title, description, cover_url, category, level, is_published),
  update (title, description, cover_url, category, level, is_published) on public.courses to authenticated;
create policy "published courses" on public.courses for select to authenticated using (is_published);
create policy "own courses" on public.courses to authenticated using (instructor_id = (select auth.uid()));

alter table public.course_lessons enable row level security;
grant select, delete, insert (id, course_id, position, title, content_md, video_url, duration_s),
  update (title, content_md, video_url, duration_s) on public.course_lessons to authenticated;
create policy "lessons of readable courses" on public.course_lessons for select to authenticated
  using (exists (select from public.courses c where c.id = course_id));
create policy "the teacher writes lessons" on public.course_lessons to authenticated
  using (course_id in (select course_id from public.my_taught_courses()));

alter table public.course_enrollments enable row level security;
grant select, delete, insert (course_id, user_id) on public.course_enrollments to authenticated;
create policy "own enrolments" on public.course_enrollments to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from public.courses c where c.id = course_id));

alter table public.lesson_progress enable row level security;
grant select, insert (user_id, lesson_id, completed_at, updated_at),
  update (user_id, lesson_id, completed_at, updated_at) on public.lesson_progress to authenticated;
create policy "own ticks, in courses that I joined" on public.lesson_progress to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (
    select from public.course_lessons l join public.course_enrollments e using (course_id)
    where l.id = lesson_id and e.user_id = (select auth.uid())
  ));

alter table public.quizzes enable row level security;
grant select, delete, insert (id, course_id, title, pass_score), update (title, pass_score) on public.quizzes to authenticated;
create policy "quizzes of readable courses" on public.quizzes for select to authenticated
  using (exists (select from public.courses c where c.id = course_id));
create policy "the teacher writes the quiz" on public.quizzes to authenticated
  using (course_id in (select course_id from public.my_taught_courses()));

alter table public.quiz_questions enable row level security;
grant select, delete, insert (id, quiz_id, position, prompt, options, correct_idx),
  update (prompt, options, correct_idx) on public.quiz_questions to authenticated;
create policy "the teacher only" on public.quiz_questions to authenticated
  using (quiz_id in (select q.id from public.quizzes q join public.my_taught_courses() using (course_id)));

alter table public.quiz_attempts enable row level security;
grant select on public.quiz_attempts to authenticated;
create policy "own attempts" on public.quiz_attempts for select to authenticated using (user_id = (select auth.uid()));

alter table public.certificates enable row level security;
grant select on public.certificates to authenticated;
create policy "the learner and the teacher" on public.certificates for select to authenticated
  using (user_id = (select auth.uid()) or course_id in (select course_id from public.my_taught_courses()));

-- Functions: counts, which are read like columns of a course

create function public.may_read_course(p_course uuid) returns boolean
language sql stable security definer set search_path = ''
as $$ select exists (select from public.courses where id = p_course and (is_published or instructor_id = auth.uid())) $$;

create function public.course_lesson_count(public.courses) returns integer
language sql stable set search_path = ''
as $$ select count(*)::integer from public.course_lessons where course_id = $1.id $$;
grant execute on function public.course_lesson_count(public.courses) to authenticated;

create function public.course_learner_count(public.courses) returns integer
language sql stable security definer set search_path = ''
as $$ select count(*)::integer from public.course_enrollments where course_id = $1.id and public.may_read_course($1.id) $$;
grant execute on function public.course_learner_count(public.courses) to authenticated;

-- Functions: teaching

create function public.learn_move_lesson(p_lesson uuid, p_dir integer) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  course uuid;
  lessons uuid[];
  here integer;
  there integer;
begin
  select c.id into course from public.courses c join public.course_lessons l on l.course_id = c.id
    where l.id = p_lesson and c.instructor_id = auth.uid() for no key update of c;
  if course is null then
    raise exception 'Only the teacher can change the order of the lessons.' using errcode = 'PT403';
  end if;
  lessons := array(select id from public.course_lessons where course_id = course order by position, id);
  here := array_position(lessons, p_lesson);
  there := here + sign(p_dir);
  if lessons[there] is null then
    return;
  end if;
  lessons[here] := lessons[there];
  lessons[there] := p_lesson;
  -- All are numbered afresh: swapping two equal positions would move nothing.
  update public.course_lessons set position = array_position(lessons, id) where id = any (lessons);
end $$;
grant execute on function public.learn_move_lesson(uuid, integer) to authenticated;

-- Functions: learning

create function public.learn_quiz_questions(p_course uuid) returns table (
  quiz_id uuid, quiz_title text, pass_score integer, question_id uuid, q_position integer, prompt text, options text[]
)
language sql stable security definer set search_path = '' rows 20
as $$
  select z.id, z.title, z.pass_score, q.id, q.position, q.prompt, q.options
  from public.quizzes z join public.quiz_questions q on q.quiz_id = z.id
  where z.course_id = p_course and public.may_read_course(p_course)
  order by q.position, q.id
$$;
comment on function public.learn_quiz_questions(uuid) is 'The questions of a course''s quiz, without the right answers.';
grant execute on function public.learn_quiz_questions(uuid) to authenticated;

create function public.require_learner(p_course uuid) returns void
language plpgsql stable security definer set search_path = ''
as $$
begin
  if not public.may_read_course(p_course)
    or not exists (select from public.course_enrollments where course_id = p_course and user_id = auth.uid()) then
    raise exception 'Join the course first.' using errcode = 'PT403';
  end if;
end $$;

create function public.learn_finish_course(p_course uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  quiz public.quizzes;
  done integer;
  total integer;
  completed boolean;
begin
  perform public.require_learner(p_course);
  select count(p.completed_at), count(*) into done, total
    from public.course_lessons l
    left join public.lesson_progress p on p.lesson_id = l.id and p.user_id = auth.uid()
    where l.course_id = p_course;
  -- A quiz without questions holds nobody back: learners can't see it.
  select * into quiz from public.quizzes z
    where z.course_id = p_course and exists (select from public.quiz_questions where quiz_id = z.id);
  completed := total > 0 and done = total and (quiz.id is null or exists (
    select from public.quiz_attempts where quiz_id = quiz.id and user_id = auth.uid() and score >= quiz.pass_score
  ));
  if completed then
    insert into public.certificates (user_id, course_id) values (auth.uid(), p_course) on conflict do nothing;
    update public.course_enrollments set completed_at = now()
      where course_id = p_course and user_id = auth.uid() and completed_at is null;
  end if;
  return jsonb_build_object(
    'completed', completed,
    'certificate_id', (select id from public.certificates where course_id = p_course and user_id = auth.uid()),
    'has_quiz', quiz.id is not null, 'pass_score', quiz.pass_score, 'lessons_done', done, 'lessons_total', total);
end $$;
comment on function public.learn_finish_course(uuid) is
  'Where the caller stands in a course. With every lesson done and the quiz passed, gives the certificate, once.';
grant execute on function public.learn_finish_course(uuid) to authenticated;

create function public.learn_submit_quiz(p_course uuid, p_answers integer[]) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  quiz public.quizzes;
  rights integer[];
  correct integer;
  score integer;
begin
  perform public.require_learner(p_course);
  select * into quiz from public.quizzes where course_id = p_course;
  rights := array(select correct_idx from public.quiz_questions where quiz_id = quiz.id order by position, id);
  if cardinality(rights) = 0 then
    raise exception 'This course has no quiz.';
  end if;
  if cardinality(p_answers) is distinct from cardinality(rights) then
    raise exception 'The teacher has changed the questions. Open the quiz again.';
  end if;
  select count(*) into correct from unnest(rights, p_answers) as pair (wanted, given) where wanted = given;
  score := round(100.0 * correct / cardinality(rights));
  insert into public.quiz_attempts (quiz_id, user_id, score) values (quiz.id, auth.uid(), score);
  return jsonb_build_object(
    'score', score, 'correct', correct, 'total', cardinality(rights), 'passed', score >= quiz.pass_score,
    'pass_score', quiz.pass_score, 'key', rights, 'finish', public.learn_finish_course(p_course));
end $$;
comment on function public.learn_submit_quiz(uuid, integer[]) is
  'Marks an attempt and keeps its score. The right answers are told only with a marked attempt.';
grant execute on function public.learn_submit_quiz(uuid, integer[]) to authenticated;

-- Triggers

create trigger refuse_too_many after insert on public.course_lessons for each row
  execute function public.refuse_too_many('course_id', 200, 'A course can have up to 200 lessons.');
create trigger refuse_too_many after insert on public.quiz_questions for each row
  execute function public.refuse_too_many('quiz_id', 100, 'A quiz can have up to 100 questions.');
