-- Recipes, private or for everybody.

create table public.recipes (
  id uuid primary key default public.new_id(),
  owner_id uuid not null default auth.uid() references public.users on delete cascade,
  title public.short_text not null check (btrim(title) <> ''),
  description public.note_text,
  cuisine public.short_text,
  servings public.quantity,
  prep_time_min public.quantity,
  cook_time_min public.quantity,
  cover_url public.media_address,
  is_public boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.recipes is 'A recipe. A public one is listed under Discover.';
create index on public.recipes (owner_id, created_at desc);
create index on public.recipes (created_at desc) where is_public;

create table public.recipe_ingredients (
  id uuid primary key default gen_random_uuid(),
  recipe_id uuid not null references public.recipes on delete cascade,
  name public.note_text not null,
  quantity public.short_text,
  unit public.short_text,
  notes public.short_text,
  ordering public.quantity not null
);
comment on table public.recipe_ingredients is 'A line of a recipe''s ingredients, counted from 0.';
create index on public.recipe_ingredients (recipe_id, ordering);

create table public.recipe_steps (
  id uuid primary key default gen_random_uuid(),
  recipe_id uuid not null references public.recipes on delete cascade,
  step_number public.quantity not null,
  instruction public.note_text not null,
  image_url public.media_address,
  duration_sec public.quantity
);
comment on table public.recipe_steps is 'A step of a recipe, counted from 1.';
create index on public.recipe_steps (recipe_id, step_number);

-- Rules

alter table public.recipes enable row level security;
grant select, delete, insert (id, title, description, cuisine, servings, is_public),
  update (title, description, cuisine, servings, is_public) on public.recipes to authenticated;
create policy "own recipes" on public.recipes to authenticated using (owner_id = (select auth.uid()));
create policy "public recipes" on public.recipes for select to authenticated
  using (is_public and not public.are_blocked(owner_id, (select auth.uid())));

alter table public.recipe_ingredients enable row level security;
grant select, delete, insert (recipe_id, name, quantity, unit, notes, ordering) on public.recipe_ingredients to authenticated;
create policy "in own recipes" on public.recipe_ingredients to authenticated
  using (recipe_id in (select id from public.recipes where owner_id = (select auth.uid())));
create policy "with the recipe" on public.recipe_ingredients for select to authenticated
  using (exists (select from public.recipes r where r.id = recipe_id));

alter table public.recipe_steps enable row level security;
grant select, delete, insert (recipe_id, step_number, instruction) on public.recipe_steps to authenticated;
create policy "in own recipes" on public.recipe_steps to authenticated
  using (recipe_id in (select id from public.recipes where owner_id = (select auth.uid())));
create policy "with the recipe" on public.recipe_steps for select to authenticated
  using (exists (select from public.recipes r where r.id = recipe_id));

-- Triggers

create trigger refuse_too_many after insert on public.recipe_ingredients for each row
  execute function public.refuse_too_many('recipe_id', 200, 'A recipe can have up to 200 ingredients.');
create trigger refuse_too_many after insert on public.recipe_steps for each row
  execute function public.refuse_too_many('recipe_id', 200, 'A recipe can have up to 200 steps.');
