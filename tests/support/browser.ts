import { join } from 'node:path';
import chromium from '@sparticuz/chromium';
import type { Session } from '@supabase/supabase-js';
import { type Browser, type BrowserContext, chromium as driver } from 'playwright-core';
import { LEGAL_VERSION } from '../../lib/legal/index.ts';

export const PHONE = { width: 390, height: 844 };
export const DESKTOP = { width: 1280, height: 800 };

/** Every person that `npm run demo` makes has this password. */
export const DEMO_PASSWORD = 'vantiro-demo';

/** What a person's row says after the first steps of a new account, which otherwise come before the inbox. */
export const FIRST_STEPS_DONE = {
  interests: ['Music', 'Travel', 'Books'],
  onboarded_at: '2026-01-01T12:00:00Z',
};

/** The browser that came with `npm ci`, or the one in `CHROME_PATH`. */
export async function openBrowser(): Promise<Browser> {
  return driver.launch({
    executablePath: process.env.CHROME_PATH || (await chromium.executablePath()),
    args: [
      ...chromium.args,
      '--disable-background-networking',
      '--disable-quic',
      '--hide-scrollbars',
      // There is no graphics card: drawing without one is several times quicker than imitating it.
      '--disable-gpu-compositing',
      '--disable-gpu-rasterization',
      // A microphone and a camera that need no asking.
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      // The browser's own beep reaches only one of several open microphones.
      `--use-file-for-fake-audio-capture=${join(import.meta.dirname, '../../assets/sounds/ringtone-pulse.wav')}`,
      // Calls connect also on a machine without a network.
      '--allow-loopback-in-peer-connection',
    ],
    headless: true,
  });
}

export interface WindowOptions {
  /** Address of the running server. */
  url: string;
  /** Somebody's session, to begin signed in. */
  session?: Session;
  dark?: boolean;
  wide?: boolean;
  /** With a phone's pixels, for pictures: four times as many to draw. */
  sharp?: boolean;
  /** Whether the first-start tour was seen. */
  onboarded?: boolean;
  /** Lets terms, tips and news come up, which otherwise would cover the screens. */
  overlays?: boolean;
}

/** A window of its own, with its own storage: one person on one device. */
export async function openWindow(browser: Browser, options: WindowOptions): Promise<BrowserContext> {
  const { url, session, dark = false, wide = false, onboarded = true, overlays = false } = options;
  const context = await browser.newContext({
    baseURL: url,
    viewport: wide ? DESKTOP : PHONE,
    deviceScaleFactor: options.sharp && !wide ? 2 : 1,
    colorScheme: dark ? 'dark' : 'light',
    hasTouch: !wide,
    locale: 'en-GB',
  });
  const values: Record<string, string> = {};
  if (onboarded) values['tolvek:onboarded'] = '1';
  if (session) {
    values[`sb-${new URL(url).hostname.split('.')[0]}-auth-token`] = JSON.stringify(session);
    values[`zelko:privacySetup:v1:${session.user.id}`] = '1';
  }
  if (!overlays) {
    values['zelko:pageTips:off'] = '1';
    values['zelko:whatsNew:seenBuild'] = '1000000';
    if (session) values[`zelko:terms:${session.user.id}`] = LEGAL_VERSION;
  }
  // Only into an empty storage: what the app wrote since stays.
  await context.addInitScript((initial) => {
    if (localStorage.length) return;
    for (const [key, value] of Object.entries(initial)) localStorage.setItem(key, value);
  }, values);
  return context;
}
