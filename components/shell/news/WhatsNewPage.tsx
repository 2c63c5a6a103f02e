/*
 * Draws one page of the news carousel: a coloured hero with an illustration, and under it a
 * scrolling panel with the text and an optional link. The carousel passes in the page width, the
 * hero height and the top inset, and all sizes in the drawing follow from these. The page keeps no
 * state and only reports a tapped link through `onTry`.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import type { WhatsNewCard } from '@/components/shell/news/whatsNewCards';
import { Arrow } from '@/components/ui/Arrow';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';

/**
 * Room above the drawing, below the status bar, where the carousel lays its "What's new" and build
 * labels.
 */
const ABOVE = 40;
/**
 * How far the panel slides up over the hero. The same number rounds the panel's corners and pads
 * the drawing, so the overlap never covers the illustration's own space.
 */
const BELOW = 28;

/** One card: its drawing, what changed, and the way there. */
export function Page({
  card,
  width,
  heroH,
  top,
  onTry,
}: {
  card: WhatsNewCard;
  width: number;
  /**
   * Must be the hero's full height, status bar included, since `top` is taken off it again below.
   */
  heroH: number;
  /** The status bar's height where the card lies under it. */
  top: number;
  onTry: (href: string) => void;
}) {
  const colors = useSurfaceColors();
  // The whole drawing is about 1.83 discs wide, so 0.52 of the free height leaves it a small
  // margin. A hero of 371 under a bar of 47 leaves 256, which gives 133 and is cut to 132; a hero
  // of 172 with no bar gives 54 and is raised to 56.
  const disc = Math.min(132, Math.max(56, Math.round((heroH - top - ABOVE - BELOW) * 0.52)));
  // As a constant it stays narrowed inside the `onPress` closure, which `card.tryIt` would not.
  const { tryIt } = card;
  return (
    <View style={[styles.page, { width }]}>
      <LinearGradient
        colors={card.colors}
        start={theme.gradientStart}
        end={theme.gradientEnd}
        style={[styles.hero, { height: heroH }]}
      >
        <Glow size={0.9 * heroH} style={{ top: -0.35 * heroH, right: -0.3 * heroH }} />
        <Glow size={0.6 * heroH} style={{ bottom: -0.1 * heroH, left: -0.25 * heroH }} />
        {colors.dark && <View style={styles.veil} />}
        <View style={[styles.drawing, { paddingTop: top + ABOVE }]}>
          <Illustration card={card} disc={disc} />
        </View>
      </LinearGradient>
      <ScrollView
        style={[styles.panel, { backgroundColor: colors.sheet }]}
        contentContainerStyle={styles.panelContent}
      >
        <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
          {card.title}
        </Text>
        <Text style={[styles.body, { color: colors.muted }]}>{card.body}</Text>
        {tryIt && (
          <Pressable
            accessibilityRole="button"
            onPress={() => onTry(tryIt.href)}
            style={({ pressed }) => [
              styles.tryIt,
              { backgroundColor: colors.tint, opacity: pressed ? 0.7 : 1 },
            ]}
          >
            <Text style={[styles.tryLabel, { color: colors.accent }]}>{tryIt.label ?? 'Try it'}</Text>
            <Arrow name="arrow-forward" size={16} color={colors.accent} />
          </Pressable>
        )}
      </ScrollView>
    </View>
  );
}

/**
 * `style` comes last and places the circle; negative offsets push it partly out of the hero, which
 * clips it.
 */
function Glow({ size, style }: { size: number; style: object }) {
  return <View style={[styles.glow, { width: size, height: size, borderRadius: size / 2 }, style]} />;
}

/** The card's glyph on a disc, with three small ones on a ring around it. */
function Illustration({ card, disc }: { card: WhatsNewCard; disc: number }) {
  // The square must hold the ring plus half a moon on each side. A disc of 132 gives a ring of
  // 191, moons of 50 and a square of 241.
  const ring = Math.round(1.45 * disc);
  const moon = Math.round(0.38 * disc);
  const side = ring + moon;
  const centre = side / 2;
  // Takes the middle of a circle and turns it into the left and top that the layout needs.
  const circle = (size: number, x = centre, y = centre) => ({
    position: 'absolute' as const,
    left: x - size / 2,
    top: y - size / 2,
    width: size,
    height: size,
    borderRadius: size / 2,
  });
  return (
    <View
      accessible={false}
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={{ width: side, height: side }}
    >
      <View style={[circle(ring), styles.ring]} />
      <View style={[circle(disc), styles.disc]}>
        <Ionicons name={card.icon} size={Math.round(0.46 * disc)} color={theme.white} />
      </View>
      {card.extras.map((icon, index) => {
        // Degrees run clockwise from the right because y grows downwards: -38 is upper right, 200
        // is left and a little up, 62 is lower right. There is one angle for each of the three
        // extras, so a fourth icon would need a fourth angle. On a ring of 191 the first moon is
        // centred near 196, 62.
        const angle = ([-38, 200, 62][index]! * Math.PI) / 180;
        const x = centre + (Math.cos(angle) * ring) / 2;
        const y = centre + (Math.sin(angle) * ring) / 2;
        return (
          <View key={icon} style={[circle(moon, x, y), styles.moon]}>
            <Ionicons name={icon} size={Math.round(0.5 * moon)} color={card.colors[0]} />
          </View>
        );
      })}
      {[
        { size: 8, x: -0.62, y: -0.42 },
        { size: 6, x: 0.5, y: 0.46 },
        { size: 5, x: -0.18, y: 0.6 },
      ].map(({ size, x, y }) => (
        <View
          key={size}
          style={[circle(size, centre + x * ring + size / 2, centre + y * ring + size / 2), styles.spark]}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  hero: { overflow: 'hidden' },
  glow: { position: 'absolute', backgroundColor: 'rgba(255,255,255,0.08)' },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.18)' },
  drawing: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingBottom: BELOW },
  ring: { borderWidth: 1.5, borderColor: 'rgba(255,255,255,0.28)' },
  disc: { backgroundColor: 'rgba(255,255,255,0.2)', alignItems: 'center', justifyContent: 'center' },
  moon: {
    backgroundColor: theme.white,
    alignItems: 'center',
    justifyContent: 'center',
    boxShadow: '0 3px 8px rgba(0, 0, 0, 0.2)',
  },
  spark: { backgroundColor: 'rgba(255,255,255,0.7)' },
  panel: { flex: 1, marginTop: -BELOW, borderTopLeftRadius: BELOW, borderTopRightRadius: BELOW },
  panelContent: { alignItems: 'center', padding: space.xl, paddingTop: space.xl + 4, gap: space.m },
  title: { ...type.large, fontWeight: '800', textAlign: 'center' },
  body: { ...type.row, textAlign: 'center', maxWidth: 380 },
  tryIt: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    marginTop: space.s,
    paddingHorizontal: space.l,
    paddingVertical: 10,
    borderRadius: radius.full,
  },
  tryLabel: { ...type.body, fontWeight: '700' },
});
