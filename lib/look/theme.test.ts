/*
 * Checks the pure colour functions by measuring contrast instead of pinning most shades. Themes
 * come from buildTheme or from darkened, pass through surfaceColors where roles matter, and are
 * compared using the module's own luminance. The last tests cover how a palette, the chosen accent
 * and a stored row are merged.
 */
import { expect, test, vi } from 'vitest';
import {
  type AppTheme,
  buildTheme,
  DEFAULT_THEME_PREFS,
  darkened,
  luminance,
  surfaceColors,
  textOn,
  themePrefsFromRow,
} from '@/lib/look/theme';

// Only the useThemePrefs hook calls into these two modules, and no test here renders it, so empty
// modules are enough.
vi.mock('@/lib/settings/prefs', () => ({}));
vi.mock('@/lib/user/session', () => ({}));

/**
 * Sorting puts the brighter colour on top, so the order of arguments doesn't matter and the ratio
 * is at least 1: black on white gives 1.05 / 0.05 = 21.
 */
const contrast = (a: string, b: string) => {
  const [light, dark] = [luminance(a), luminance(b)].sort((x, y) => y - x) as [number, number];
  return (light + 0.05) / (dark + 0.05);
};

const light = buildTheme('light', DEFAULT_THEME_PREFS);
const dark = buildTheme('dark', DEFAULT_THEME_PREFS);

test.each([
  ['light', light],
  ['dark', dark],
  ['light turned dark', darkened(light)],
])('text is readable on every surface: %s', (_name, theme: AppTheme) => {
  const colors = surfaceColors(theme);
  for (const ground of [
    theme.surface,
    theme.surfaceMuted,
    theme.surfaceElevated,
    colors.sheet,
    colors.field,
  ]) {
    expect(contrast(theme.text, ground)).toBeGreaterThan(12);
    expect(contrast(colors.subtle, ground)).toBeGreaterThan(7);
    expect(contrast(theme.textMuted, ground)).toBeGreaterThan(4.3);
    expect(contrast(colors.accent, ground)).toBeGreaterThan(4.5);
  }
  expect(contrast(colors.accent, colors.tint)).toBeGreaterThan(4);
});

test.each([null, '#0066CC', '#9333EA', '#EF4444', '#F59E0B'])(
  'words in the accent %s are readable in the dark',
  (accent) => {
    const prefs = { ...DEFAULT_THEME_PREFS, accent_color_pref: accent };
    // Both ways to a dark theme must work out ink afresh. '#9333EA' is too dim and is mixed with
    // 40% white into '#be85f2', '#F59E0B' is bright enough to stay, and null falls back to the
    // default accent with its fixed lighter blue.
    for (const { ink, surfaceElevated } of [buildTheme('dark', prefs), darkened(buildTheme('light', prefs))])
      expect(contrast(ink, surfaceElevated)).toBeGreaterThan(4.5);
  },
);

const strong = { ...DEFAULT_THEME_PREFS, a11y_high_contrast: true };

test.each([
  ['light', buildTheme('light', strong)],
  ['dark', buildTheme('dark', strong)],
  ['light turned dark', darkened(buildTheme('light', strong))],
])('with high contrast even quiet text and lines stand out: %s', (_name, theme: AppTheme) => {
  const { bg, card, sheet, fill, muted, accent, border } = surfaceColors(theme);
  for (const ground of [bg, card, sheet, fill]) {
    expect(contrast(muted, ground)).toBeGreaterThan(7);
    expect(contrast(accent, ground)).toBeGreaterThan(7);
    expect(contrast(border, ground)).toBeGreaterThan(3);
  }
});

test.each([
  ['monochrome', 'light', '#000000'],
  ['monochrome', 'dark', '#FFFFFF'],
  ['tritanopia', 'light', '#D6336C'],
  ['deuteranopia', 'dark', '#0066CC'],
  ['default', 'dark', '#9333EA'],
] as const)('the palette %s in the %s scheme gives the accent %s', (palette, scheme, accent) => {
  // The same accent is stored in every row, so the first four show that a palette overrides it and
  // the last that 'default' lets it through.
  const theme = buildTheme(scheme, {
    ...DEFAULT_THEME_PREFS,
    accent_color_pref: '#9333EA',
    a11y_color_palette: palette,
  });
  expect(theme.purple).toBe(accent);
  expect(contrast(textOn(accent), accent)).toBeGreaterThan(4);
});

test('the dark form keeps accent and accessibility, and leaves a dark theme alone', () => {
  const mine = buildTheme('light', {
    ...DEFAULT_THEME_PREFS,
    accent_color_pref: '#16A34A',
    a11y_reduce_motion: true,
  });
  expect(darkened(mine)).toMatchObject({
    scheme: 'dark',
    purple: '#16A34A',
    reduceMotion: true,
    surface: dark.surface,
  });
  // The very same object must come back, not an equal copy.
  expect(darkened(dark)).toBe(dark);
});

test('a stored look lacks nothing, and a change that is not sent yet wins', () => {
  const here = { ...DEFAULT_THEME_PREFS, accent_color_pref: '#16A34A', dark_mode_pref: 'light' as const };
  const row = { accent_color_pref: '#DB2777', dark_mode_pref: 'dark', a11y_reduce_motion: null };
  // The pending accent keeps its local value, the scheme comes from the row, and the null flag and
  // the absent keys fall back to the defaults.
  expect(themePrefsFromRow(row, new Set(['accent_color_pref']), here)).toEqual({
    ...DEFAULT_THEME_PREFS,
    accent_color_pref: '#16A34A',
    dark_mode_pref: 'dark',
  });
});
