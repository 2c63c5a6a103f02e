import { Pair } from '@/components/everyday/Pair';
import { FormSheet } from '@/components/ui/FormSheet';
import { reloadAll } from '@/components/ui/load/loads';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { showAlert } from '@/lib/feedback/alerts';
import { orNull } from '@/lib/text/words';
import { createRecipe, setRecipeIngredients, setRecipeSteps } from '@/queries/everyday/recipes';

const EMPTY = {
  title: '',
  description: '',
  cuisine: '',
  servings: '',
  ingredients: '',
  steps: '',
  is_public: false,
};

const linesOf = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);

async function storeRecipe({
  title,
  description,
  cuisine,
  servings,
  ingredients,
  steps,
  is_public,
}: typeof EMPTY) {
  const serves = Number.parseInt(servings, 10);
  const { id } = await createRecipe({
    title: title.trim(),
    description: orNull(description),
    cuisine: orNull(cuisine),
    servings: serves >= 0 ? serves : null,
    is_public,
  });
  const parts = await Promise.all([
    setRecipeIngredients(id, linesOf(ingredients)),
    setRecipeSteps(id, linesOf(steps)),
  ]);
  const failure = parts.find(({ error }) => error)?.error;
  if (failure) showAlert('Recipe saved, but not all of it', failure.message);
  await reloadAll(['recipes']);
}

export function NewRecipeSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const [draft, set] = useDraft(EMPTY);
  const { write, busy } = useWrite();

  async function create() {
    if (!(await write('Could not create', () => storeRecipe(draft)))) return;
    onClose();
    set(EMPTY);
  }

  return (
    <FormSheet
      visible={visible}
      title="New recipe"
      onClose={onClose}
      onSave={create}
      saveLabel="Create recipe"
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
