import { Linking, Platform } from 'react-native';

const WEB_MAPS = 'https://maps.google.com';

/** Shows a place in the phone's maps app, or on the web where there is none. */
export async function openMaps(lat: number, lng: number, label: string): Promise<void> {
  const place = `${lat},${lng}`;
  const onWeb = () => Linking.openURL(`${WEB_MAPS}/?q=${place}`).catch(() => {});
  // A browser opens an empty page for such an address instead of refusing it.
  if (Platform.OS === 'web') return onWeb();
  await Linking.openURL(`geo:${place}?q=${place}(${encodeURIComponent(label)})`).catch(onWeb);
}
