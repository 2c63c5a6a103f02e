export { BotsScreen as default } from '@/components/assistant/bots/BotsScreen';
