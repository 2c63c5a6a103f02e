export { AiSettings as default } from '@/components/settings/ai/AiSettings';
