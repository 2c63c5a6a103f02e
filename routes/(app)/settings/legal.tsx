export { LegalScreen as default } from '@/components/settings/hub/LegalScreen';
