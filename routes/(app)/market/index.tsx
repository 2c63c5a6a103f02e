export { MarketScreen as default } from '@/components/commerce/market/MarketScreen';
