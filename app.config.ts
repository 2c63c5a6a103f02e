import type { ConfigContext, ExpoConfig } from 'expo/config';

const {
  EXPO_PUBLIC_SITE = '',
  EXPO_PUBLIC_FORMER_SITES = '',
  EXPO_PUBLIC_FORMER_APP_SITES = '',
} = process.env;

const data = (sites: string, pathPrefix: string) =>
  sites
    .split(',')
    .filter((site) => site.startsWith('https://'))
    .map((site) => ({ scheme: 'https', host: new URL(site).host, pathPrefix }));

/** app.json, and the web addresses whose links the phone hands to the app instead of the browser. */
export default ({ config }: ConfigContext): ExpoConfig => {
  const links = [
    ...data(`${EXPO_PUBLIC_SITE},${EXPO_PUBLIC_FORMER_SITES}`, '/app'),
    ...data(EXPO_PUBLIC_FORMER_APP_SITES, '/'),
  ];
  const intentFilters = links.length
    ? [{ action: 'VIEW', autoVerify: true, data: links, category: ['BROWSABLE', 'DEFAULT'] }]
    : undefined;
  return { ...(config as ExpoConfig), android: { ...config.android, intentFilters } };
};
