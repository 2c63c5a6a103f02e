export { EventsScreen as default } from '@/components/publishing/events/EventsScreen';
