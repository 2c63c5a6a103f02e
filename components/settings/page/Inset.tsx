import type { ReactNode } from 'react';
import { Column } from '@/components/ui/display/layout';
import { space } from '@/lib/look/theme';

/** Texts, fields and chips on a section's card, with the margins that its rows have. */
export const Inset = ({ children }: { children: ReactNode }) => (
  <Column style={{ padding: space.l }}>{children}</Column>
);
