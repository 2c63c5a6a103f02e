import type { ConfigContext, ExpoConfig } from 'expo/config';

const {
  EXPO_PUBLIC_SUPABASE_URL = '',
  EXPO_PUBLIC_SITE = '',
  EXPO_PUBLIC_FORMER_SITES = '',
  EXPO_PUBLIC_FORMER_APP_SITES = '',
  GOOGLE_SERVICES_JSON,
  ROUTES_AS_ON_A_PHONE,
} = process.env;

const data = (sites: string, pathPrefix: string) =>
  sites
    .split(',')
    .filter((site) => site.startsWith('https://'))
    .map((site) => ({ scheme: 'https', host: new URL(site).host, pathPrefix }));

/** app.json, and what follows from where this build's backend is. */
export default ({ config }: ConfigContext): ExpoConfig => {
  // Web addresses whose links the phone hands to the app instead of the browser.
  const links = [
    ...data(`${EXPO_PUBLIC_SITE},${EXPO_PUBLIC_FORMER_SITES}`, '/app'),
    ...data(EXPO_PUBLIC_FORMER_APP_SITES, '/'),
  ];
  const intentFilters = links.length
    ? [{ action: 'VIEW', autoVerify: true, data: links, category: ['BROWSABLE', 'DEFAULT'] }]
    : undefined;
  // A backend at home often has no certificate. Phones refuse to talk to one unless the app says so.
  const plain = ['expo-build-properties', { android: { usesCleartextTraffic: true } }] as [string, unknown];
  const plugins = [
    ...(config.plugins ?? []),
    ...(EXPO_PUBLIC_SUPABASE_URL.startsWith('http:') ? [plain] : []),
  ];
  // An export for development loads its screens late, as a browser does, whatever it is for. The router then never
  // finds +native-intent, and opens every link unchecked. A release has them at hand, and so must the tests' phone.
  const router = { ...config.extra?.router, ...(ROUTES_AS_ON_A_PHONE && { asyncRoutes: false }) };
  return {
    ...(config as ExpoConfig),
    extra: { ...config.extra, router },
    plugins,
    android: { ...config.android, intentFilters, googleServicesFile: GOOGLE_SERVICES_JSON },
  };
};
