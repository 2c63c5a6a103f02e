export { StarredScreen as default } from '@/components/chat/StarredScreen';
