export { LanguageSettings as default } from '@/components/settings/appearance/LanguageSettings';
