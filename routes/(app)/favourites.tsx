export { FavouritesScreen as default } from '@/components/inbox/favourites/FavouritesScreen';
