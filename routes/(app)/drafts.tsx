export { DraftsScreen as default } from '@/components/inbox/drafts/DraftsScreen';
