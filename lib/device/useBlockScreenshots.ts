import { useEffect, useId } from 'react';
import { allowCapture, blockCapture } from '@/platform/screenCapture';

/** Keeps screenshots and recordings away while something protected shows. Each screen lifts only its own block. */
export function useBlockScreenshots(on: boolean): void {
  const holder = `protected-${useId()}`;
  useEffect(() => {
    if (!on) return;
    blockCapture(holder);
    return () => allowCapture(holder);
  }, [on, holder]);
}
