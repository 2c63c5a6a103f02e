import type { Place, StreetAddress } from './location';

export type { Place, StreetAddress };

const read = ({ coords }: GeolocationPosition): Place => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracy: coords.accuracy,
});

const ask = (options: PositionOptions): Promise<GeolocationPosition> =>
  new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject, options));

/** A browser asks when the place is first wanted. */
export async function askForLocation(): Promise<boolean> {
  try {
    await ask({ maximumAge: Number.POSITIVE_INFINITY, timeout: 20_000 });
    return true;
  } catch (error) {
    return (error as GeolocationPositionError).code !== 1;
  }
}

/** The same without asking. */
export async function locationAllowed(): Promise<boolean> {
  try {
    return (await navigator.permissions.query({ name: 'geolocation' })).state === 'granted';
  } catch {
    return false;
  }
}

/** Where the device is, to a few streets; `null` when it may not or can't tell. */
export async function currentPlace(): Promise<Place | null> {
  try {
    return read(await ask({ maximumAge: 30_000, timeout: 20_000 }));
  } catch {
    return null;
  }
}

/** The same to a kilometre or so, and quickly: a place from the last half hour will do. */
export const roughPlace = (): Promise<Place | null> =>
  ask({ maximumAge: 1_800_000, timeout: 20_000 }).then(read, () => null);

/** Follows the device until the returned function is called. Throws when it may not. */
export async function watchPlace(
  listener: (place: Place) => void,
  { everyMs = 10_000 }: { everyMs?: number; everyMetres?: number } = {},
): Promise<() => void> {
  if (!(await askForLocation())) throw new Error('Location is not allowed.');
  let last = 0;
  const watch = navigator.geolocation.watchPosition(
    (position) => {
      if (Date.now() - last < everyMs) return;
      last = Date.now();
      listener(read(position));
    },
    undefined,
    { enableHighAccuracy: true },
  );
  return () => navigator.geolocation.clearWatch(watch);
}

/** A browser knows no addresses, and no outside service is told where somebody is. */
export const addressAt = async (_place: Place): Promise<StreetAddress | null> => null;
