import { StyleSheet } from 'react-native';
import Svg, { Path } from 'react-native-svg';

/** The curved tail at the bottom corner of the last bubble of a run. */
export function BubbleTail({ side, color }: { side: 'left' | 'right'; color: string }) {
  return (
    <Svg width={9} height={14} style={[styles.tail, side === 'right' ? { right: -6 } : { left: -6 }]}>
      <Path
        d={side === 'right' ? 'M0 0 C0 7 3 11.5 9 14 L0 14 Z' : 'M9 0 C9 7 6 11.5 0 14 L9 14 Z'}
        fill={color}
      />
    </Svg>
  );
}

const styles = StyleSheet.create({ tail: { position: 'absolute', bottom: 0, pointerEvents: 'none' } });
