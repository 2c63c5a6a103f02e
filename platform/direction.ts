import { I18nManager, type ViewProps } from 'react-native';

/** Right-to-left layout. The phone takes it up with the next start of the app. */
export function setRightToLeft(on: boolean) {
  if (I18nManager.isRTL === on) return;
  try {
    I18nManager.allowRTL(on);
    I18nManager.forceRTL(on);
  } catch {
    // The layout keeps its direction.
  }
}

/** The direction in force, which on a phone is the one it started with. */
export const isRightToLeft = (_wanted: boolean): boolean => I18nManager.isRTL;

/** For a view whose inside runs from left to right in either layout. */
export const LEFT_TO_RIGHT: ViewProps = { style: { direction: 'ltr' } };
