-- Searching one chat. Under the rules of its table a search could not use the index of texts.

create function public.search_chat(conv uuid, q text, lim integer default 50) returns setof public.messages
language sql stable security definer set search_path = '' rows 50
as $$
  select m.* from unnest(case when btrim(q) <> '' and public.is_conv_member(conv) then
    public.find_messages(array[conv], left(btrim(q), 100), 'infinity', greatest(least(lim, 100), 0))
  end) hit
  join public.messages m on m.id = hit
$$;
comment on function public.search_chat(uuid, text, integer) is 'The newest messages of a chat that hold a text.';
grant execute on function public.search_chat(uuid, text, integer) to authenticated;
