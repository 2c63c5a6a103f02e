export { PrivacySettings as default } from '@/components/settings/privacy/PrivacySettings';
