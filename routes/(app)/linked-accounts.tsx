export { LinkedAccountsScreen as default } from '@/components/account/security/LinkedAccountsScreen';
