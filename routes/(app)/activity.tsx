export { ActivityScreen as default } from '@/components/inbox/activity/ActivityScreen';
