import { StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { useRightToLeft } from '@/lib/look/useRightToLeft';

/** The curved tail at the bottom corner of the last bubble of a run. */
export function BubbleTail({ side, color }: { side: 'left' | 'right'; color: string }) {
  // The layout mirrors its place, but not its drawing.
  const pointsRight = (side === 'right') !== useRightToLeft();
  return (
    <View style={[styles.tail, side === 'right' ? { right: -6 } : { left: -6 }]}>
      <Svg width={9} height={14}>
        <Path
          d={pointsRight ? 'M0 0 C0 7 3 11.5 9 14 L0 14 Z' : 'M9 0 C9 7 6 11.5 0 14 L9 14 Z'}
          fill={color}
        />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({ tail: { position: 'absolute', bottom: 0, pointerEvents: 'none' } });
