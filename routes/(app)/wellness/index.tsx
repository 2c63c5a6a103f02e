/*
 * Gates the wellness home only; the pages beside it each carry a consent gate of their own.
 */
import { WellnessConsentGate } from '@/components/everyday/wellness/WellnessConsentGate';
import { WellnessScreen } from '@/components/everyday/wellness/WellnessScreen';

export default function WellnessScreenGated() {
  return (
    <WellnessConsentGate>
      <WellnessScreen />
    </WellnessConsentGate>
  );
}
