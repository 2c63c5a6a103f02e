export { BoostScreen as default } from '@/components/commerce/boosts/BoostScreen';
