export { ThemesScreen as default } from '@/components/settings/themes/ThemesScreen';
