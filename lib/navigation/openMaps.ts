import { Linking, Platform } from 'react-native';

const WEB_MAPS = 'https://maps.google.com';

interface MapPlace {
  name: string;
  address?: string | null;
  latitude?: number | null;
  longitude?: number | null;
}

export const hasCoordinates = <Place extends Pick<MapPlace, 'latitude' | 'longitude'>>(
  place: Place,
): place is Place & { latitude: number; longitude: number } =>
  typeof place.latitude === 'number' && typeof place.longitude === 'number';

const queryOf = (place: MapPlace) =>
  hasCoordinates(place)
    ? `${place.latitude},${place.longitude}`
    : [place.name, place.address].filter(Boolean).join(', ');

export const mapsWebUrl = (place: MapPlace) => `${WEB_MAPS}/?q=${encodeURIComponent(queryOf(place))}`;

export function geoUrl(place: MapPlace): string {
  const query = queryOf(place);
  return hasCoordinates(place)
    ? `geo:${query}?q=${query}(${encodeURIComponent(place.name)})`
    : `geo:0,0?q=${encodeURIComponent(query)}`;
}

/** Shows a place in the phone's maps app, or on the web where there is none. */
export async function openPlaceInMaps(place: MapPlace): Promise<void> {
  // Without a browser either, there is nothing left to offer.
  const onWeb = () => Linking.openURL(mapsWebUrl(place)).catch(() => {});
  // A browser opens an empty page for such an address instead of refusing it.
  if (Platform.OS === 'web') return onWeb();
  await Linking.openURL(geoUrl(place)).catch(onWeb);
}

export const openMaps = (latitude: number, longitude: number, name: string) =>
  openPlaceInMaps({ name, latitude, longitude });
