export { CreateAdScreen as default } from '@/components/commerce/ads/CreateAdScreen';
