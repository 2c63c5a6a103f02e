export { FavouritesScreen as default } from '@/components/inbox/FavouritesScreen';
