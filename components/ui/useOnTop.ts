import { useEffect, useRef } from 'react';
import { coverScreen } from '@/lib/pageTips';

/**
 * A key for a modal that stays mounted: a new one each time it opens. A browser stacks modals in the order they were
 * made, so that one made at the start would open beneath the others. While it is open, tips and offers wait.
 */
export function useOnTop(visible: boolean): number {
  const openings = useRef(0);
  const wasVisible = useRef(false);
  if (visible && !wasVisible.current) openings.current++;
  wasVisible.current = visible;
  useEffect(() => (visible ? coverScreen() : undefined), [visible]);
  return openings.current;
}
