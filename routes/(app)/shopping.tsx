export { ShoppingScreen as default } from '@/components/everyday/shopping/ShoppingScreen';
