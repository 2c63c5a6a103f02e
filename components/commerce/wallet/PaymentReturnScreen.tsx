import { useEffect } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { Words } from '@/components/ui/display/Words';
import { Screen } from '@/components/ui/Screen';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';

const SHOWN_MS = 700;

/** Where a payment page sends the payer. The outcome is told by the wallet beneath, which is still asking. */
export function PaymentReturnScreen({ status }: { status?: string }) {
  const colors = useSurfaceColors();

  useEffect(() => {
    const timer = setTimeout(leave, SHOWN_MS, '/(app)/coins');
    return () => clearTimeout(timer);
  }, []);

  return (
    <Screen top padded style={styles.middle}>
      <ActivityIndicator color={colors.accent} />
      <Words center>
        {status === 'cancel' ? 'Payment cancelled' : 'Back from your payment — checking it…'}
      </Words>
    </Screen>
  );
}

const styles = StyleSheet.create({ middle: { justifyContent: 'center', gap: space.m } });
