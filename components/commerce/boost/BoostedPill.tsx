import { Pill } from '@/components/ui/display/Pill';

/** Marks somebody whose profile is boosted. */
export const BoostedPill = () => <Pill icon="flash" label="Boosted" tone="warning" />;
