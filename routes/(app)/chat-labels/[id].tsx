export { ChatLabelScreen as default } from '@/components/inbox/labels/ChatLabelScreen';
