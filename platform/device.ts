import Constants, { ExecutionEnvironment } from 'expo-constants';
import * as Device from 'expo-device';
import { getCalendars } from 'expo-localization';
import { Platform } from 'react-native';

/** "android" on the phone, "web" in a browser. */
export const platformName: 'android' | 'web' = 'android';

/** The name its owner gave the phone, else its model; `null` when the system tells neither. */
export const deviceName = (): string | null => Device.deviceName || Device.modelName || null;

export const systemVersion = (): string | null => Device.osVersion ?? String(Platform.Version ?? '') ?? null;

/** The development client has no notification service of its own app. */
export const inDevelopmentClient = Constants.executionEnvironment === ExecutionEnvironment.StoreClient;

/** Where the page was loaded from; nothing on a phone. */
export const pageOrigin: string = '';

let clock: boolean | null | undefined;

/** Whether its owner set the phone to 24 hours, which its language doesn't tell; `null` when nobody knows. */
export const uses24HourClock = (): boolean | null => {
  if (clock === undefined) clock = getCalendars()[0]?.uses24hourClock ?? null;
  return clock;
};

/** An installed web app starts like the phone app, without the intro. */
export const isInstalledWebApp = (): boolean => false;
