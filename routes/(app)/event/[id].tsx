export { EventScreen as default } from '@/components/publishing/events/EventScreen';
