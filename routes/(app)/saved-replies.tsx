export { SavedRepliesScreen as default } from '@/components/workspace/savedReplies/SavedRepliesScreen';
