/** "android" on the phone, "web" in a browser. */
export const platformName: 'android' | 'web' = 'web';

const SYSTEMS = [
  ['Android', /Android/],
  ['iPhone', /iPhone|iPad/],
  ['Mac', /Macintosh/],
  ['Windows', /Windows/],
  ['Linux', /Linux/],
] as const;

const BROWSERS = [
  ['Edge', /Edg\//],
  ['Opera', /OPR\//],
  ['Firefox', /Firefox\//],
  ['Chrome', /Chrome\//],
  ['Safari', /Safari\//],
] as const;

/** What its owner would call this browser, such as "Firefox on Linux". */
export function deviceName(): string | null {
  const agent = typeof navigator === 'undefined' ? '' : navigator.userAgent;
  const browser = BROWSERS.find(([, pattern]) => pattern.test(agent))?.[0];
  const system = SYSTEMS.find(([, pattern]) => pattern.test(agent))?.[0];
  return browser && system ? `${browser} on ${system}` : (browser ?? system ?? null);
}

export const systemVersion = (): string | null => null;

/** The development client has no notification service of its own app. */
export const inDevelopmentClient = false;

/** Where the page was loaded from; nothing on a phone. */
export const pageOrigin = typeof location === 'undefined' ? 'http://localhost' : location.origin;

/** Browsers write the time as the language does. */
export const uses24HourClock = (): boolean | null => null;

/** An installed web app starts like the phone app, without the intro. */
export const isInstalledWebApp = (): boolean =>
  typeof matchMedia !== 'undefined' && matchMedia('(display-mode: standalone)').matches;
