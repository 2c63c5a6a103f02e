export { PrivacySetupScreen as default } from '@/components/settings/privacy/PrivacySetupScreen';
