// A page has no start picture of the system's. The app's own is in public/index.html, and shows before any script.

export const holdSplash = (): void => {};

export const hideSplash = (): void => {};

export const splashAge = (): number => performance.now();

export const removePageSplash: (() => void) | null = () => document.getElementById('splash')?.remove();
