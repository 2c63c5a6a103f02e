/** A browser's settings can't be opened from a page. */
export async function openSystemSettings(..._actions: string[]): Promise<void> {}

/** A page stays until its tab is closed. */
export const exitApp = () => {};

export const systemToast = (_text: string) => {};
