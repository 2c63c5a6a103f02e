export { TwoFactorScreen as default } from '@/components/account/security/TwoFactorScreen';
