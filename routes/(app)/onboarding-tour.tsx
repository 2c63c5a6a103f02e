export { OnboardingTour as default } from '@/components/account/onboarding/OnboardingTour';
