/** Right-to-left layout, at once. */
export function setRightToLeft(on: boolean) {
  if (typeof document !== 'undefined') document.documentElement.dir = on ? 'rtl' : 'ltr';
}
