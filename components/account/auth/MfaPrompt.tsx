/*
 * Asks for the second factor in a dialog laid over the whole screen, either as a code from an
 * authenticator app or as a saved backup code. Each way has its own text state and its own submit,
 * while the error and the busy flag are shared. After a failed try, and once on opening, the
 * prompt looks up whether the factor is still turned on and enters without it if not. Signing out
 * is offered in both modes.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { Session } from '@supabase/supabase-js';
import { LinearGradient } from 'expo-linear-gradient';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AuthField } from '@/components/account/auth/AuthField';
import { AuthHeading, AuthLink, AuthPage } from '@/components/account/auth/AuthPage';
import { TOTP_DIGITS, TotpField } from '@/components/account/auth/TotpField';
import { Button } from '@/components/ui/Button';
import { useBusy } from '@/components/ui/useBusy';
import { friendlyError } from '@/lib/backend/friendlyError';
import { DarkTheme, radius, space, theme } from '@/lib/look/theme';
import { challengeAndVerify, enterWithoutFactor, getMfaFactors, isVerified } from '@/queries/account/mfa';
import { useRecoveryCode as spendRecoveryCode } from '@/queries/account/recoveryCodes';
import { signOut } from '@/services/account/account';

/**
 * Counted without the dash: ABCD-2345 has 8 characters that matter, and the field accepts 9.
 */
const BACKUP_LENGTH = 8;

/**
 * The second step of a sign-in. The app behind it is empty until the session itself says that it was passed, so the
 * prompt tells nobody: it goes away with the reason for it.
 */
export function MfaPrompt({ session }: { session: Session }) {
  const [withBackup, setWithBackup] = useState(false);
  const [code, setCode] = useState('');
  const [backup, setBackup] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [busy, run] = useBusy();
  // Kept apart from the flag for checking a code, so that the sign-out link shows its own progress
  // and the code buttons do not change with it.
  const [leaving, leave] = useBusy();
  // The session names the factor, so the prompt needs no network before there is a code to send.
  const factorId = session.user.factors?.find(isVerified)?.id ?? '';

  // Turned off on another device, or by a backup code whose answer got lost on the way.
  const enterIfTurnedOff = async () => {
    const factors = await getMfaFactors();
    // A lookup that brings no list proves nothing, so the prompt stays. Entering without the
    // factor needs a list in which none is verified.
    if (factors && !factors.some(isVerified)) await enterWithoutFactor();
  };
  // When that cannot be found out, the code is asked for.
  useEffect(() => void enterIfTurnedOff().catch(() => {}), []);

  const submit = () =>
    run(async () => {
      setError(null);
      // The answer is the failure itself, and nothing on success.
      const failure = await challengeAndVerify(factorId, code);
      if (!failure) return;
      const words = friendlyError(failure.message);
      // When friendlyError hands the message back unchanged, it had no better words for it, and
      // the failure is told as a wrong code. Otherwise its own words are shown.
      setError(words === failure.message ? 'Wrong code. Try again.' : words);
      // The rejected digits are cleared so the next code can be typed straight away. Verify stays
      // disabled until there are six again.
      setCode('');
      // The code may have failed because the factor no longer exists, in which case no code would
      // ever be accepted.
      await enterIfTurnedOff();
    });

  const submitBackup = () =>
    run(async () => {
      // Counts capitals and digits alone: ABCD-2345 leaves 8 and passes, ABC-2345 leaves 7 and is
      // turned away without a request.
      if (backup.replace(/[^A-Z0-9]/g, '').length !== BACKUP_LENGTH) {
        setError('Enter one of your 8-character backup codes, like ABCD-2345.');
        return;
      }
      setError(null);
      // Under its exported name this would look like a hook to React's lint rules, which do not
      // allow one inside a callback.
      const failure = await spendRecoveryCode(backup);
      if (failure) {
        // Unlike the authenticator code, the backup code stays in the field, so a single mistyped
        // character can be corrected.
        setError(friendlyError(failure));
        await enterIfTurnedOff();
        return;
      }
      // By now the code is spent. If this step fails the prompt stays with the message, and a
      // further try that is refused still gets in through enterIfTurnedOff once the factor is
      // found to be off.
      const { error: offline } = await enterWithoutFactor();
      if (offline) setError(friendlyError(offline.message));
    });

  // The error belongs to the mode being left, so it goes. What was typed in either field is kept
  // for switching back.
  const switchMode = () => {
    setError(null);
    setWithBackup(!withBackup);
  };

  // The page fills the screen and is marked as modal, so that screen readers keep to it and not to
  // what lies behind.
  return (
    <DarkTheme>
      <View style={StyleSheet.absoluteFill} accessibilityViewIsModal role="dialog" aria-modal>
        <AuthPage>
          <Emblem />
          {withBackup ? (
            <>
              <AuthHeading
                title="Two-factor required"
                text="Enter one of the backup codes you saved. Two-step sign-in is turned off so you can get back in; set it up again in Settings afterwards."
              />
              <AuthField
                key="backup"
                code
                placeholder="ABCD-2345"
                value={backup}
                error={error}
                autoCapitalize="characters"
                autoCorrect={false}
                autoFocus
                onChangeText={(text) => {
                  setError(null);
                  // Capitals are made here because the check before sending drops small letters:
                  // "abcd-2345" would count as 4. The extra character leaves room for the dash.
                  setBackup(text.toUpperCase().slice(0, BACKUP_LENGTH + 1));
                }}
                onSubmitEditing={submitBackup}
              />
              <Button label={busy ? 'Checking…' : 'Use backup code'} disabled={busy} onPress={submitBackup} />
              <AuthLink label="Use my authenticator app" onPress={switchMode} />
            </>
          ) : (
            <>
              <AuthHeading
                title="Two-factor required"
                text="Enter the 6-digit code from your authenticator app to finish signing in."
              />
              <TotpField
                key="totp"
                background={theme.darkCard}
                value={code}
                error={error}
                onChangeText={(digits) => {
                  // The message is about the last code sent, so it disappears with the first
                  // change to the field.
                  setError(null);
                  setCode(digits);
                }}
                onSubmitEditing={() => code.length === TOTP_DIGITS && submit()}
              />
              <Button
                label={busy ? 'Verifying…' : 'Verify'}
                disabled={busy || code.length < TOTP_DIGITS}
                onPress={submit}
              />
              <AuthLink label="Lost your phone? Use a backup code" onPress={switchMode} />
            </>
          )}
          <AuthLink
            label={leaving ? 'Signing out…' : 'Sign out'}
            underlined
            onPress={() => leave(async () => void (await signOut()))}
          />
        </AuthPage>
      </View>
    </DarkTheme>
  );
}

const Emblem = () => (
  <LinearGradient
    colors={theme.gradientColors}
    start={theme.gradientStart}
    end={theme.gradientEnd}
    style={styles.emblem}
  >
    <Ionicons name="shield-checkmark" size={40} color={theme.white} />
  </LinearGradient>
);

const styles = StyleSheet.create({
  emblem: {
    width: 80,
    height: 80,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    marginBottom: space.s,
  },
});
