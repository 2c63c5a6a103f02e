import * as SystemUI from 'expo-system-ui';
import { Appearance } from 'react-native';

/**
 * Tells the system which scheme the app wants, so that keyboards and pickers match, and paints the window
 * behind the app, which shows during transitions.
 */
export function setAppearance(scheme: 'system' | 'light' | 'dark', background: string): void {
  Appearance.setColorScheme(scheme === 'system' ? 'unspecified' : scheme);
  // Where that is refused, the window keeps its colour.
  SystemUI.setBackgroundColorAsync(background).catch(() => undefined);
}
