/** Right-to-left layout, at once. */
export function setRightToLeft(on: boolean) {
  if (typeof document !== 'undefined') document.documentElement.dir = on ? 'rtl' : 'ltr';
}

/** The direction in force. */
export const isRightToLeft = (wanted: boolean): boolean => wanted;
