/*
 * Walks a user through setting up an authenticator app from a TotpEnrollment that the caller has
 * already created. The QR code and the copyable secret come from that enrollment, and the typed
 * digits are held in local state until confirmEnrollment sends them with the factor id. A success
 * ends in onDone and the cancel button in onCancel, so the parent decides what is shown next and
 * what becomes of an unfinished factor.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { TOTP_DIGITS, TotpField } from '@/components/account/auth/TotpField';
import { Button } from '@/components/ui/Button';
import { QrCode } from '@/components/ui/QrCode';
import { useBusy } from '@/components/ui/useBusy';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { copyText } from '@/platform/clipboard';
import { type TotpEnrollment, verifyEnrollment } from '@/queries/account/mfa';

type Props = {
  enrollment: TotpEnrollment;
  onDone: () => void;
  /**
   * Handed straight to the cancel button. Nothing is undone here, so removing the pending factor
   * is the parent's job.
   */
  onCancel: () => Promise<void>;
};

/** Brings the secret into an authenticator app and proves with a code that it arrived. */
export function EnrollTotp({ enrollment, onDone, onCancel }: Props) {
  const colors = useSurfaceColors();
  const [code, setCode] = useState('');
  const [busy, run] = useBusy();

  // Confirms the copy only when copyText reports success; otherwise no message appears. The secret
  // is also selectable text, so it can still be taken by hand.
  const copySecret = async () => {
    if (await copyText(enrollment.secret)) showAlert('Copied', 'Secret copied to clipboard.');
  };

  // Runs inside useBusy's run, which drives the busy flag behind the button's label and disabled
  // state. A failure returns early and leaves the form and the typed code in place for another
  // try.
  const confirmEnrollment = () =>
    run(async () => {
      const failure = await verifyEnrollment(enrollment.factorId, code);
      if (failure) {
        // A code that never arrived wasn't wrong.
        const words = friendlyError(failure.message);
        // friendlyError handing the message back unchanged means it had no wording of its own for
        // it, and that is read as a mismatched code. A reworded message is shown as it is, under a
        // title that doesn't blame the code.
        if (words === failure.message) showAlert('Wrong code', "The code didn't match. Try again.");
        else showAlert('Could not check the code', words);
        return;
      }
      showAlert(
        'Two-factor turned on',
        'Vantiro will ask for a code from your authenticator app the next time you sign in.',
      );
      // Reached only after a successful check. The alert isn't awaited, so the parent moves on
      // while the message is still up.
      onDone();
    });

  // Submitting from the keyboard bypasses the button, so the field repeats the length check: one
  // digit short of TOTP_DIGITS, neither way sends anything.
  return (
    <View style={styles.steps}>
      <View style={styles.code}>
        <QrCode value={enrollment.uri} />
      </View>
      <Step
        title="Step 1 — Scan"
        text="Open Google Authenticator, 1Password, Authy, or any TOTP app and scan this QR."
      />
      <Text style={[type.small, { color: colors.muted }]}>Or enter the secret manually</Text>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Copy the secret"
        onPress={copySecret}
        style={[styles.secret, { backgroundColor: colors.field, borderColor: colors.border }]}
      >
        <Text selectable style={[styles.secretText, { color: colors.text }]}>
          {enrollment.secret}
        </Text>
        <Ionicons name="copy-outline" size={20} color={colors.accent} />
      </Pressable>
      <Step title="Step 2 — Verify" text="Enter the 6-digit code shown by your authenticator app." />
      <TotpField
        value={code}
        onChangeText={setCode}
        onSubmitEditing={() => code.length === TOTP_DIGITS && confirmEnrollment()}
      />
      <Button
        label={busy ? 'Verifying…' : 'Turn on two-factor'}
        disabled={busy || code.length < TOTP_DIGITS}
        onPress={confirmEnrollment}
      />
      <Button kind="cancel" label="Cancel setup" onPress={onCancel} />
    </View>
  );
}

/**
 * Heading and instruction for one numbered step. The title has the header role so that screen
 * readers can jump between steps.
 */
function Step({ title, text }: { title: string; text: string }) {
  const colors = useSurfaceColors();
  return (
    <View style={styles.step}>
      <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
        {title}
      </Text>
      <Text style={[type.body, { color: colors.muted }]}>{text}</Text>
    </View>
  );
}

/**
 * secretText takes the width left in its row and may shrink below its content (minWidth 0), so a
 * long secret wraps instead of pushing the copy icon out.
 */
const styles = StyleSheet.create({
  steps: { gap: space.m, width: '100%', maxWidth: 440, alignSelf: 'center' },
  code: { alignSelf: 'center' },
  step: { gap: 2, marginTop: space.s },
  title: { ...type.row, fontWeight: '700' },
  secret: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    padding: space.m,
    borderRadius: radius.m,
    borderWidth: StyleSheet.hairlineWidth,
  },
  secretText: { ...type.body, flex: 1, minWidth: 0, fontFamily: 'monospace' },
});
