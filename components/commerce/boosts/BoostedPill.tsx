import { Pill } from '@/components/ui/display/Pill';

/** Marks somebody whose profile is boosted. */
export const BoostedPill = () => <Pill label="Boosted" tone="warning" />;
