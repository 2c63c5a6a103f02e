export { TripsScreen as default } from '@/components/everyday/trips/TripsScreen';
