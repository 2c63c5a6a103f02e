export { PaymentsSettings as default } from '@/components/commerce/wallet/PaymentsSettings';
