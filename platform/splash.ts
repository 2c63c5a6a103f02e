import * as SplashScreen from 'expo-splash-screen';

/** Keeps the system's start picture up; to be called before anything is drawn. */
export const holdSplash = (): void => void SplashScreen.preventAutoHideAsync().catch(() => {});

export const hideSplash = (): void => void SplashScreen.hideAsync().catch(() => {});
