-- Shopping lists, which several people can tick at once.

create table public.shopping_lists (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  title public.short_text not null default 'Shopping list' check (btrim(title) <> ''),
  shared_with uuid[] not null default '{}' check (public.list_fits(shared_with, 50)),
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.shopping_lists is 'A list, for its owner and the people it is shared with.';
create index on public.shopping_lists (owner_id);
create index on public.shopping_lists using gin (shared_with);

create table public.shopping_list_items (
  id uuid primary key default public.new_id(),
  list_id uuid not null references public.shopping_lists on delete cascade,
  added_by uuid default auth.uid() references public.users on delete set null,
  name public.short_text not null check (btrim(name) <> ''),
  quantity public.short_text,
  category public.short_text,
  checked boolean not null default false,
  added_at timestamptz not null default clock_timestamp()
);
comment on table public.shopping_list_items is 'Something to buy.';
create index on public.shopping_list_items (list_id);
create index on public.shopping_list_items (added_by);

-- Rules

alter table public.shopping_lists enable row level security;
grant select, delete, insert (id, title), update (title, shared_with) on public.shopping_lists to authenticated;
create policy "own lists" on public.shopping_lists to authenticated using (owner_id = (select auth.uid()));
create policy "shared with me" on public.shopping_lists for select to authenticated
  using (shared_with @> array[(select auth.uid())] and not public.are_blocked(owner_id, (select auth.uid())));

alter table public.shopping_list_items enable row level security;
grant select, delete, insert (id, list_id, name, quantity, category), update (checked)
  on public.shopping_list_items to authenticated;
create policy "everybody on the list" on public.shopping_list_items to authenticated
  using (list_id in (select id from public.shopping_lists));

-- Triggers

create function public.guard_list_sharing() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  if exists (
    select from unnest(new.shared_with) person
    where person <> all (old.shared_with) and not public.may_reach('contacts_only', person, new.owner_id)
  ) then
    raise exception 'You can share a list only with people who have you as a contact.' using errcode = 'PT403';
  end if;
  return new;
end $$;
comment on function public.guard_list_sharing() is
  'Messages are added to a person''s newest list, so a stranger who could put one there would get to read them.';
create trigger guard_sharing before update of shared_with on public.shopping_lists
  for each row execute function public.guard_list_sharing();

create trigger refuse_too_many after insert on public.shopping_list_items for each row
  execute function public.refuse_too_many('list_id', 1000, 'A list can have up to 1,000 items. Clear the checked ones first.');

alter publication supabase_realtime add table public.shopping_list_items;
