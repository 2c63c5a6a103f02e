export { SavedRepliesScreen as default } from '@/components/chat/savedReplies/SavedRepliesScreen';
