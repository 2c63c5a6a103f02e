import chromium from '@sparticuz/chromium';

/** Once, before the test files start: those that unpack it side by side start a half-written browser. */
export async function setup() {
  if (!process.env.CHROME_PATH) await chromium.executablePath();
}
