import { askForLocation, locationAllowed, roughPlace } from '@/platform/location';
import { shareNearbyLocation } from '@/queries/people/discovery';

export type NearbyOutcome = 'shared' | 'unavailable' | 'no-permission';

/** A phone that can't tell counts as a refusal. */
export const askLocationPermission = (): Promise<boolean> => askForLocation().catch(() => false);

/** Tells the backend roughly where I am. It never brings up the system's question. */
export async function refreshNearbyArea(): Promise<NearbyOutcome> {
  if (!(await locationAllowed().catch(() => false))) return 'no-permission';
  const place = await roughPlace();
  if (!place) return 'unavailable';
  const { error } = await shareNearbyLocation(place.lat, place.lng);
  return error ? 'unavailable' : 'shared';
}
