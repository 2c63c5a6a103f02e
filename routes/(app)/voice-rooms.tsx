export { VoiceRoomsScreen as default } from '@/components/rooms/RoomsScreen';
