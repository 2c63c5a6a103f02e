/*
 * Stacks a profile's header from back to front: theme gradient, cover, dark shade, children, then
 * the row with picture and texts. Nothing sets a z-index, so the order of the elements is the
 * order of painting. The gradient is drawn even behind a cover, and is what remains when there is
 * none.
 */
import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Picture } from '@/components/ui/pictures/Picture';
import { space, theme, type } from '@/lib/look/theme';

/**
 * Runs from clear to 62% black. The first 30% of the height stays unshaded, so on a band 200 high
 * the shade starts at 60 and is darkest at the bottom, behind the white text.
 */
const SHADE: [string, string] = ['rgba(0,0,0,0)', 'rgba(0,0,0,0.62)'];

/** The band at the top of a profile: cover, picture, name. `picture` and `children` lie above the cover. */
export function ProfileHero(props: {
  cover: string | null | undefined;
  picture: ReactNode;
  name: string;
  /** Beside the name. */
  badge?: ReactNode;
  /**
   * Empty, null and false entries are skipped, so a caller may pass `value && text` as it comes.
   */
  lines: (string | null | undefined | false)[];
  /**
   * Painted over the shade but under the row, which lets touches through its empty parts.
   */
  children?: ReactNode;
}) {
  const { cover, picture, name, badge, lines, children } = props;
  return (
    <View style={styles.hero}>
      <LinearGradient
        colors={theme.gradientColors}
        start={theme.gradientStart}
        end={theme.gradientEnd}
        style={StyleSheet.absoluteFill}
      />
      {!!cover && <Picture url={cover} alt="" fallback={null} style={StyleSheet.absoluteFill} />}
      <LinearGradient colors={SHADE} locations={[0.3, 1]} style={styles.shade} />
      {children}
      <View style={styles.row}>
        {picture}
        <View style={styles.texts}>
          <View style={styles.line}>
            <Text accessibilityRole="header" numberOfLines={2} style={styles.name}>
              {name}
            </Text>
            {badge}
          </View>
          {lines.map(
            (line, index) =>
              !!line && (
                <Text key={index} numberOfLines={2} style={styles.detail}>
                  {line}
                </Text>
              ),
          )}
        </View>
      </View>
    </View>
  );
}

/** The white ring around a picture on a cover. */
export const pictureRing = {
  borderWidth: 3,
  borderColor: theme.white,
  borderRadius: 999,
  overflow: 'hidden',
} as const;

/**
 * The texts take no touches, and that includes a badge placed beside the name.
 */
const styles = StyleSheet.create({
  hero: { minHeight: 200, justifyContent: 'flex-end' },
  shade: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  row: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: space.l,
    padding: space.l,
    pointerEvents: 'box-none',
  },
  texts: { flex: 1, gap: 1, paddingBottom: 2, pointerEvents: 'none' },
  line: { flexDirection: 'row', alignItems: 'center', flexWrap: 'wrap', gap: space.s },
  name: { ...type.large, fontWeight: '800', color: theme.white, flexShrink: 1 },
  detail: { ...type.body, color: theme.white },
});
