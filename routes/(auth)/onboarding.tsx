export { OnboardingScreen as default } from '@/components/account/onboarding/OnboardingScreen';
