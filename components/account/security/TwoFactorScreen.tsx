/*
 * Turns two-factor sign-in on and off. The loaded factors decide between the "on" and "off" cards,
 * while a non-null enrollment replaces both with the setup steps. Starting creates a factor on the
 * backend at once, so leaving setup has two exits: cancelling removes that factor, and finishing
 * reloads the list so that it shows as verified.
 */
import { Stack } from 'expo-router';
import { useState } from 'react';
import { EnrollTotp } from '@/components/account/security/EnrollTotp';
import { StatusCard } from '@/components/account/security/StatusCard';
import { Button } from '@/components/ui/Button';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { orFail } from '@/lib/backend/result';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import {
  enrollTotp,
  getMfaFactors,
  isVerified,
  type TotpEnrollment,
  unenrollFactor,
} from '@/queries/account/mfa';

export function TwoFactorScreen() {
  const factors = useLoad(['factors'], () => orFail(getMfaFactors()));
  // Holds the pending setup only in memory. Setting it opens the steps and clearing it returns to
  // the cards.
  const [enrollment, setEnrollment] = useState<TotpEnrollment | null>(null);
  const { write, busy } = useWrite();
  // Only a verified factor counts as on. One whose setup was never finished leaves the screen on
  // the "off" card.
  const verified = factors.data?.find(isVerified);

  // Creates the factor, with the local date in its name.
  async function startEnrollment() {
    const done = await write('Could not start setup', () =>
      enrollTotp(`Vantiro (${new Date().toLocaleDateString()})`),
    );
    // A failed write gives nothing back, so enrollment stays null and the "off" card remains.
    if (done) setEnrollment(done.value.data);
  }

  // The factor is removed before the enrollment is cleared, because its id is known only from
  // there. The factor list isn't reloaded: an unverified factor doesn't affect which card is
  // shown.
  const cancelEnrollment = async () => {
    if (enrollment) await unenrollFactor(enrollment.factorId);
    setEnrollment(null);
  };

  // Reached only from the button on the "on" card, which is drawn when verified exists; the
  // assertion on verified depends on that.
  async function disableTwoFactor() {
    const isSure = await confirmDestructive(
      'Turn off two-factor?',
      'Your account will only be protected by your password.',
      'Turn off',
    );
    if (isSure) await write('Error', () => unenrollFactor(verified!.id), { reload: factors });
  }

  // The header title follows the same enrollment state as the body, so the two switch together.
  return (
    <Screen scroll style={{ paddingTop: space.xl, gap: space.l }}>
      <Stack.Screen options={{ title: enrollment ? 'Set up two-factor' : 'Two-step verification' }} />
      {enrollment ? (
        <EnrollTotp
          enrollment={enrollment}
          onCancel={cancelEnrollment}
          onDone={() => {
            // Leaving the steps shows the cards again, and the reload is what lets them find the
            // newly verified factor.
            setEnrollment(null);
            factors.reload();
          }}
        />
      ) : (
        <Loaded load={factors} label="Loading…" failure="Could not load two-step verification">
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
        </Loaded>
      )}
    </Screen>
  );
}
