export { LoginLogScreen as default } from '@/components/account/security/LoginLogScreen';
