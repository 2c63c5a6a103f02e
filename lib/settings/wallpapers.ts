/** A soft gradient behind a chat's messages, from the upper left to the lower right. */
export interface ChatWallpaper {
  id: string;
  name: string;
  colors: [string, string];
  isDark?: boolean;
}

/** "default" stands for no wallpaper: its colours are for its own swatch only. */
export const WALLPAPERS: readonly [ChatWallpaper, ...ChatWallpaper[]] = [
  { id: 'default', name: 'Default', colors: ['#F3F4F6', '#F3F4F6'] },
  { id: 'rose', name: 'Rose', colors: ['#FFE4F2', '#FFF1F8'] },
  { id: 'sky', name: 'Sky', colors: ['#DBEAFE', '#EFF6FF'] },
  { id: 'mint', name: 'Mint', colors: ['#D1FAE5', '#ECFDF5'] },
  { id: 'sand', name: 'Sand', colors: ['#FEF3C7', '#FFFBEB'] },
  { id: 'lavender', name: 'Lavender', colors: ['#EDE9FE', '#F5F3FF'] },
  { id: 'midnight', name: 'Midnight', colors: ['#1E1B4B', '#0F172A'], isDark: true },
];

export const getWallpaper = (id: string | null | undefined): ChatWallpaper =>
  WALLPAPERS.find((wallpaper) => wallpaper.id === id) ?? WALLPAPERS[0];
