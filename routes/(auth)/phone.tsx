export { PhoneAuthScreen as default } from '@/components/account/auth/PhoneAuthScreen';
