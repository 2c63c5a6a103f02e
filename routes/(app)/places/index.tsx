export { PlacesScreen as default } from '@/components/everyday/places/PlacesScreen';
