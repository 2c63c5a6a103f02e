import type { ReactNode } from 'react';
import { EmptyState } from '@/components/ui/EmptyState';
import { BackendError } from '@/lib/backend/result';
import { INSUFFICIENT_PRIVILEGE } from '@/queries/groups/members';

/** The backend's own words when something is for admins only, which no second try changes; else the content. */
export function RefusedOr({ error, children }: { error: Error | null; children: ReactNode }) {
  if (!(error instanceof BackendError) || error.code !== INSUFFICIENT_PRIVILEGE) return children;
  return <EmptyState icon="lock-closed-outline" title={error.message} />;
}
