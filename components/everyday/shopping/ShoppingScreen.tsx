/*
 * Picks one of the user's shopping lists and shows it, with chips to switch when there are several
 * and a sheet to create another. The chosen id is only a wish: the list shown is looked up in the
 * loaded lists on each render.
 */
import { useState } from 'react';
import { TitleSheet } from '@/components/everyday/TitleSheet';
import { ChipChoice } from '@/components/ui/Chip';
import { EmptyState } from '@/components/ui/EmptyState';
import { Loaded } from '@/components/ui/load/Loaded';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { useLoad } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { createList, listMyLists } from '@/queries/everyday/shopping';
import { ShoppingList } from './ShoppingList';

export function ShoppingScreen() {
  const lists = useLoad(['shopping', 'lists'], listMyLists);
  const [chosenId, setChosenId] = useState<string>();
  const [creating, setCreating] = useState(false);
  // Falls back to the first list when nothing is chosen or the chosen id isn't among those loaded.
  // It is undefined only when there are no lists or they haven't loaded.
  const list = lists.data?.find(({ id }) => id === chosenId) ?? lists.data?.[0];

  // The new id is chosen before the lists are read again. Until they include it, the lookup above
  // falls back to the first list; then the new one appears without another step.
  async function create(title: string, id: string) {
    setChosenId((await createList(title, id)).id);
    await lists.reload();
  }

  // The `key` on `ShoppingList` starts it afresh for each list, so drafts typed for one list can't
  // be added to another.
  return (
    <Screen>
      <ToolHeader
        title={list?.title ?? 'Shopping'}
        action={{ icon: 'add-circle-outline', label: 'New list', onPress: () => setCreating(true) }}
      />
      <Loaded load={lists} failure="Could not load your lists">
        {(all) =>
          list ? (
            <>
              {all.length > 1 && (
                <ChipChoice<string>
                  scroll
                  options={all.map(({ id, title }) => ({ value: id, label: title, icon: 'basket-outline' }))}
                  value={list.id}
                  onChange={setChosenId}
                />
              )}
              <ShoppingList key={list.id} listId={list.id} />
            </>
          ) : (
            <EmptyState
              icon="basket-outline"
              title="No shopping lists yet"
              action="Create a list"
              onAction={() => setCreating(true)}
            />
          )
        }
      </Loaded>
      <TitleSheet
        visible={creating}
        title="New shopping list"
        placeholder="Title (e.g. Groceries)"
        maxLength={60}
        action="Create list"
        onCreate={create}
        onClose={() => setCreating(false)}
      />
    </Screen>
  );
}
