export { CoinsScreen as default } from '@/components/commerce/coins/CoinsScreen';
