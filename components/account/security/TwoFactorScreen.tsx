import { Stack, useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { EnrollTotp } from '@/components/account/security/EnrollTotp';
import { StatusCard } from '@/components/account/security/StatusCard';
import { Button } from '@/components/ui/Button';
import { LoadView } from '@/components/ui/LoadView';
import { Screen } from '@/components/ui/Screen';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import {
  enrollTotp,
  getMfaFactors,
  isVerified,
  type MfaFactor,
  type TotpEnrollment,
  unenrollFactor,
} from '@/queries/account/mfa';

export function TwoFactorScreen() {
  const [factors, setFactors] = useState<MfaFactor[] | null>();
  const [enrollment, setEnrollment] = useState<TotpEnrollment | null>(null);
  const [busy, run] = useBusy();
  const verified = factors?.find(isVerified);

  const load = useCallback(async () => setFactors(await getMfaFactors()), []);
  useFocusEffect(useCallback(() => void load(), [load]));

  const startEnrollment = () =>
    run(async () => {
      const { data, error } = await enrollTotp(`Vantiro (${new Date().toLocaleDateString()})`);
      if (data) setEnrollment(data);
      else showAlert('Could not start setup', error?.message || 'Try again.');
    });

  const cancelEnrollment = async () => {
    if (enrollment) await unenrollFactor(enrollment.factorId);
    setEnrollment(null);
  };

  const disableTwoFactor = () => {
    const turnOff = () =>
      run(async () => {
        const { error } = await unenrollFactor(verified!.id);
        if (error) showAlert('Error', error.message);
        else await load();
      });
    showAlert('Turn off two-factor?', 'Your account will only be protected by your password.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Turn off', style: 'destructive', onPress: turnOff },
    ]);
  };

  return (
    <Screen scroll style={{ paddingTop: space.xl, gap: space.l }}>
      <Stack.Screen options={{ title: enrollment ? 'Set up two-factor' : 'Two-step verification' }} />
      {enrollment ? (
        <EnrollTotp
          enrollment={enrollment}
          onCancel={cancelEnrollment}
          onDone={() => {
            setEnrollment(null);
            load();
          }}
        />
      ) : (
        <LoadView
          value={factors}
          label="Loading…"
          failure="Could not load two-step verification"
          onRetry={load}
        >
          {() =>
            verified ? (
              <>
                <StatusCard
                  icon="shield-checkmark"
                  title="Two-factor is on"
                  text="You'll need a 6-digit code from your authenticator app each time you sign in on a new device."
                />
                <Button
                  kind="destructive"
                  label="Turn off two-factor"
                  disabled={busy}
                  onPress={disableTwoFactor}
                />
              </>
            ) : (
              <>
                <StatusCard
                  icon="shield-outline"
                  title="Two-factor is off"
                  text="Add an extra layer of security: even if someone steals your password, they can't sign in without a code from your phone."
                />
                <Button
                  label={busy ? 'Starting…' : 'Set up two-factor'}
                  disabled={busy}
                  onPress={startEnrollment}
                />
              </>
            )
          }
        </LoadView>
      )}
    </Screen>
  );
}
