export { BoostScreen as default } from '@/components/commerce/boost/BoostScreen';
