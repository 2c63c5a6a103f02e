export { StarredScreen as default } from '@/components/chat/stars/StarredScreen';
