export { MyAdsScreen as default } from '@/components/commerce/ads/MyAdsScreen';
