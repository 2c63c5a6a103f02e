/*
 * Passes on the status found in the address, which is undefined when the parameter is missing.
 */
import { useLocalSearchParams } from 'expo-router';
import { PaymentReturnScreen } from '@/components/commerce/wallet/PaymentReturnScreen';

export default function PaymentReturnRoute() {
  const { status } = useLocalSearchParams<{ status?: string }>();
  return <PaymentReturnScreen status={status} />;
}
