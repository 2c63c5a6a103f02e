import type { ReactNode } from 'react';

/** The place of what lies over the app's column and the margins beside it. A phone has no margins. */
export const OverFrameHost = (): ReactNode => null;

/** Lays its children there. They keep their state while they are `hidden`. */
export const OverFrame = ({ children }: { hidden: boolean; children: ReactNode }): ReactNode => children;
