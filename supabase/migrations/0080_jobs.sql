-- What happens by itself, once a minute: hosted by pg_cron, embedded by a ticker of the server.

create function public.archive_empty_chats() returns integer
language plpgsql security definer set search_path = ''
as $$
declare
  archived integer;
begin
  -- Direct and saved chats whose people are gone can be opened by nobody any more.
  delete from public.conversations c where c.type in ('dm', 'saved') and c.created_at < now() - interval '1 day'
    and not exists (select from public.conv_members m where m.conversation_id = c.id);
  -- Leaving writes a message, so the newest one tells since when a group stands empty.
  update public.conversations c set archived_at = now()
    where c.archived_at is null and c.archive_when_empty_days > 0
      and coalesce(c.last_message_at, c.created_at) < now() - make_interval(days => least(c.archive_when_empty_days, 36500))
      and not exists (select from public.conv_members m where m.conversation_id = c.id);
  get diagnostics archived = row_count;
  return archived;
end $$;

insert into public.scheduled_jobs (name, every) values
  ('send_due_messages', 'minute'),
  ('fire_reminders', 'minute'),
  ('purge_expired_messages', 'minute'),
  ('archive_empty_chats', 'hour'),
  ('end_inactive_sessions', 'hour'),
  ('forget_old_areas', 'hour'),
  ('refresh_live_statuses', 'minute');

create function public.run_scheduled_jobs() returns void
language plpgsql security definer set search_path = ''
as $$
declare
  job text;
begin
  for job in
    select name from public.scheduled_jobs where every = 'minute' or extract(minute from now()) = 0 order by position
  loop
    begin
      execute format('select public.%I()', job);
    exception when others then
      -- One job that fails must not keep the others from running.
      raise warning 'Scheduled job % failed: %', job, sqlerrm;
    end;
  end loop;
end $$;
comment on function public.run_scheduled_jobs() is 'Everything that is done once a minute.';
grant execute on function public.run_scheduled_jobs() to service_role;

do $$
begin
  -- Only where pg_cron is loaded and serves this database; elsewhere the server's ticker does the work.
  if exists (select from pg_settings where name = 'cron.database_name' and setting = current_database())
    or exists (select from pg_roles where rolname = 'supabase_admin')
  then
    create extension if not exists pg_cron;
    perform cron.schedule('scheduled-jobs', '* * * * *', 'select public.run_scheduled_jobs()');
  end if;
end $$;
