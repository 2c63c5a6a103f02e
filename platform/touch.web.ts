/** Whether the screen is used with fingers. A mouse that drags selects text. */
export const usesTouch = (): boolean =>
  typeof matchMedia !== 'undefined' && matchMedia('(pointer: coarse)').matches;
