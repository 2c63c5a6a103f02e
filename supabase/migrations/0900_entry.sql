-- Live events and files don't pass check_request, so their tables ask themselves whether a person may be here:
-- a suspended account, a sign-in that still owes its second factor and a device signed out elsewhere hear nothing.

do $$
declare
  live record;
begin
  -- user_sessions stays open: it is where a device learns that it was signed out.
  for live in
    select schemaname, tablename from pg_publication_tables
    where pubname = 'supabase_realtime' and schemaname = 'public' and tablename <> 'user_sessions'
  loop
    execute format(
      'create policy "only people who may be here" on %I.%I as restrictive for select to authenticated
        using ((select public.may_enter()))', live.schemaname, live.tablename);
  end loop;
end $$;

-- The few requests that check_request lets through for everybody could embed other tables, by way of this one.
create policy "only people who may be here" on public.users as restrictive for select to authenticated
  using ((select public.may_enter()));
create policy "only people who may be here" on storage.objects as restrictive to authenticated
  using ((select public.may_enter())) with check ((select public.may_enter()));
create policy "only people who may be here" on realtime.messages as restrictive to authenticated
  using ((select public.may_enter())) with check ((select public.may_enter()));
