// A page has no start picture of the system's.

export const holdSplash = (): void => {};

export const hideSplash = (): void => {};
