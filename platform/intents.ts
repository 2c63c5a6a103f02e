import { startActivityAsync } from 'expo-intent-launcher';
// biome-ignore lint/correctness/useReactNativePlatformComponents: the browser has a file of its own
import { BackHandler, Linking, ToastAndroid } from 'react-native';

/** Opens a settings screen of the system by its Android name, else the app's own page there. */
export async function openSystemSettings(action?: string): Promise<void> {
  try {
    if (!action) throw new Error('no screen asked for');
    await startActivityAsync(action);
  } catch {
    await Linking.openSettings().catch(() => {});
  }
}

/** Leaves the app, as the back button does on the first screen. */
export const exitApp = () => BackHandler.exitApp();

/** The system's own short notice, which outlives the app's screen. */
export const systemToast = (text: string) => ToastAndroid.show(text, ToastAndroid.SHORT);
