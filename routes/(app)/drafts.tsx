export { DraftsScreen as default } from '@/components/inbox/DraftsScreen';
