export { StreamsScreen as default } from '@/components/rooms/streams/StreamsScreen';
