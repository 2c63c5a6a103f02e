import { useSurfaceColors } from '@/lib/look/theme';

export interface CardColors {
  text: string;
  muted: string;
  accent: string;
  /** The ground of boxes and bars. */
  fill: string;
}

const ON_MINE: CardColors = {
  text: '#FFFFFF',
  muted: 'rgba(255,255,255,0.78)',
  accent: '#FFFFFF',
  fill: 'rgba(255,255,255,0.2)',
};

/** The colours of a card inside a bubble, which is coloured when it is mine. */
export function useCardColors(isMine: boolean): CardColors {
  const { dark, text, muted, accent } = useSurfaceColors();
  return isMine ? ON_MINE : { text, muted, accent, fill: dark ? 'rgba(255,255,255,0.1)' : '#EEF1F5' };
}
