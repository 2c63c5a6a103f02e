/*
 * Makes the breathing screen a child of the consent gate, so it mounts only if the gate renders
 * it.
 */
import { BreatheScreen } from '@/components/everyday/wellness/BreatheScreen';
import { WellnessConsentGate } from '@/components/everyday/wellness/WellnessConsentGate';

export default function BreatheScreenGated() {
  return (
    <WellnessConsentGate>
      <BreatheScreen />
    </WellnessConsentGate>
  );
}
