export { AccessibilitySettings as default } from '@/components/settings/appearance/AccessibilitySettings';
