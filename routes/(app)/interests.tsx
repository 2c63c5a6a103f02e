export { InterestsScreen as default } from '@/components/account/onboarding/InterestsScreen';
