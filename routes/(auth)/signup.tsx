export { SignUpScreen as default } from '@/components/account/auth/SignUpScreen';
