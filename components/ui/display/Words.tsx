import { StyleSheet, Text, type TextProps } from 'react-native';
import { type, useSurfaceColors } from '@/lib/look/theme';
import type { Tone } from './tones';

const KINDS = StyleSheet.create({
  large: { ...type.large, fontWeight: '700' },
  heading: { ...type.title, fontWeight: '700' },
  title: { ...type.row, fontWeight: '600' },
  body: type.body,
  muted: type.small,
  caption: type.caption,
});

/** Text in one of the app's sizes, in the colour of the scheme. The two small kinds are muted unless given a tone. */
export function Words({
  kind = 'body',
  tone,
  center,
  style,
  ...text
}: TextProps & { kind?: keyof typeof KINDS; tone?: Tone; center?: boolean }) {
  const colors = useSurfaceColors();
  const color = colors[tone ?? (kind === 'muted' || kind === 'caption' ? 'muted' : 'text')];
  const room = StyleSheet.flatten(style)?.flex ? styles.shared : styles.own;
  return <Text {...text} style={[KINDS[kind], room, { color }, center && { textAlign: 'center' }, style]} />;
}

// Without these a browser lets one long word, a link say, run over the edge.
const styles = StyleSheet.create({ own: { maxWidth: '100%' }, shared: { minWidth: 0 } });
