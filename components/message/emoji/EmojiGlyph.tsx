import { type StyleProp, Text, type TextStyle } from 'react-native';
import { useEmojiStyle } from '@/lib/settings/emojiStyle';
import { EmojiImage } from './EmojiImage';

interface EmojiGlyphProps {
  emoji: string;
  /** As of a font. */
  size: number;
  /** For the phone's own emoji, which are text. */
  style?: StyleProp<TextStyle>;
}

/** One emoji in the style that this phone uses. */
export function EmojiGlyph({ emoji, size, style }: EmojiGlyphProps) {
  const emojiStyle = useEmojiStyle();
  if (emojiStyle === 'system') return <Text style={[{ fontSize: size }, style]}>{emoji}</Text>;
  return <EmojiImage emoji={emoji} style={emojiStyle} size={Math.round(size * 1.2)} />;
}
