export { ActivityScreen as default } from '@/components/inbox/ActivityScreen';
