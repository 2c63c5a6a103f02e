/*
 * Lists, installs, creates and deletes themes. The lists run their queries through `read`, which
 * swaps each stored config for one checked by parseThemeConfig. Installing does not touch the
 * theme itself: it is a row in user_installed_packs of kind "theme", and listMyThemes brings those
 * rows and the person's own themes together.
 */
import { slices } from '@/lib/backend/pages';
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { getWallpaper } from '@/lib/settings/wallpapers';

export type ThemeConfig = { accent: string | null; mode: 'light' | 'dark' | 'system'; wallpaper: string };

export interface ThemeRow {
  id: string;
  name: string;
  author_id: string | null;
  config: ThemeConfig;
  is_official: boolean;
  is_public: boolean;
}

/** A look that is safe to draw, whatever its maker stored. */
export function parseThemeConfig(stored: unknown): ThemeConfig {
  // Object() turns null or undefined into an empty object, so that taking it apart can't throw.
  // Each field then falls back by itself: accent "red" with mode "dark" gives a null accent but
  // keeps dark.
  const { accent, mode, wallpaper } = Object(stored) as Record<string, unknown>;
  return {
    accent: typeof accent === 'string' && /^#[0-9a-f]{6}$/i.test(accent) ? accent : null,
    mode: mode === 'light' || mode === 'dark' ? mode : 'system',
    wallpaper: getWallpaper(typeof wallpaper === 'string' ? wallpaper : null).id,
  };
}

/**
 * Makes a new query on each call, since the callers add their own filters to it.
 */
const themes = () => supabase.from('themes').select('id, name, author_id, config, is_official, is_public');

const read = async (request: ReturnType<typeof themes>): Promise<ThemeRow[]> =>
  (await unwrap(request)).map((row) => ({ ...row, config: parseThemeConfig(row.config) }));

export const listStoreThemes = () =>
  read(
    themes().eq('is_public', true).order('is_official', { ascending: false }).order('created_at').limit(100),
  );

/** Those I added, the latest first, then the rest of my own. */
export async function listMyThemes(me: string): Promise<{ themes: ThemeRow[]; installed: string[] }> {
  const [installs, own] = await Promise.all([
    unwrap(
      supabase
        .from('user_installed_packs')
        .select('pack_id')
        .match({ user_id: me, pack_kind: 'theme' })
        .order('installed_at', { ascending: false }),
    ),
    read(themes().eq('author_id', me).order('created_at', { ascending: false })),
  ]);
  const installed = installs.map((install) => install.pack_id);
  // An installed theme that can't be read is missing here, though its id stays in `installed`.
  const added = (await Promise.all(slices(installed).map((ids) => read(themes().in('id', ids))))).flat();
  // An `in` filter does not keep the order of its ids, so the order of installing is restored
  // here.
  added.sort((a, b) => installed.indexOf(a.id) - installed.indexOf(b.id));
  // A theme that is both installed and my own is listed once: installed b, a and own a, c give b,
  // a, c.
  return { themes: [...added, ...own.filter(({ id }) => !installed.includes(id))], installed };
}

/**
 * Shared by installing and uninstalling, so that the delete matches exactly the row that was
 * written.
 */
const install = (me: string, id: string) => ({ user_id: me, pack_kind: 'theme', pack_id: id });

/**
 * Installing again changes nothing, so the theme keeps its place in the list.
 */
export const installTheme = async (me: string, id: string) =>
  supabase
    .from('user_installed_packs')
    .upsert(install(me, id), { onConflict: 'user_id,pack_kind,pack_id', ignoreDuplicates: true });

export const uninstallTheme = async (me: string, id: string) =>
  supabase.from('user_installed_packs').delete().match(install(me, id));

/**
 * The caller chooses the id, which is needed again for the install. The answer returned is that of
 * the insert alone.
 */
export async function createTheme(
  me: string,
  theme: { name: string; config: ThemeConfig; isPublic: boolean },
  id: string,
) {
  const row = { id, author_id: me, name: theme.name.trim(), config: theme.config, is_public: theme.isPublic };
  const answer = await made(supabase.from('themes').insert(row));
  // Own themes are listed either way; this only puts it first.
  if (!answer.error) await installTheme(me, id);
  return answer;
}

/**
 * Selecting the id makes the delete return what it removed; without it, a delete that matched no
 * row would look like one that worked.
 */
export const deleteTheme = (id: string) =>
  changed(supabase.from('themes').delete().eq('id', id).select('id'));
