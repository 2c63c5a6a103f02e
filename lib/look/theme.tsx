import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { useColorScheme } from 'react-native';
import { storedPrefs } from '@/lib/settings/prefs';
import { getCurrentUser } from '@/lib/user/session';
import { onUserChange } from '@/lib/user/userStore';
import { setAppearance } from '@/platform/appearance';
import { getItem, removeItem, setItem } from '@/platform/kv';

/** Distances between and inside things. Every margin, padding and gap takes one of these. */
export const space = { xs: 4, s: 8, m: 12, l: 16, xl: 24, xxl: 32 } as const;

/** Corners: chips and thumbnails, fields and buttons, cards and dialogs, circles. */
export const radius = { s: 8, m: 14, l: 22, full: 999 } as const;

/** Type sizes with a line height that stays readable when the system enlarges text. */
export const type = {
  caption: { fontSize: 12, lineHeight: 16 },
  small: { fontSize: 13, lineHeight: 18 },
  body: { fontSize: 15, lineHeight: 21 },
  row: { fontSize: 16, lineHeight: 22 },
  title: { fontSize: 18, lineHeight: 24 },
  large: { fontSize: 24, lineHeight: 30 },
  /** Above a group of rows, cards or tiles. */
  label: { fontSize: 12, lineHeight: 16, fontWeight: '700', letterSpacing: 0.5, textTransform: 'uppercase' },
} as const;

/** The widest column of text or settings: lines longer than this are hard to follow. */
export const READABLE_WIDTH = 720;

/** The fixed palette of the product, the same for everybody. */
export const theme = {
  gradientColors: ['#2563EB', '#0891B2', '#0D9488'] as [string, string, string],
  gradientStart: { x: 0, y: 0 },
  gradientEnd: { x: 1, y: 1 },
  teal: '#14B8A6',
  purple: '#2563EB',
  blue: '#3B82F6',
  dark: '#0D0D1A',
  darkCard: '#161628',
  darkBorder: '#2A2A45',
  white: '#FFFFFF',
  light: '#F9FAFB',
  border: '#E5E7EB',
  text: '#111827',
  textMuted: '#6B7280',
  online: '#22C55E',
  danger: '#EF4444',
  like: '#EC4899',
  purpleLight: '#60A5FA',
  purpleTint: '#DBEAFE',
  classicPurple: '#9333EA',
  classicPink: '#FF2D9B',
  brandBlue: '#3A80DA',
  brandTeal: '#1FB5A3',
  brandTagline: '#8FAFC2',
};

type Scheme = 'light' | 'dark';

export interface ThemePrefs {
  dark_mode_pref: 'system' | Scheme;
  accent_color_pref: string | null;
  a11y_high_contrast: boolean;
  a11y_reduce_motion: boolean;
  a11y_reduce_transparency: boolean;
  a11y_color_palette: 'default' | 'deuteranopia' | 'protanopia' | 'tritanopia' | 'monochrome';
}

export const DEFAULT_THEME_PREFS: ThemePrefs = {
  dark_mode_pref: 'system',
  accent_color_pref: null,
  a11y_high_contrast: false,
  a11y_reduce_motion: false,
  a11y_reduce_transparency: false,
  a11y_color_palette: 'default',
};

const THEME_KEYS = Object.keys(DEFAULT_THEME_PREFS) as (keyof ThemePrefs)[];

const SCHEME_COLORS = {
  light: {
    purpleTint: '#DBEAFE',
    text: '#111827',
    textMuted: '#6B7280',
    border: '#E5E7EB',
    light: '#F9FAFB',
    surface: '#FFFFFF',
    surfaceMuted: '#F9FAFB',
    surfaceElevated: '#FFFFFF',
    divider: '#E5E7EB',
  },
  dark: {
    purpleTint: '#1A335E',
    text: '#F3F4F6',
    textMuted: '#9CA3AF',
    border: '#2A2A45',
    light: '#161628',
    surface: '#0D0D1A',
    surfaceMuted: '#161628',
    surfaceElevated: '#1F1F33',
    divider: '#2A2A45',
  },
};

/** For people who ask for more contrast: stronger text, and lines that show. */
const HIGH_CONTRAST = {
  light: { text: '#000000', textMuted: '#374151', border: '#6B7280', divider: '#6B7280' },
  dark: { text: '#FFFFFF', textMuted: '#E5E7EB', border: '#9CA3AF', divider: '#9CA3AF' },
};

const schemeColors = (scheme: Scheme, highContrast: boolean) => ({
  ...SCHEME_COLORS[scheme],
  ...(highContrast && HIGH_CONTRAST[scheme]),
});

/** What every screen paints with. `purple` is the accent that the user chose. */
export type AppTheme = typeof theme &
  (typeof SCHEME_COLORS)['light'] & {
    /** The accent for words and small icons: in the dark, one that fills a button well can be too faint for them. */
    ink: string;
    scheme: Scheme;
    reduceMotion: boolean;
    reduceTransparency: boolean;
    highContrast: boolean;
  };

