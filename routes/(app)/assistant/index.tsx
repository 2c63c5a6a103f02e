export { AssistantList as default } from '@/components/assistant/chats/AssistantList';
