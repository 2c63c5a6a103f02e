export { ChatSettings as default } from '@/components/settings/chat/ChatSettings';
