import { startActivityAsync } from 'expo-intent-launcher';
// biome-ignore lint/correctness/useReactNativePlatformComponents: the browser has a file of its own
import { BackHandler, Linking, ToastAndroid } from 'react-native';

/** Opens the first of these settings screens, by Android name, that the phone has; else the app's own page there. */
export async function openSystemSettings(...actions: string[]): Promise<void> {
  for (const action of actions) {
    try {
      await startActivityAsync(action);
      return;
    } catch {
      // Not every phone has every screen.
    }
  }
  // The last resort: there is nothing else to open.
  await Linking.openSettings().catch(() => {});
}

/** Leaves the app, as the back button does on the first screen. */
export const exitApp = () => BackHandler.exitApp();

/** The system's own short notice, which outlives the app's screen. */
export const systemToast = (text: string) => ToastAndroid.show(text, ToastAndroid.SHORT);
