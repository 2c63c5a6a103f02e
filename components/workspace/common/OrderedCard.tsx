/*
 * Draws one numbered card with arrows that ask the caller to move it. It keeps no order itself: a
 * press only reports a direction, and the new place shows once index changes.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { space, useSurfaceColors } from '@/lib/look/theme';
import type { Direction } from './positions';

interface OrderedCardProps {
  /**
   * Counts from 0, while the badge counts from 1: index 0 reads "1".
   */
  index: number;
  count: number;
  children: ReactNode;
  onPress: () => void;
  onMove: (direction: Direction) => unknown;
}

/** One of a numbered list that is ordered by hand. */
export function OrderedCard({ index, count, children, onPress, onMove }: OrderedCardProps) {
  const colors = useSurfaceColors();
  // The ends have no neighbour to change places with. With a count of 3, up is off at index 0 and
  // down at index 2; in a list of one, both are off.
  const arrows = (
    <Column gap="m" style={styles.arrows}>
      <IconButton
        icon="chevron-up"
        label="Move up"
        size={20}
        disabled={index === 0}
        onPress={() => onMove(-1)}
      />
      <IconButton
        icon="chevron-down"
        label="Move down"
        size={20}
        disabled={index === count - 1}
        onPress={() => onMove(1)}
      />
    </Column>
  );
  return (
    <Card row onPress={onPress} actions={arrows} style={styles.card}>
      <View style={[styles.badge, { backgroundColor: colors.button }]}>
        <Words kind="caption" style={[styles.number, { color: colors.onButton }]}>
          {index + 1}
        </Words>
      </View>
      {children}
    </Card>
  );
}

/**
 * The badge has a minWidth and no width, so a longer number can widen it.
 */
const styles = StyleSheet.create({
  card: { minHeight: 70 },
  arrows: { paddingVertical: space.s },
  badge: { minWidth: 26, height: 26, borderRadius: 13, alignItems: 'center', justifyContent: 'center' },
  number: { fontWeight: '700' },
});
