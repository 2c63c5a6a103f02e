export { LoginScreen as default } from '@/components/account/auth/LoginScreen';
