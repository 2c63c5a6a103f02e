export { VideoRoomsScreen as default } from '@/components/rooms/RoomsScreen';
