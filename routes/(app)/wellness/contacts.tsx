/*
 * Keeps the crisis contacts inside the consent gate, which applies even when this address is
 * opened directly.
 */
import { CrisisContactsScreen } from '@/components/everyday/wellness/CrisisContactsScreen';
import { WellnessConsentGate } from '@/components/everyday/wellness/WellnessConsentGate';

export default function CrisisContactsScreenGated() {
  return (
    <WellnessConsentGate>
      <CrisisContactsScreen />
    </WellnessConsentGate>
  );
}
