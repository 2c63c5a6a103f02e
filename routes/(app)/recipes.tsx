export { RecipesScreen as default } from '@/components/everyday/recipes/RecipesScreen';
