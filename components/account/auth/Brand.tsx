/*
 * Draws the brand's picture, name and slogan, each usable alone, and stacks the three for the head
 * of a page. The name is written once and serves both the visible text and the picture's label for
 * screen readers.
 */
import { Image, type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native';
import { space, theme } from '@/lib/look/theme';
import { BRAND_MARK_URI } from './brandMark';

export { BRAND_MARK_URI };

const BRAND_NAME = 'Vantiro';
const BRAND_TAGLINE = 'CLOSE, WHEREVER YOU ARE';

/**
 * The mark takes up a square of the given size, and "contain" fits the picture inside it without
 * cropping or stretching.
 */
export function BrandMark({ size = 88 }: { size?: number }) {
  return (
    <Image
      source={{ uri: BRAND_MARK_URI }}
      style={{ width: size, height: size }}
      resizeMode="contain"
      accessible
      accessibilityRole="image"
      accessibilityLabel={`${BRAND_NAME} logo`}
    />
  );
}

/**
 * The caller's style comes last, so it overrides the colour and weight, and a fontSize in it would
 * win over size.
 */
export function BrandName({ size = 34, style }: { size?: number; style?: StyleProp<TextStyle> }) {
  return <Text style={[styles.name, { fontSize: size }, style]}>{BRAND_NAME}</Text>;
}

export function BrandTagline({ style }: { style?: StyleProp<TextStyle> }) {
  return <Text style={[styles.tagline, style]}>{BRAND_TAGLINE}</Text>;
}

/** Mark, name and slogan as they head the sign-in pages. */
export function BrandBlock({ mark, name }: { mark: number; name: number }) {
  return (
    <View style={styles.block}>
      <BrandMark size={mark} />
      <BrandName size={name} />
      <BrandTagline />
    </View>
  );
}

const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: space.s, marginBottom: space.xl },
  name: { fontWeight: '800', color: theme.white, letterSpacing: -0.5 },
  tagline: {
    fontSize: 10.5,
    fontWeight: '700',
    letterSpacing: 2.2,
    color: theme.brandTagline,
    textAlign: 'center',
  },
});
