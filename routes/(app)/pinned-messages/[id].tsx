export { PinnedMessagesScreen as default } from '@/components/chat/pins/PinnedMessagesScreen';
