export { ChatLabelsScreen as default } from '@/components/inbox/labels/ChatLabelsScreen';
