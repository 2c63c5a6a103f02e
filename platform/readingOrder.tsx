import type { ComponentProps, ComponentRef } from 'react';
import { View } from 'react-native';

// A phone's screen reader goes by where rows stand on the screen, so there is nothing to do.

/** The wrapper of a row in a list that hands its rows on. */
export const ListCell = ({ index: _, ...props }: ComponentProps<typeof View> & { index: number }) => (
  <View {...props} />
);

/** A `ref` for a view around such a list. */
export function keepReadingOrder(_around: ComponentRef<typeof View> | null): (() => void) | undefined {
  return undefined;
}
