export { AppsScreen as default } from '@/components/shell/apps/AppsScreen';
