/*
 * Holds the catalogue of the app's tools and the two pure functions that prepare it for the
 * screen: searchApps picks the tiles and tileGrid sizes them. The launcher calls both on each
 * render, and neither changes APPS. A new tool is one more tile call in a section, which search
 * and layout then take in without further changes.
 */
import type { IconName } from '@/lib/look/icons';

/**
 * The route is pushed as it stands and serves as the React key, so it must be unique within its
 * section.
 */
export interface AppTile {
  route: string;
  label: string;
  icon: IconName;
  /**
   * Six-digit hex, because the launcher adds two opacity digits to it.
   */
  color: string;
  /** Found by the search and read out as a hint; not shown. */
  blurb: string;
}

/**
 * The title is both the heading and the React key, so no two sections may share one.
 */
interface AppSection {
  title: string;
  tiles: AppTile[];
}

/**
 * Label, route, colour and blurb are all strings, so the compiler does not notice two of them
 * swapped.
 */
const tile = (label: string, route: string, icon: IconName, color: string, blurb: string): AppTile => ({
  label,
  route,
  icon,
  color,
  blurb,
});

/** Every tool of the app. */
const APPS: readonly AppSection[] = [
  {
    title: 'Everyday',
    tiles: [
      tile('Vantiro AI', '/assistant', 'sparkles-outline', '#2563EB', 'Ask anything in a private chat'),
      tile('Tasks', '/tasks', 'checkbox-outline', '#16A34A', 'To-dos made from messages'),
      tile('Reminders', '/reminders', 'alarm-outline', '#F59E0B', 'Nudges at the right time'),
      tile('Journal', '/journal', 'book-outline', '#DB2777', 'Your private diary'),
      tile('Notebook', '/notebook', 'document-text-outline', '#0EA5E9', 'Notes and pages'),
      tile('Shopping lists', '/shopping', 'basket-outline', '#EA580C', 'Your shopping lists'),
      tile('Recipes', '/recipes', 'restaurant-outline', '#DC2626', 'Your recipes, and others’ shared ones'),
      tile('Household', '/household', 'home-outline', '#65A30D', 'Family, pets and care tasks'),
      tile('Wellness', '/wellness', 'leaf-outline', '#10B981', 'Mood, sleep, water and calm'),
      tile('My places', '/places', 'location-outline', '#EF4444', 'Your saved spots'),
    ],
  },
  {
    title: 'Plans & work',
    tiles: [
      tile('Projects', '/projects', 'albums-outline', '#2563EB', 'Boards, tasks and time'),
      tile('Docs', '/docs', 'create-outline', '#1D4ED8', 'Write together'),
      tile('Drive', '/drive', 'cloud-outline', '#0891B2', 'Your files and folders'),
      tile('Forms', '/forms', 'clipboard-outline', '#C026D3', 'Surveys and sign-ups'),
      tile('Workflows', '/workflows', 'flash-outline', '#4F46E5', 'Do several steps with one tap'),
      tile('Trips', '/trips', 'airplane-outline', '#0284C7', 'Plan trips with friends'),
      tile('Events', '/events', 'calendar-outline', '#E11D48', 'Your events and invites'),
      tile('Organisations', '/orgs', 'business-outline', '#475569', 'Teams and workspaces'),
    ],
  },
  {
    title: 'Learn & create',
    tiles: [
      tile('Courses', '/courses', 'school-outline', '#CA8A04', 'Learn and teach'),
      tile('Wiki', '/wiki', 'library-outline', '#0D9488', 'Shared knowledge pages'),
      tile('Newsletters', '/newsletters', 'newspaper-outline', '#9D174D', 'Write and subscribe'),
      tile('Music', '/music', 'musical-notes-outline', '#DB2777', 'Playlists and now playing'),
      tile('Creator page', '/creator', 'star-outline', '#F59E0B', 'Supporters and tiers'),
    ],
  },
  {
    title: 'Buy, sell & give',
    tiles: [
      tile('Marketplace', '/market', 'pricetags-outline', '#16A34A', 'Buy and sell nearby'),
      tile('Coins', '/coins', 'cash-outline', '#CA8A04', 'Your balance and history'),
      tile('Boost profile', '/boost', 'rocket-outline', '#1D4ED8', 'Get seen by more people'),
      tile('Campaigns', '/campaigns', 'flag-outline', '#E11D48', 'Raise coins, or back a cause'),
      tile('My ads', '/ads', 'megaphone-outline', '#EA580C', 'Make an ad and see whom it reached'),
      tile('Wallet', '/wallet', 'wallet-outline', '#0D9488', 'Your money balance and top-ups'),
    ],
  },
  {
    title: 'Fun & community',
    tiles: [
      tile('Games', '/games', 'game-controller-outline', '#4F46E5', 'Gamer profile, drels and scores'),
      tile('Themes', '/themes', 'color-palette-outline', '#C026D3', 'Colours and chat wallpapers'),
      tile(
        'Close friends',
        '/close-friends',
        'star-half-outline',
        '#16A34A',
        'Who sees close-friends stories',
      ),
      tile('Bots', '/bots', 'hardware-chip-outline', '#0F766E', 'Commands and webhooks for chats'),
    ],
  },
];

/** The tiles whose name or blurb holds the words, in their sections; a section without any is left out. */
export function searchApps(query: string): AppSection[] {
  // Blank input becomes an empty string, which includes finds in any text, so the whole catalogue
  // comes back.
  const wanted = query.trim().toLowerCase();
  // The words must stand together in the label or in the blurb. Docs has the blurb “Write
  // together”, yet “docs write” finds nothing; section titles are not searched.
  const fits = ({ label, blurb }: AppTile) =>
    [label, blurb].some((text) => text.toLowerCase().includes(wanted));
  // Builds new section objects, so APPS keeps its full lists and its order carries over.
  return APPS.map(({ title, tiles }) => ({ title, tiles: tiles.filter(fits) })).filter(
    (section) => section.tiles.length > 0,
  );
}

/** How many tiles stand in a row, and how wide each is. */
export function tileGrid(windowWidth: number): { columns: number; tileWidth: number } {
  // Caps at the 960 of the screen, then takes off its padding of 12 on each side: 1600 gives 936,
  // 360 gives 336.
  const available = Math.min(windowWidth, 960) - 24;
  // One column for each full 96, held between 3 and 6: 387 gives 4, while 936 would give 9 and is
  // cut to 6. Below 288 the 3 columns stay and the tiles get narrower than 96.
  const columns = Math.min(6, Math.max(3, Math.floor(available / 96)));
  // Rounded down so that a full row does not exceed the space: 387 / 4 is 96.75, and four tiles of
  // 96 take 384.
  return { columns, tileWidth: Math.floor(available / columns) };
}
