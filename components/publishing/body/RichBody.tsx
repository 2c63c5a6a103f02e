/*
 * Turns light markdown into native text, a limited amount at a time. The body is first split into
 * blocks, which is done once per text; spans are worked out just for the blocks about to be drawn.
 * Each press of the button raises the limit, and the blocks are taken again from the start. A
 * block's kind decides its layout, and its spans are then drawn as nested text, with links that
 * open through the router.
 */
import { useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { Platform, type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { openLink } from '@/lib/navigation/links';
import type { RichTextToken } from '@/lib/text/richText';
import { type Block, firstBlocks, parseBody } from './lightMarkdown';

/** Lines and spans drawn in one go: a long article fits, fifty thousand lines of one letter don't stall the phone. */
const PIECES = 2000;

/** The text of a lesson, an issue or a wiki page, in light markdown. */
export function RichBody({ text, size = 15 }: { text: string | null | undefined; size?: number }) {
  // Counts pieces, not blocks: a block with three spans uses up four. The last block is taken
  // whole, so slightly more than this may be drawn.
  const [most, setMost] = useState(PIECES);
  const blocks = useMemo(() => parseBody(text ?? ''), [text]);
  const shown = useMemo(() => firstBlocks(blocks, most), [blocks, most]);
  // Holds for null, an empty text and one of nothing but blank lines.
  if (!blocks.length) return null;
  return (
    <View>
      {shown.map((block, index) => (
        <BodyLine key={index} {...block} size={size} />
      ))}
      {shown.length < blocks.length && (
        <Button kind="secondary" label="Read on" onPress={() => setMost(most + PIECES)} style={styles.more} />
      )}
    </View>
  );
}

/**
 * Later entries in a style array win, so each kind starts from `body` and overrides what differs.
 * The margin goes on the outermost element of the line, which for items and quotes is the
 * surrounding view.
 */
function BodyLine({ kind, marker, margin, spans, size }: Block & { spans: RichTextToken[]; size: number }) {
  const colors = useSurfaceColors();
  // At size 15 the line height is 22.5, rounded to 23. A heading gets 21 with a line height of 28.
  const body = { fontSize: size, lineHeight: Math.round(size * 1.5), color: colors.text };
  const above = { marginTop: margin };
  switch (kind) {
    case 'heading': {
      const large = { fontSize: size + 6, lineHeight: Math.round((size + 6) * 1.35) };
      return <Inline header spans={spans} style={[body, large, styles.heading, above]} />;
    }
    case 'subheading':
      return <Inline header spans={spans} style={[body, { fontSize: size + 2 }, styles.bold, above]} />;
    case 'item':
      // The marker has a column of its own, so wrapped lines align with the text and not with the
      // bullet.
      return (
        <View style={[styles.item, above]}>
          <Text style={[body, styles.marker, { color: colors.accent }]}>{marker}</Text>
          <Inline spans={spans} style={[body, styles.itemText]} />
        </View>
      );
    case 'quote':
      // The minimum height keeps the bar visible beside a quote that has no words.
      return (
        <View style={[styles.quote, above, { borderLeftColor: colors.accent, minHeight: body.lineHeight }]}>
          <Inline spans={spans} style={[body, styles.italic, { color: colors.muted }]} />
        </View>
      );
    default:
      return <Inline spans={spans} style={[body, above]} />;
  }
}

function Inline({
  spans,
  style,
  header,
}: {
  spans: RichTextToken[];
  style: StyleProp<TextStyle>;
  header?: boolean;
}) {
  const router = useRouter();
  const { accent } = useSurfaceColors();
  // Nested texts inherit size and colour from this one. Spans without a style of their own are
  // passed as bare strings, which saves an element for each.
  return (
    <Text accessibilityRole={header ? 'header' : undefined} style={style}>
      {spans.map((span, index) =>
        span.type === 'link' ? (
          <Text
            key={index}
            accessibilityRole="link"
            onPress={() => openLink(span.url, router)}
            style={[styles.underline, { color: accent }]}
          >
            {span.value}
          </Text>
        ) : SPAN_STYLES[span.type] ? (
          <Text key={index} style={SPAN_STYLES[span.type]}>
            {span.value}
          </Text>
        ) : (
          span.value
        ),
      )}
    </Text>
  );
}

const styles = StyleSheet.create({
  heading: { fontWeight: '800' },
  bold: { fontWeight: '700' },
  italic: { fontStyle: 'italic' },
  underline: { textDecorationLine: 'underline' },
  item: { flexDirection: 'row', gap: space.s, paddingLeft: space.xs },
  marker: { fontWeight: '700', maxWidth: '40%' },
  itemText: { flex: 1, minWidth: 0 },
  quote: { borderLeftWidth: 3, paddingLeft: 10 },
  more: { marginTop: space.l },
});

/**
 * Has to come after `styles`, which it reads as the module loads; the components above look at it
 * only when they render. Links are missing here because `Inline` handles them first.
 */
const SPAN_STYLES: Partial<Record<RichTextToken['type'], StyleProp<TextStyle>>> = {
  bold: styles.bold,
  italic: styles.italic,
  underline: styles.underline,
  strike: { textDecorationLine: 'line-through' },
  code: { fontFamily: Platform.OS === 'ios' ? 'Menlo' : 'monospace' },
};
