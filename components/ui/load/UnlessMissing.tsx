import type { ReactNode } from 'react';
import { EmptyState } from '@/components/ui/EmptyState';
import { Screen } from '@/components/ui/Screen';
import { type EmptyWords, NOT_FOUND } from './Loaded';
import type { Load } from './useLoad';

interface Props {
  /** Whether the thing is there, for this person. */
  load: Load<boolean>;
  missing?: EmptyWords;
  children: ReactNode;
}

/**
 * Around a screen that lists what belongs to something: of a thing that is gone, or isn't mine, the list would just
 * be empty. The screen doesn't wait for the answer.
 */
export function UnlessMissing({ load, missing = NOT_FOUND, children }: Props) {
  if (load.data !== false && !load.isMalformed) return children;
  return (
    <Screen>
      <EmptyState {...missing} />
    </Screen>
  );
}
