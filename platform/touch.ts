/** Whether the screen is used with fingers. */
export const usesTouch = (): boolean => true;
