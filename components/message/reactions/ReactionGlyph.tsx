/*
 * Draws a reaction from its string at a given font size, as an emoji glyph or as a picture. A
 * custom reaction goes to its own component, so the picture hooks run for those reactions alone. ✨
 * takes the picture's place while custom reactions are off or the lookup gives none.
 */
import type { StyleProp, TextStyle } from 'react-native';
import { EmojiGlyph } from '@/components/message/emoji/EmojiGlyph';
import { Picture } from '@/components/ui/pictures/Picture';
import { usePrefs } from '@/lib/settings/prefs';
import { isCustomReaction, useCustomGlyph } from '@/services/message/customReactions';

interface ReactionGlyphProps {
  /** An emoji, or "custom:" and the id of a picture. */
  emoji: string;
  size?: number;
  style?: StyleProp<TextStyle>;
}

/** A reaction, whatever it is made of. */
export function ReactionGlyph({ emoji, size = 13, style }: ReactionGlyphProps) {
  if (isCustomReaction(emoji)) return <PictureGlyph emoji={emoji} size={size} style={style} />;
  return <EmojiGlyph emoji={emoji} size={size} style={style} />;
}

function PictureGlyph({
  emoji,
  size,
  style,
}: Required<Pick<ReactionGlyphProps, 'emoji' | 'size'>> & ReactionGlyphProps) {
  // Only an explicit false turns pictures off; an unset preference counts as on.
  const isOn = usePrefs().custom_reactions_enabled !== false;
  const picture = useCustomGlyph(emoji);
  if (!isOn || !picture) return <EmojiGlyph emoji="✨" size={size} style={style} />;
  // Size 13 gives 17.55, so a square of 18.
  const side = Math.round(size * 1.35);
  return (
    <Picture
      url={picture.image_url}
      fallback={<EmojiGlyph emoji="✨" size={size} style={style} />}
      alt={picture.name}
      style={{ width: side, height: side, borderRadius: 3 }}
    />
  );
}
