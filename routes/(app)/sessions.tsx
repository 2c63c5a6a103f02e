export { SessionsScreen as default } from '@/components/account/security/SessionsScreen';
