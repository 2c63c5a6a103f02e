import type { ReactNode } from 'react';
import { Column, Line } from '@/components/ui/display/layout';

/** Two fields of a form side by side, equally wide. */
export function Pair({ children: [left, right] }: { children: [ReactNode, ReactNode] }) {
  return (
    <Line gap="m" style={{ alignItems: 'flex-start' }}>
      <Column grow>{left}</Column>
      <Column grow>{right}</Column>
    </Line>
  );
}
