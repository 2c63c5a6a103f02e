/*
 * Shows one trip, with the id as key so that each has its own state.
 */
import { useLocalSearchParams } from 'expo-router';
import { TripScreen } from '@/components/everyday/trips/TripScreen';

export default function TripRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <TripScreen key={id} id={id} />;
}
