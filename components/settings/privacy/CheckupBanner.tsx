/*
 * Draws a tappable banner that leads to the privacy checkup route. It holds no state and takes no
 * props; the whole surface is one button, with the gradient as its first child so that the icon,
 * texts and arrow are painted over it.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Arrow } from '@/components/ui/Arrow';
import { GradientHeader } from '@/components/ui/display/Hero';
import { radius, space, theme, type } from '@/lib/look/theme';

/**
 * Title and line are constants because each is used twice: as visible text and joined into the one
 * label a screen reader speaks for the whole button.
 */
const TITLE = 'Privacy checkup';
const LINE = 'A few quick steps through who sees you, who can reach you and app lock';

/** The short way through a long page. */
export function CheckupBanner() {
  const router = useRouter();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${TITLE}, ${LINE}`}
      onPress={() => router.push('/(app)/privacy-setup')}
      style={({ pressed }) => [styles.banner, pressed && styles.pressed]}
    >
      <GradientHeader />
      <Ionicons name="shield-checkmark" size={28} color={theme.white} />
      <View style={styles.text}>
        <Text style={styles.title}>{TITLE}</Text>
        <Text style={styles.line}>{LINE}</Text>
      </View>
      <Arrow name="chevron-forward" size={18} color={theme.white} />
    </Pressable>
  );
}

/**
 * The hidden overflow clips the children to the rounded corners, and the text's flex of 1 takes
 * the free width, which keeps the arrow at the far edge.
 */
const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    marginTop: space.xl,
    padding: space.l,
    borderRadius: radius.m,
    overflow: 'hidden',
  },
  pressed: { opacity: 0.85 },
  text: { flex: 1, gap: 2 },
  title: { ...type.row, fontWeight: '700', color: theme.white },
  line: { ...type.small, fontWeight: '500', color: theme.white },
});
