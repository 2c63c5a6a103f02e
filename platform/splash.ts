import * as SplashScreen from 'expo-splash-screen';

/** Keeps the system's start picture up; to be called before anything is drawn. */
export const holdSplash = (): void => void SplashScreen.preventAutoHideAsync().catch(() => {});

/** For how long the app's own splash has been in view when the app begins to run. */
export const splashAge = (): number => 0;

/** Where that splash is a part of the page, this takes it away. */
export const removePageSplash: (() => void) | null = null;

// Both are refused when the picture has gone already.
export const hideSplash = (): void => void SplashScreen.hideAsync().catch(() => {});
