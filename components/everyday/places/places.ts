/*
 * Holds the kinds that a place can have and turns a position or a found address into one line of
 * text, leaving out whatever is missing.
 */
import { hasCoordinates } from '@/lib/navigation/openMaps';
import type { StreetAddress } from '@/platform/location';
import type { PlaceFields } from '@/queries/everyday/places';

export const PLACE_KINDS = [
  { value: 'home', label: 'Home', icon: 'home', color: '#F59E0B', section: 'Home' },
  { value: 'work', label: 'Work', icon: 'briefcase', color: '#3B82F6', section: 'Work' },
  { value: 'favourite', label: 'Favourite', icon: 'heart', color: '#EC4899', section: 'Favourites' },
  { value: 'other', label: 'Other', icon: 'location', color: '#10B981', section: 'Other places' },
] as const;

/**
 * Null unless `hasCoordinates` accepts the place. Always five decimals: 12.5 and -3.25 become
 * "12.50000, -3.25000".
 */
export const pinOf = (place: Pick<PlaceFields, 'latitude' | 'longitude'>) =>
  hasCoordinates(place) ? `${place.latitude.toFixed(5)}, ${place.longitude.toFixed(5)}` : null;

/** What the phone found, as one line. */
export function addressLine({ name, streetNumber, street, city, subregion, country }: StreetAddress): string {
  const house = [streetNumber, street].filter(Boolean).join(' ');
  // Phones often give the house number, or the whole street line, as the name.
  const ownName = [street, streetNumber, house].includes(name) ? null : name;
  // `||` also passes over an empty city. `trim` only decides whether a part is kept; the part
  // itself is joined as it came.
  return [ownName, house, city || subregion, country].filter((part) => part?.trim()).join(', ');
}
