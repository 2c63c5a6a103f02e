export { SettingsHub as default } from '@/components/settings/hub/SettingsHub';
