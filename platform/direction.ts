import { I18nManager } from 'react-native';

/** Right-to-left layout. The phone takes it up with the next start of the app. */
export function setRightToLeft(on: boolean) {
  if (I18nManager.isRTL === on) return;
  try {
    I18nManager.allowRTL(on);
    I18nManager.forceRTL(on);
  } catch {}
}

/** The direction in force, which on a phone is the one it started with. */
export const isRightToLeft = (_wanted: boolean): boolean => I18nManager.isRTL;
