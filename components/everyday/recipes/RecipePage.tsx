/*
 * Shows one recipe in a modal, with its figures, ingredients and steps, and lets its owner delete
 * it. The row handed in supplies only the id and the owner; everything on the page comes from a
 * load of its own, so a recipe that has gone since the list was read shows the `MISSING` text.
 * After a deletion the lists are read again before the page closes.
 */
import { StyleSheet, View } from 'react-native';
import { Column, Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { StatTiles } from '@/components/ui/display/StatTiles';
import { Words } from '@/components/ui/display/Words';
import { FormModal } from '@/components/ui/FormModal';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import {
  deleteRecipe,
  getRecipeWithDetails,
  type RecipeIngredientRow,
  type RecipeRow,
} from '@/queries/everyday/recipes';

const MISSING = {
  icon: 'restaurant-outline',
  title: 'Recipe not available',
  body: 'It was deleted, or is no longer public.',
} as const;

/**
 * Joins the parts that are filled in: "2", "cups", "flour" and the note "sifted" give "2 cups
 * flour — sifted". With only a name, the line is just the name, without spaces or a dash left
 * over.
 */
const ingredientLine = ({ quantity, unit, name, notes }: RecipeIngredientRow) =>
  [quantity, unit, name, notes && `— ${notes}`].filter(Boolean).join(' ');

/** A recipe to cook from, over the list that it was chosen in. */
export function RecipePage({
  recipe: { id, owner_id },
  onClose,
}: {
  recipe: RecipeRow;
  onClose: () => void;
}) {
  // Decides only whether the delete button is drawn.
  const isMine = owner_id === useMyUserId();
  // The key starts with "recipe", while the lists use "recipes", so reloading the lists after a
  // deletion doesn't name this page's load.
  const details = useLoad(['recipe', id], () => getRecipeWithDetails(id));
  const { write } = useWrite();

  // The question comes first, then the write. A refusal or a failed write ends here with the page
  // still open and the lists untouched.
  async function remove() {
    if (
      !(await confirmDestructive('Delete this recipe?')) ||
      !(await write('Could not delete', () => deleteRecipe(id)))
    )
      return;
    // Awaited before closing, so that the list underneath has been asked for again by the time it
    // is back in view.
    await reloadAll(['recipes']);
    onClose();
  }

  return (
    <FormModal
      visible
      title="Recipe"
      closeLabel="Close"
      onClose={onClose}
      action={isMine && <IconButton icon="trash-outline" label="Delete recipe" onPress={remove} />}
    >
      <Loaded load={details} failure="Could not load the recipe" missing={MISSING}>
        {({ recipe, ingredients, steps }) => (
          <Column gap="s">
            {!!recipe.cover_url && (
              <Cover url={recipe.cover_url} icon="restaurant-outline" style={styles.cover} />
            )}
            <Words kind="large">{recipe.title}</Words>
            {!!recipe.description && <Words>{recipe.description}</Words>}
            <Figures recipe={recipe} />
            {ingredients.length > 0 && <SectionLabel style={styles.label}>INGREDIENTS</SectionLabel>}
            {ingredients.map((ingredient) => (
              <Line key={ingredient.id} style={styles.line}>
                <Words tone="accent">•</Words>
                <Words selectable style={styles.text}>
                  {ingredientLine(ingredient)}
                </Words>
              </Line>
            ))}
            {steps.length > 0 && <SectionLabel style={styles.label}>STEPS</SectionLabel>}
            {steps.map((step) => (
              <Step key={step.id} number={step.step_number} text={step.instruction} />
            ))}
          </Column>
        )}
      </Loaded>
    </FormModal>
  );
}

/**
 * A figure that is null or 0 gets no tile: servings 4, no preparation time and 30 minutes of
 * cooking give "SERVES 4" and "COOK 30m".
 */
function Figures({ recipe: { servings, prep_time_min, cook_time_min } }: { recipe: RecipeRow }) {
  const stats = [
    ...(servings ? [{ label: 'SERVES', value: servings }] : []),
    ...(prep_time_min ? [{ label: 'PREP', value: `${prep_time_min}m` }] : []),
    ...(cook_time_min ? [{ label: 'COOK', value: `${cook_time_min}m` }] : []),
  ];
  // The comparison yields `false`, which React skips. A bare `stats.length` would yield 0, and
  // React Native can't draw a number outside a text element.
  return stats.length > 0 && <StatTiles stats={stats} />;
}

/**
 * The number is the stored `step_number`, not the position in the array, so steps appear in the
 * order they arrive with whatever numbers they carry.
 */
function Step({ number, text }: { number: number; text: string }) {
  const colors = useSurfaceColors();
  return (
    <Line gap="m" style={styles.line}>
      <View style={[styles.number, { backgroundColor: colors.button }]}>
        <Words kind="muted" style={{ color: colors.onButton, fontWeight: '700' }}>
          {number}
        </Words>
      </View>
      <Words selectable style={styles.text}>
        {text}
      </Words>
    </Line>
  );
}

/**
 * The badge has minimum sizes rather than fixed ones, so a longer number or larger type can widen
 * it. `flex: 1` makes long text wrap beside the bullet or badge, and `flex-start` keeps that mark
 * at the first line.
 */
const styles = StyleSheet.create({
  cover: { borderRadius: radius.m },
  label: { marginBottom: 0 },
  line: { alignItems: 'flex-start' },
  text: { flex: 1 },
  number: {
    minWidth: 24,
    minHeight: 24,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
