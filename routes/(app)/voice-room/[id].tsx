export { VoiceRoomRoute as default } from '@/components/calls/dock/handOff';
