import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme, type } from '@/lib/look/theme';

/** The brand's colours, filling what it stands in: the ground of headers and heroes. */
export function GradientHeader() {
  return (
    <LinearGradient
      colors={theme.gradientColors}
      start={theme.gradientStart}
      end={theme.gradientEnd}
      style={StyleSheet.absoluteFill}
    />
  );
}

/** The one thing that a screen is about, large and in white on the brand's colours: a balance, a streak. */
export function Hero(props: {
  /** The small words above the title. */
  label?: string;
  title: string;
  subtitle?: string;
  icon?: IconName;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}) {
  const { label, title, subtitle, icon, children, style } = props;
  return (
    <View style={[styles.hero, style]}>
      <GradientHeader />
      {icon && <Ionicons name={icon} size={32} color={theme.white} />}
      {!!label && <Text style={styles.small}>{label}</Text>}
      <Text style={styles.title}>{title}</Text>
      {!!subtitle && <Text style={styles.small}>{subtitle}</Text>}
      {!!children && <View style={styles.more}>{children}</View>}
    </View>
  );
}

const styles = StyleSheet.create({
  hero: {
    alignItems: 'center',
    gap: space.xs,
    padding: space.xl,
    borderRadius: radius.l,
    overflow: 'hidden',
  },
  title: { fontSize: 28, lineHeight: 36, fontWeight: '800', color: theme.white, textAlign: 'center' },
  small: { ...type.body, fontWeight: '500', color: theme.white, textAlign: 'center' },
  more: { alignSelf: 'stretch', gap: space.s, marginTop: space.m },
});
