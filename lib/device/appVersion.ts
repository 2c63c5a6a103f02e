import app from '@/app.json';

/** The version that people read, and the number that grows with every build. */
export const APP_VERSION: string = app.expo.version;
export const APP_BUILD: number = app.expo.android.versionCode;
