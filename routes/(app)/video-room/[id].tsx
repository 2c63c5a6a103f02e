export { VideoRoomRoute as default } from '@/components/calls/dock/handOff';
