export { AdvancedSettings as default } from '@/components/settings/account/AdvancedSettings';
