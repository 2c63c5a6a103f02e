import { Image } from 'expo-image';
import { useReducer } from 'react';
import { Platform, Text } from 'react-native';
import { EMOJI_URL } from '@/lib/backend/config';
import { isOnline, onConnectivityChange } from '@/lib/backend/connectivity';
import type { EmojiStyle } from '@/lib/settings/emojiStyle';
import { emojiCode } from '@/lib/text/emoji';

/** Addresses without a picture, so that each is asked for once. Offline none answers, which proves nothing. */
const failed = new Set<string>();
onConnectivityChange(() => isOnline() && failed.clear());

/** More than any real emoji has: anybody can join any number of them into one. */
const LONGEST = 40;

function pictureAddress(emoji: string, style: EmojiStyle): string | null {
  if (style === 'system' || emoji.length > LONGEST) return null;
  return `${EMOJI_URL}/${style === 'twemoji' ? 'twemoji' : 'noto'}/${emojiCode(emoji)}.svg`;
}

/** For a picture among letters, which hang below the line; by itself it would stand on it. */
export const inlineBox = (size: number) => ({
  width: size,
  height: size,
  ...Platform.select({
    web: { verticalAlign: 'text-bottom' } as object,
    default: { transform: [{ translateY: Math.round(size * 0.1) }] },
  }),
});

interface EmojiImageProps {
  emoji: string;
  style: EmojiStyle;
  /** The side of the picture. */
  size: number;
  /** Inside a run of text. */
  inline?: boolean;
}

/** The picture of an emoji, or the emoji as text where there is none. */
export function EmojiImage({ emoji, style, size, inline }: EmojiImageProps) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const address = pictureAddress(emoji, style);
  if (!address || failed.has(address)) {
    if (inline) return emoji;
    return <Text style={{ fontSize: Math.round(size / 1.2), lineHeight: size }}>{emoji}</Text>;
  }
  return (
    <Image
      source={address}
      recyclingKey={address}
      accessibilityLabel={emoji}
      loading="eager"
      onError={() => {
        failed.add(address);
        redraw();
      }}
      style={inline ? inlineBox(size) : { width: size, height: size }}
    />
  );
}
