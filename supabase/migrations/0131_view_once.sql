-- The files of view-once photos and videos. They have no public address: each opening gets one that soon ends.

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
select 'view-once', 'view-once', false, file_size_limit, allowed_mime_types from storage.buckets where id = 'chat-media';

create policy "add own view-once files" on storage.objects for insert to authenticated
  with check (bucket_id = 'view-once' and (storage.foldername(name))[1] = (select auth.uid())::text);
create policy "see own view-once files" on storage.objects for select to authenticated
  using (bucket_id = 'view-once' and (storage.foldername(name))[1] = (select auth.uid())::text);

create function public.remove_view_once_file() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.file_removals (bucket, name) values ('view-once', split_part(old.file, ':', 2))
    on conflict do nothing;
  return null;
end $$;
comment on function public.remove_view_once_file() is 'The file goes with its message too, however that goes.';
create trigger remove_view_once_file after delete on public.view_once_media
  for each row execute function public.remove_view_once_file();

create function public.forget_view_once_media() returns void
language sql security definer set search_path = ''
as $$
  delete from public.view_once_media v using public.messages m
  where m.id = v.message_id and m.view_once_opens > 0
    and not exists (
      select from public.conv_members c
      left join public.view_once_openings o on o.message_id = m.id and o.user_id = c.user_id
      where c.conversation_id = m.conversation_id and c.user_id is distinct from m.sender_id
        -- Whoever opened it last may still be looking.
        and (o.opened_at is null or o.opened_at > now() - interval '10 minutes')
    )
$$;
comment on function public.forget_view_once_media() is 'When everybody has used their one look, the file goes.';
insert into public.scheduled_jobs (name, every) values ('forget_view_once_media', 'minute');
