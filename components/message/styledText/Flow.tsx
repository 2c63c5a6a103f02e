import { Fragment, type ReactNode, useMemo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Unmirrored } from '@/components/ui/Unmirrored';
import type { LookContext } from './look';
import { buildPieces, type Pieces } from './pieces';

export const usePieces = ({ text }: LookContext): Pieces => useMemo(() => buildPieces(text), [text]);

/** Longer words may break between their letters. */
const LONG = 16;

/** A text laid out piece by piece, so that each can move. It breaks its lines where the plain text does. */
export function Flow(props: {
  c: LookContext;
  pieces: Pieces['pieces'];
  unit: (text: string, index: number) => ReactNode;
}) {
  const { c, pieces, unit } = props;
  return (
    <Unmirrored accessible accessibilityLabel={c.text} style={[styles.flow, c.box]}>
      {pieces.map((piece, i) => {
        if (piece.kind === 'br') return <View key={i} style={styles.lineBreak} />;
        if (piece.kind === 'space') {
          // A box of plain spaces would have no width.
          return (
            <Text key={i} style={c.textStyle}>
              {piece.text.replace(/\s/g, '\u00A0')}
            </Text>
          );
        }
        const length = piece.units.join('').length;
        return (
          <View key={i} style={[styles.word, length > LONG && styles.longWord]}>
            {piece.units.map((text, j) => (
              <Fragment key={j}>{unit(text, piece.start + j)}</Fragment>
            ))}
          </View>
        );
      })}
    </Unmirrored>
  );
}

const styles = StyleSheet.create({
  flow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end' },
  lineBreak: { width: '100%', height: 0 },
  word: { flexDirection: 'row', flexShrink: 0 },
  longWord: { flexWrap: 'wrap', flexShrink: 1 },
});
