export { CoinsScreen as default } from '@/components/commerce/CoinsScreen';
