export { ReactionsSettings as default } from '@/components/settings/chat/ReactionsSettings';
