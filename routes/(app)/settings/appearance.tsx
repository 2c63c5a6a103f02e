export { AppearanceSettings as default } from '@/components/settings/appearance/AppearanceSettings';
