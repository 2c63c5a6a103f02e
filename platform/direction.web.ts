import type { ViewProps } from 'react-native';

/** Right-to-left layout, at once. */
export function setRightToLeft(on: boolean) {
  if (typeof document !== 'undefined') document.documentElement.dir = on ? 'rtl' : 'ltr';
}

/** The direction in force. */
export const isRightToLeft = (wanted: boolean): boolean => wanted;

/** For a view whose inside runs from left to right in either layout. */
export const LEFT_TO_RIGHT: ViewProps & { dir: string } = { dir: 'ltr' };
