import * as Location from 'expo-location';

export interface Place {
  lat: number;
  lng: number;
  /** Metres, when the phone tells. */
  accuracy?: number;
}

const read = ({ coords }: Location.LocationObject): Place => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracy: coords.accuracy ?? undefined,
});

/** Asks to see where the phone is while the app is open. */
export const askForLocation = async (): Promise<boolean> =>
  (await Location.requestForegroundPermissionsAsync()).granted;

/** The same without asking. */
export const locationAllowed = async (): Promise<boolean> =>
  (await Location.getForegroundPermissionsAsync()).granted;

/** Where the phone is, to a few streets; `null` when it may not or can't tell. */
export async function currentPlace(): Promise<Place | null> {
  try {
    if (!(await askForLocation())) return null;
    return read(await Location.getCurrentPositionAsync({ accuracy: Location.Accuracy.Balanced }));
  } catch {
    return null;
  }
}

/** The same to a kilometre or so, and quickly: a place from the last half hour will do. It never asks. */
export async function roughPlace(): Promise<Place | null> {
  try {
    const known = await Location.getLastKnownPositionAsync({ maxAge: 1_800_000 }).catch(() => null);
    return read(known ?? (await Location.getCurrentPositionAsync({ accuracy: Location.Accuracy.Low })));
  } catch {
    return null;
  }
}

/** Follows the phone until the returned function is called. Throws when it may not. */
export async function watchPlace(
  listener: (place: Place) => void,
  { everyMs = 10_000, everyMetres = 10 } = {},
): Promise<() => void> {
  if (!(await askForLocation())) throw new Error('Location is not allowed.');
  const watch = await Location.watchPositionAsync(
    { accuracy: Location.Accuracy.High, timeInterval: everyMs, distanceInterval: everyMetres },
    (position) => listener(read(position)),
  );
  return () => watch.remove();
}

export type StreetAddress = Partial<
  Pick<
    Location.LocationGeocodedAddress,
    'name' | 'streetNumber' | 'street' | 'city' | 'subregion' | 'country'
  >
>;

/** The address at a place; `null` when the phone finds none, or can't look. */
export async function addressAt({ lat, lng }: Place): Promise<StreetAddress | null> {
  const found = await Location.reverseGeocodeAsync({ latitude: lat, longitude: lng }).catch(() => []);
  return found[0] ?? null;
}
