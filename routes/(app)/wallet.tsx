export { WalletScreen as default } from '@/components/commerce/wallet/WalletScreen';
