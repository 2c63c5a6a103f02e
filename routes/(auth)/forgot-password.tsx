export { ForgotPasswordScreen as default } from '@/components/account/auth/ForgotPasswordScreen';
