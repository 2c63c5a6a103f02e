export { redirectSystemPath } from '@/lib/navigation';