function accentOf(scheme: Scheme, prefs: ThemePrefs): string {
  switch (prefs.a11y_color_palette) {
    case 'deuteranopia':
    case 'protanopia':
      return '#0066CC';
    case 'tritanopia':
      return '#D6336C';
    case 'monochrome':
      return scheme === 'dark' ? '#FFFFFF' : '#000000';
    default:
      return prefs.accent_color_pref ?? theme.purple;
  }
}

function inkOf(accent: string, scheme: Scheme): string {
  if (scheme === 'light' || luminance(accent) > 0.3) return accent;
  if (accent === theme.purple) return theme.purpleLight;
  const lighter = (channel: string) =>
    Math.round(Number.parseInt(channel, 16) * 0.6 + 255 * 0.4).toString(16);
  return accent.replace(/\w\w/g, lighter);
}

export function buildTheme(scheme: Scheme, prefs: ThemePrefs): AppTheme {
  const accent = accentOf(scheme, prefs);
  return {
    ...theme,
    ...schemeColors(scheme, prefs.a11y_high_contrast),
    purple: accent,
    ink: inkOf(accent, scheme),
    scheme,
    reduceMotion: prefs.a11y_reduce_motion,
    reduceTransparency: prefs.a11y_reduce_transparency,
    highContrast: prefs.a11y_high_contrast,
  };
}

/** The theme in force with its dark colours; accent and accessibility flags stay. */
export function darkened(current: AppTheme): AppTheme {
  return current.scheme === 'dark'
    ? current
    : {
        ...current,
        ...schemeColors('dark', current.highContrast),
        ink: inkOf(current.purple, 'dark'),
        scheme: 'dark',
      };
}

