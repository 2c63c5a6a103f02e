export { RecoveryCodesScreen as default } from '@/components/account/security/RecoveryCodesScreen';
