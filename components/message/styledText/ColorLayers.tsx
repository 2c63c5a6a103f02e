/*
 * Gives a text moving colours by stacking differently coloured copies. Each effect cuts the text
 * into chunks, builds a table with a row of colours per copy and a colour per chunk, and hands
 * both to the same layer component with its loop. The first row carries the layout and the visible
 * emoji; the others are overlays whose opacity the loop drives. A still look draws the first row
 * alone.
 */
import { type ReactNode, useMemo } from 'react';
import { Text, type TextStyle } from 'react-native';
import { useAnimatedStyle } from 'react-native-reanimated';
import { emojiNodes } from '@/components/message/emoji/emojiNodes';
import {
  type ColorRows,
  fireLayers,
  hashText,
  rainbowLayers,
  shineLayers,
} from '@/components/message/styledText/textMotion';
import { graphemes } from '@/lib/text/emoji';
import { Cell, Copy } from './Cell';
import { bySide, glow, type LookContext } from './look';
import { type Loop, useLoop } from './useLoop';

// Text can't change its colours letter by letter while it moves. So copies of it in other colours fade in above
// each other, until the last looks like the first again.

/** The text in at most `limit` runs, each of one colour. */
const useChunks = (text: string, limit: number): string[] =>
  useMemo(() => {
    // Cut by grapheme, so that a joined emoji is not split between two runs.
    const letters = graphemes(text);
    // 100 letters with a limit of 60 give size 2 and 50 chunks. With no letters the size is 1 and
    // the list stays empty.
    const size = Math.max(1, Math.ceil(letters.length / limit));
    const chunks: string[] = [];
    for (let i = 0; i < letters.length; i += size) chunks.push(letters.slice(i, i + size).join(''));
    return chunks;
  }, [text, limit]);

interface ColorLayersProps {
  c: LookContext;
  chunks: string[];
  rows: ColorRows;
  loop: Loop;
  /** When the last copy shows, as a place in the loop. */
  sweepEnd?: number;
  /** For the lowest copy. */
  style?: TextStyle;
  /**
   * Painted before the lowest copy, so under it, and left out when the look is still.
   */
  beneath?: ReactNode;
}

function ColorLayers({ c, chunks, rows, loop, sweepEnd = 1, style, beneath }: ColorLayersProps) {
  const copies = rows.length - 1;
  const colored = (row: string[], hidden: boolean) =>
    chunks.map((chunk, i) => (
      <Text key={i} style={{ color: row[i] }}>
        {emojiNodes(chunk, { style: c.emojiStyle, fontSize: c.fontSize, hidden })}
      </Text>
    ));
  return (
    <Cell>
      {!c.still && beneath}
      <Text style={[c.base, style]}>{colored(rows[0]!, false)}</Text>
      {!c.still &&
        rows.slice(1).map((row, i) => (
          <FadeLayer key={i} loop={loop} index={i} copies={copies} sweepEnd={sweepEnd}>
            <Text style={c.base}>{colored(row, true)}</Text>
          </FadeLayer>
        ))}
    </Cell>
  );
}

function FadeLayer(props: {
  loop: Loop;
  index: number;
  copies: number;
  sweepEnd: number;
  children: ReactNode;
}) {
  const { loop, index, copies, sweepEnd, children } = props;
  const { t, on } = loop;
  const style = useAnimatedStyle(() => {
    // With 4 copies, sweepEnd 1 and t at 0.375 this is 1.5 minus the index: copy 0 is full, copy 1
    // at half, copy 2 still hidden. Copies already passed stay opaque under the newer ones, and
    // from sweepEnd on all of them show.
    const shown = Math.min(t.value / sweepEnd, 1) * copies - index;
    return { opacity: on.value * Math.min(Math.max(shown, 0), 1) };
  });
  return (
    <Cell overlay loop={loop} style={style}>
      {children}
    </Cell>
  );
}

export function Rainbow({ c }: { c: LookContext }) {
  const chunks = useChunks(c.text, 60);
  const loop = useLoop(3500 / c.fx.speed, c.active);
  const rows = useMemo(() => {
    const [saturation, lightness] = bySide(c, [100, 80], [90, 68], [85, 42]) as [number, number];
    return rainbowLayers(chunks.length, saturation, lightness);
  }, [chunks, c.isMine, c.dark]);
  return <ColorLayers c={c} chunks={chunks} rows={rows} loop={loop} />;
}

/**
 * The sweep takes 1300 of 3000 ms, so the last copy is full at a t of about 0.433 and stays for
 * the rest of the loop.
 */
const SWEEP_MS = 1300;
const SHINE_REST_MS = 1700;

export function Shine({ c }: { c: LookContext }) {
  const chunks = useChunks(c.text, 36);
  const loop = useLoop((SWEEP_MS + SHINE_REST_MS) / c.fx.speed, c.active);
  const gold = bySide(c, '#FDE68A', '#EAB308', '#A16207');
  const light = bySide(c, '#FFFFFF', '#FFFFFF', '#FACC15');
  const rows = useMemo(() => shineLayers(chunks.length, 10, gold, light), [chunks, gold, light]);
  return (
    <ColorLayers
      c={c}
      chunks={chunks}
      rows={rows}
      loop={loop}
      sweepEnd={SWEEP_MS / (SWEEP_MS + SHINE_REST_MS)}
      style={glow(light, 3 * c.fx.glow)}
    />
  );
}

/**
 * Kept at module level so that the arrays hold their identity between renders; the memo in Fire
 * compares the palette by reference.
 */
const FLAMES = ['#FF3B1F', '#FF6A00', '#FF9500', '#FFC300', '#FFE066'];
const EMBERS = ['#B91C1C', '#DC2626', '#EA580C', '#F97316', '#D97706'];
const FIRE_MS = 1200;

export function Fire({ c }: { c: LookContext }) {
  const chunks = useChunks(c.text, 36);
  const loop = useLoop(FIRE_MS / c.fx.speed, c.active);
  const palette = bySide(c, FLAMES, FLAMES, EMBERS);
  const rows = useMemo(
    () => fireLayers(chunks.length, 6, palette, hashText(c.text)),
    [chunks, palette, c.text],
  );
  return (
    <ColorLayers
      c={c}
      chunks={chunks}
      rows={rows}
      loop={loop}
      beneath={<FireGlow c={c} color={palette[1]!} />}
    />
  );
}

/** Flickers around the letters; the copy above covers all but its edge. */
function FireGlow({ c, color }: { c: LookContext; color: string }) {
  const loop = useLoop((2 * FIRE_MS) / c.fx.speed, c.active);
  const { t, on } = loop;
  const style = useAnimatedStyle(() => {
    const angle = 2 * Math.PI * t.value;
    // Whole numbers of waves, 3 and 7, fit into the loop, so its end meets its start. The weights
    // keep the sum between 0.1 and 1.
    return { opacity: on.value * (0.55 + 0.25 * Math.sin(3 * angle) + 0.2 * Math.sin(7 * angle + 1)) };
  });
  return (
    <Cell overlay loop={loop} style={style}>
      <Copy c={c} copy style={[{ color }, glow('#FF6A00', 9 * c.fx.glow)]} />
    </Cell>
  );
}