/** Relative luminance as WCAG defines it, of a colour written "#RRGGBB". */
export function luminance(color: string): number {
  const channel = (at: number) => {
    const value = Number.parseInt(color.slice(at, at + 2), 16) / 255;
    return value <= 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * channel(1) + 0.7152 * channel(3) + 0.0722 * channel(5);
}

/** White or near-black, whichever reads better on the colour. For labels on the user's accent. */
export function textOn(color: string): string {
  // White is kept a little longer than the plain ratio would: people expect it on saturated colours.
  return luminance(color) > 0.36 ? theme.text : theme.white;
}

export interface SurfaceColors {
  dark: boolean;
  sheet: string;
  field: string;
  text: string;
  subtle: string;
  muted: string;
  border: string;
  tint: string;
  accent: string;
  /** The accent as text on the tint. */
  onTint: string;
  /** The ground of a screen, and of a card on it. */
  bg: string;
  card: string;
  /** A neutral ground that shows on screens, cards and sheets alike: tracks, discs, boxes. */
  fill: string;
  /** For what is only hinted at: lines of a chart, empty stars. Too pale for text. */
  faint: string;
  /** The accent that the person chose, as a filling, and what is written on it. */
  button: string;
  onButton: string;
  /** Each reads well as text, on a card and on its own tint. */
  danger: string;
  dangerTint: string;
  success: string;
  successTint: string;
  warning: string;
  warningTint: string;
  star: string;
  /** For people who want less transparency: the last style of a backdrop, or of a dark pill with white words. */
  opaque?: { backgroundColor: string };
  /** Ready styles for the dark scheme; apply them only when `dark` is true. */
  tintBg: { backgroundColor: string };
  accentText: { color: string };
}

const TINT_BG = { backgroundColor: '#1A335E' };
const ACCENT_TEXT = { color: '#60A5FA' };

export function surfaceColors(current: AppTheme): SurfaceColors {
  const dark = current.scheme === 'dark';
  return {
    dark,
    sheet: dark ? current.surfaceElevated : '#FFFFFF',
    field: dark ? current.surface : '#F3F4F6',
    text: current.text,
    subtle: dark ? '#D1D5DB' : '#374151',
    muted: current.textMuted,
    border: current.divider,
    tint: dark ? '#1A335E' : '#DBEAFE',
    accent: dark ? '#60A5FA' : '#2563EB',
    onTint: dark ? '#7DB7FB' : '#1D4ED8',
    bg: current.surface,
    card: dark ? current.surfaceMuted : '#FFFFFF',
    fill: dark ? '#2A2A40' : '#F3F4F6',
    faint: dark ? '#6B7280' : '#9CA3AF',
    button: current.purple,
    onButton: textOn(current.purple),
    danger: dark ? '#F87171' : '#B91C1C',
    dangerTint: dark ? '#3B1515' : '#FEE2E2',
    success: dark ? '#4ADE80' : '#15803D',
    successTint: dark ? '#12301F' : '#DCFCE7',
    warning: dark ? '#FBBF24' : '#92400E',
    warningTint: dark ? '#3A2A0C' : '#FEF3C7',
    star: '#F59E0B',
    tintBg: TINT_BG,
    accentText: ACCENT_TEXT,
    ...(current.highContrast && {
      subtle: current.text,
      faint: current.divider,
      accent: dark ? '#93C5FD' : '#1E40AF',
      onTint: dark ? '#BFDBFE' : '#1E3A8A',
    }),
    ...(current.reduceTransparency && { opaque: { backgroundColor: dark ? '#000000' : '#374151' } }),
  };
}

const ThemeContext = createContext<AppTheme>(buildTheme('light', DEFAULT_THEME_PREFS));

export function useTheme(): AppTheme {
  return useContext(ThemeContext);
}

/** The colours by their roles, for the scheme in force. */
export function useSurfaceColors(): SurfaceColors {
  const current = useTheme();
  return useMemo(() => surfaceColors(current), [current]);
}

const CACHE_KEY = 'tolvek:themePrefs:v1';
const providers = new Set<(patch: Partial<ThemePrefs>) => void>();

/** Shows a change of the look at once, everywhere. Saving it is `savePrefs`'s work. */
export function applyThemePrefs(patch: Partial<ThemePrefs>): void {
  for (const apply of [...providers]) apply(patch);
}

export async function invalidateThemeCache(): Promise<void> {
  // A copy that stays shows only until the backend's settings are read.
  await removeItem(CACHE_KEY).catch(() => undefined);
}

/** The stored look of a user. A change that has not been sent yet wins over the stored value. */
export function themePrefsFromRow(
  row: Record<string, unknown>,
  pending: ReadonlySet<string>,
  current: ThemePrefs,
): ThemePrefs {
  const stored = THEME_KEYS.filter((key) => !pending.has(key)).map((key) => [
    key,
    row[key] ?? DEFAULT_THEME_PREFS[key],
  ]);
  return { ...current, ...Object.fromEntries(stored) };
}

/** A person's settings as the backend holds them, and which of them this phone has changed since. */
type ReadSettings = (userId: string) => Promise<{ row: object | null; pending: ReadonlySet<string> }>;

function useThemePrefs(readSettings: ReadSettings): ThemePrefs {
  const [prefs, setPrefs] = useState(DEFAULT_THEME_PREFS);
  const latest = useRef(prefs);

  useEffect(() => {
    let gone = false;
    let cacheIsOld = false;
    let owner: string | null = null;
    let load = 0;

    const show = (next: ThemePrefs) => {
      latest.current = next;
      setPrefs(next);
    };
    const keep = (next: ThemePrefs) => {
      cacheIsOld = true;
      show(next);
      // Without the copy, the next start has this look once the backend has answered.
      setItem(CACHE_KEY, JSON.stringify(next)).catch(() => undefined);
    };

    const readPhone = async () => {
      const cached = await getItem(CACHE_KEY)
        .then((text) => JSON.parse(text ?? 'null'))
        .catch(() => null);
      // A save empties the cache; offline, the settings themselves still tell the look.
      const known = cached ?? (await storedPrefs());
      // An answer of the backend or a change by the user is newer than what the phone holds.
      if (!gone && !cacheIsOld) show(themePrefsFromRow(known, new Set(), latest.current));
    };

    const readBackend = async () => {
      const mine = ++load;
      const { data } = await getCurrentUser();
      if (!data.user || gone || mine !== load) return;
      owner = data.user.id;
      const { row, pending } = await readSettings(owner);
      if (!row || gone || mine !== load) return;
      keep(themePrefsFromRow(row as Record<string, unknown>, pending, latest.current));
    };

    readPhone();
    // Here and below: without an answer the look stays as it is.
    readBackend().catch(() => undefined);

    const apply = (patch: Partial<ThemePrefs>) => keep({ ...latest.current, ...patch });
    providers.add(apply);

    const stopWatching = onUserChange((user) => {
      if (!user || user === owner) return;
      // Somebody else's look must not greet the next person on this phone.
      if (owner) keep(DEFAULT_THEME_PREFS);
      owner = user;
      readBackend().catch(() => undefined);
    });

    return () => {
      gone = true;
      providers.delete(apply);
      stopWatching();
    };
  }, []);

  return prefs;
}

export function ThemeProvider({
  readSettings,
  children,
}: {
  readSettings: ReadSettings;
  children: ReactNode;
}) {
  const prefs = useThemePrefs(readSettings);
  const phone = useColorScheme();
  const wanted = prefs.dark_mode_pref;
  const scheme: Scheme = wanted === 'system' ? (phone === 'dark' ? 'dark' : 'light') : wanted;
  const value = useMemo(() => buildTheme(scheme, prefs), [scheme, prefs]);

  useEffect(() => setAppearance(wanted, value.surface), [wanted, value.surface]);

  return <ThemeContext.Provider value={value}>{children}</ThemeContext.Provider>;
}

/** For screens that are dark whatever the user's scheme: calls, viewers, the sign-in pages. */
export function DarkTheme({ children }: { children: ReactNode }) {
  const current = useTheme();
  const value = useMemo(() => darkened(current), [current]);
  return <ThemeContext.Provider value={value}>{children}</ThemeContext.Provider>;
}
