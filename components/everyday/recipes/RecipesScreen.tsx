/*
 * Lists the user's own recipes and the public ones under two tabs, opens a chosen one over the
 * list and offers a sheet for a new one. Both loads belong to the screen, not to a tab, so
 * switching tabs only picks which one the list shows. `open` and `creating` decide what lies on
 * top; the page and the sheet each clear theirs through `onClose`.
 */
import { useState } from 'react';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Tabs } from '@/components/ui/display/Tabs';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { useLoad } from '@/components/ui/load/useLoad';
import { Cover } from '@/components/ui/pictures/Picture';
import { Screen } from '@/components/ui/Screen';
import { useMyUserId } from '@/lib/user/session';
import { listMyRecipes, listPublicRecipes, type RecipeRow } from '@/queries/everyday/recipes';
import { NewRecipeSheet } from './NewRecipeSheet';
import { RecipePage } from './RecipePage';

const TABS = [
  { key: 'mine', label: 'My recipes' },
  { key: 'public', label: 'Discover' },
] as const;

/**
 * The limit handed to `listPublicRecipes`; Discover asks for no further page.
 */
const MOST_PUBLIC = 40;

export function RecipesScreen() {
  // Without a user the id is an empty string, which also keeps the load of own recipes switched
  // off.
  const me = useMyUserId() ?? '';
  const [tab, setTab] = useState<'mine' | 'public'>('mine');
  const mine = useLoad(['recipes', me], () => listMyRecipes(me), { enabled: !!me });
  const everybodys = useLoad(['recipes', 'public'], () => listPublicRecipes(MOST_PUBLIC));
  // Holds the whole row, because the page needs its owner as well as its id. Null means that no
  // page is open.
  const [open, setOpen] = useState<RecipeRow | null>(null);
  const [creating, setCreating] = useState(false);
  const add = () => setCreating(true);
  // Only the user's own tab offers to add a recipe when it is empty.
  const nothing =
    tab === 'mine'
      ? { title: 'No recipes yet', action: 'Add a recipe', onAction: add }
      : { title: 'No public recipes' };

  // The `key` gives each tab a list of its own, so nothing that the list component remembers
  // carries over from the other tab.
  return (
    <Screen>
      <ToolHeader action={{ icon: 'add', label: 'New recipe', onPress: add }} />
      <Tabs tabs={TABS} value={tab} onChange={setTab} />
      <LoadedList
        key={tab}
        load={tab === 'mine' ? mine : everybodys}
        failure="Could not load recipes"
        spaced
        row={(recipe) => <RecipeCard recipe={recipe} onPress={() => setOpen(recipe)} />}
        empty={{ icon: 'restaurant-outline', ...nothing }}
      />
      {open && <RecipePage recipe={open} onClose={() => setOpen(null)} />}
      <NewRecipeSheet visible={creating} onClose={() => setCreating(false)} />
    </Screen>
  );
}

function RecipeCard({ recipe, onPress }: { recipe: RecipeRow; onPress: () => void }) {
  const { title, description, cuisine, servings, cover_url } = recipe;
  // A missing time counts as 0: 15 minutes of preparation and no cooking time show "15m". With
  // both missing the sum is 0 and the pill is left out.
  const minutes = (recipe.prep_time_min ?? 0) + (recipe.cook_time_min ?? 0);
  return (
    <Card row label={title} onPress={onPress}>
      <Cover url={cover_url} icon="restaurant-outline" size={72} />
      <Column gap="xs" grow>
        <Words kind="title" numberOfLines={2}>
          {title}
        </Words>
        {!!description && (
          <Words kind="muted" numberOfLines={2}>
            {description}
          </Words>
        )}
        <Line gap="xs" wrap>
          {!!cuisine && <Pill label={cuisine} tone="accent" />}
          {!!servings && <Pill icon="people-outline" label={String(servings)} tone="muted" />}
          {minutes > 0 && <Pill icon="time-outline" label={`${minutes}m`} tone="muted" />}
        </Line>
      </Column>
    </Card>
  );
}
