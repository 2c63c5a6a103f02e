/*
 * Stores recipes in three tables: the recipe itself, its ingredients and its numbered steps.
 * createRecipe and updateRecipe write only the first, so a caller needs the recipe's id before it
 * can fill the other two with setRecipeIngredients and setRecipeSteps. getRecipeWithDetails brings
 * the three together again in their stored order.
 */
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';

export type RecipeRow = Tables<'recipes'>;
export type RecipeIngredientRow = Tables<'recipe_ingredients'>;
export type RecipeFields = Pick<RecipeRow, 'title' | 'description' | 'cuisine' | 'servings' | 'is_public'>;

const NEWEST_FIRST = { ascending: false };

export const listMyRecipes = (me: string) =>
  unwrap(supabase.from('recipes').select().eq('owner_id', me).order('created_at', NEWEST_FIRST));

export const listPublicRecipes = (limit = 50) =>
  unwrap(
    supabase.from('recipes').select().eq('is_public', true).order('created_at', NEWEST_FIRST).limit(limit),
  );

export async function getRecipeWithDetails(id: string) {
  // All three reads need only the id, so they run side by side. Without a recipe the result is
  // null, whatever the other two found.
  const [recipe, ingredients, steps] = await Promise.all([
    unwrap(supabase.from('recipes').select().eq('id', id).maybeSingle()),
    unwrap(supabase.from('recipe_ingredients').select().eq('recipe_id', id).order('ordering')),
    unwrap(supabase.from('recipe_steps').select().eq('recipe_id', id).order('step_number')),
  ]);
  return recipe && { recipe, ingredients, steps };
}

export const createRecipe = (fields: RecipeFields, id?: string) =>
  unwrap(
    madeRow(
      id,
      supabase
        .from('recipes')
        .insert({ ...fields, id })
        .select('id')
        .single(),
    ),
  );

export const updateRecipe = (id: string, fields: Partial<RecipeFields>) =>
  changed(supabase.from('recipes').update(fields).eq('id', id).select('id'));

export const deleteRecipe = (id: string) =>
  changed(supabase.from('recipes').delete().eq('id', id).select('id'));

/** Replaces all of a recipe's ingredients. */
export async function setRecipeIngredients(recipeId: string, names: string[]) {
  const cleared = await supabase.from('recipe_ingredients').delete().eq('recipe_id', recipeId);
  // After a failed delete the old rows are still there, and an insert would mix the new ones with
  // them. An empty list is done once the old rows are gone.
  if (cleared.error || !names.length) return cleared;
  // The place in the list becomes the ordering: ['flour', 'eggs'] is stored with 0 and 1, and is
  // read back in that order.
  return supabase
    .from('recipe_ingredients')
    .insert(names.map((name, ordering) => ({ recipe_id: recipeId, name, ordering })));
}

/** Replaces all of a recipe's steps. */
export async function setRecipeSteps(recipeId: string, instructions: string[]) {
  const cleared = await supabase.from('recipe_steps').delete().eq('recipe_id', recipeId);
  if (cleared.error || !instructions.length) return cleared;
  // Steps count from 1, unlike the ingredients: the first instruction gets step_number 1, the
  // second 2.
  return supabase.from('recipe_steps').insert(
    instructions.map((instruction, index) => ({
      recipe_id: recipeId,
      instruction,
      step_number: index + 1,
    })),
  );
}
