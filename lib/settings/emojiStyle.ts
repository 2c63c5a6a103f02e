/*
 * Keeps the chosen emoji style in a phone store and applies skin tones to emoji. The option list
 * is also the check: text read from storage and values passed to the setter must both appear in
 * it. The skin tone comes from the person's settings instead.
 */
import { getPrefs } from '@/lib/settings/prefs';
import { withSkinTone } from '@/lib/text/emoji';
import { phoneStore, usePhoneStore } from '@/lib/user/phoneStore';

// How emoji look on this phone.

export type EmojiStyle = 'system' | 'twemoji' | 'noto' | 'animated';

export const EMOJI_STYLE_OPTIONS: { value: EmojiStyle; label: string; description: string }[] = [
  { value: 'system', label: 'System', description: 'Your device’s own emoji' },
  { value: 'twemoji', label: 'Twemoji', description: 'Flat pictures, the same on every device' },
  { value: 'noto', label: 'Noto', description: 'Google’s emoji, the same on every device' },
  {
    value: 'animated',
    label: 'Animated',
    description: 'The same as Noto for now: the pictures don’t move yet',
  },
];

const isEmojiStyle = (value: unknown): value is EmojiStyle =>
  EMOJI_STYLE_OPTIONS.some((option) => option.value === value);

const store = phoneStore<EmojiStyle>({
  key: 'zelko:emojiStyle:v1',
  initial: 'system',
  parse: (text) => (isEmojiStyle(text) ? text : undefined),
  // Written as the bare word, without JSON quotes, since `parse` compares the text as it stands.
  format: (style) => style,
});

export const useEmojiStyle = (): EmojiStyle => usePhoneStore(store);

export function setEmojiStyle(value: EmojiStyle): void {
  // The type is gone at run time, so a value outside the list leaves the store unchanged.
  if (isEmojiStyle(value)) store.set(value);
}

/** The emoji in a skin tone, the person's own unless told otherwise. */
export const applySkinTone = (emoji: string, tone: string | null = getPrefs().emoji_skin_tone): string =>
  withSkinTone(emoji, tone);
