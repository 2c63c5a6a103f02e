/*
 * Draws one fixed pill, a rocket with "Boosted" in the success tone.
 */
import { Pill } from '@/components/ui/display/Pill';

export const BoostedPill = () => <Pill icon="rocket" label="Boosted" tone="success" />;
