/*
 * Takes a new recipe in one form and stores it in two writes: first the recipe's own fields, then
 * its ingredients and steps under the id that the first write gave. The draft keeps everything as
 * typed text, and it is converted only on saving. `begunId` is set when the first write succeeded
 * and the second did not; from then on saving updates that recipe instead of creating another.
 */
import { useState } from 'react';
import { Pair } from '@/components/everyday/Pair';
import { FormSheet } from '@/components/ui/FormSheet';
import { reloadAll } from '@/components/ui/load/loads';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { unwrap } from '@/lib/backend/result';
import { orNull } from '@/lib/text/words';
import {
  createRecipe,
  type RecipeFields,
  setRecipeIngredients,
  setRecipeSteps,
  updateRecipe,
} from '@/queries/everyday/recipes';

const EMPTY = {
  title: '',
  description: '',
  cuisine: '',
  servings: '',
  ingredients: '',
  steps: '',
  is_public: false,
};

/**
 * Blank lines vanish and the order stays: "Flour\n\n 2 eggs " gives "Flour" and "2 eggs".
 */
const linesOf = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);

function fieldsOf({ title, description, cuisine, servings, is_public }: typeof EMPTY): RecipeFields {
  // `parseInt` reads the leading digits, so "4-6" is stored as 4. Empty text gives `NaN`, which
  // fails the comparison below and becomes null.
  const serves = Number.parseInt(servings, 10);
  return {
    title: title.trim(),
    description: orNull(description),
    cuisine: orNull(cuisine),
    servings: serves >= 0 ? serves : null,
    is_public,
  };
}

/**
 * Gives back the first result that holds an error, or undefined when both parts were stored.
 */
async function storeLines(id: string, { ingredients, steps }: typeof EMPTY) {
  const parts = await Promise.all([
    setRecipeIngredients(id, linesOf(ingredients)),
    setRecipeSteps(id, linesOf(steps)),
  ]);
  // Comes before the results are looked at, so the lists are read again even when one part came
  // back with an error.
  await reloadAll(['recipes']);
  return parts.find(({ error }) => error);
}

export function NewRecipeSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const [draft, set] = useDraft(EMPTY);
  // A recipe can't be edited later. When only a part of it arrives, the form stays to complete it.
  const [begunId, setBegunId] = useState<string | null>(null);
  const { write, busy } = useWrite();
  const withId = useNewId();

  // Forgetting `begunId` matters as much as emptying the draft: with the old id kept, the next
  // recipe would be written over this one.
  function finish() {
    onClose();
    set(EMPTY);
    setBegunId(null);
  }

  async function storeRecipe() {
    // The `id` that `withId` hands over is passed on to `createRecipe`, and the id used from here
    // on is read from the result.
    if (!begunId) return (await withId(fieldsOf(draft), (id) => createRecipe(fieldsOf(draft), id))).id;
    await unwrap(updateRecipe(begunId, fieldsOf(draft)));
    return begunId;
  }

  // When the first write gives no id, nothing else is sent and the draft stays for another try.
  async function create() {
    const id = (await write('Could not create', storeRecipe))?.value;
    if (!id) return;
    if (await write('Recipe saved, but not all of it', () => storeLines(id, draft))) finish();
    else setBegunId(id);
  }

  // Closing a half-stored recipe goes through `finish`, because its draft belongs to that recipe.
  // Closing before anything was stored only hides the sheet and keeps the draft.
  return (
    <FormSheet
      visible={visible}
      title="New recipe"
      onClose={begunId ? finish : onClose}
      onSave={create}
      saveLabel={begunId ? 'Save the rest' : 'Create recipe'}
      canSave={!!draft.title.trim()}
      busy={busy}
    >
      <TextField
        placeholder="Title"
        autoFocus
        maxLength={120}
        value={draft.title}
        onChangeText={(title) => set({ title })}
      />
      <TextField
        placeholder="Description (optional)"
        multiline
        maxLength={5000}
        value={draft.description}
        onChangeText={(description) => set({ description })}
      />
      <Pair>
        <TextField
          placeholder="Cuisine"
          maxLength={40}
          value={draft.cuisine}
          onChangeText={(cuisine) => set({ cuisine })}
        />
        <TextField
          placeholder="Serves"
          keyboardType="number-pad"
          maxLength={8}
          value={draft.servings}
          onChangeText={(servings) => set({ servings })}
        />
      </Pair>
      <TextField
        placeholder="Ingredients, one per line"
        multiline
        value={draft.ingredients}
        onChangeText={(ingredients) => set({ ingredients })}
      />
      <TextField
        placeholder="Steps, one per line"
        multiline
        value={draft.steps}
        onChangeText={(steps) => set({ steps })}
      />
      <Row
        title="Show in Discover so others can see it"
        on={draft.is_public}
        onChange={(is_public) => set({ is_public })}
        style={{ paddingHorizontal: 0 }}
      />
    </FormSheet>
  );
}
