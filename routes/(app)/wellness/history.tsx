/*
 * Wraps the history in the consent gate here, so arriving without passing the wellness home
 * changes nothing.
 */
import { WellnessConsentGate } from '@/components/everyday/wellness/WellnessConsentGate';
import { WellnessHistoryScreen } from '@/components/everyday/wellness/WellnessHistoryScreen';

export default function WellnessHistoryScreenGated() {
  return (
    <WellnessConsentGate>
      <WellnessHistoryScreen />
    </WellnessConsentGate>
  );
}
