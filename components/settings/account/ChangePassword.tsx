/*
 * Takes a new password twice, checks the pair locally and then sends it with `updatePassword`. The
 * button and the submit key of the second field run the same handler. With `reset` the form also
 * explains why it is shown, focuses its first field and holds back page tips for as long as it is
 * mounted.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { pageTips } from '@/lib/tips/pageTips';
import { updatePassword } from '@/services/account/account';

/** What is wrong with a new password, as title and text of a dialog; `null` when it can be sent. */
function passwordProblem(password: string, confirmation: string): [string, string] | null {
  // The first failing check wins, so the order decides the message: a blank field is reported as
  // missing and not as a mismatch.
  if (!password || !confirmation) return ['Missing fields', 'Please enter and confirm your new password.'];
  if (password !== confirmation) return ['Password mismatch', 'The passwords you entered do not match.'];
  // `length` counts UTF-16 units, and spaces count too because nothing is trimmed. "abc12" entered
  // twice passes the checks above and stops here with 5.
  if (password.length < 6) return ['Too short', 'Password must be at least 6 characters.'];
  return null;
}

/** `reset`: the person came here through the link of a password mail. */
export function ChangePassword({ reset }: { reset: boolean }) {
  const colors = useSurfaceColors();
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const { write, busy } = useWrite();

  // Whoever couldn't get in wants a new password first; news and tips come when this page is left.
  useEffect(() => {
    // Without `reset` no hold is taken, so there is none to release.
    if (!reset) return;
    pageTips.hold('new-password', true);
    // Releases the hold on unmount or when `reset` changes. It must use the same name as the line
    // above, or the tips would stay held.
    return () => pageTips.hold('new-password', false);
  }, [reset]);

  const handleChangePassword = async () => {
    const problem = passwordProblem(password, confirmation);
    if (problem) {
      // The pair is spread into the title and text of the dialog.
      showAlert(...problem);
      return;
    }
    // After a failed write both fields keep their text, so the person can try again without
    // retyping.
    if (!(await write('Error', () => updatePassword(password)))) return;
    setPassword('');
    setConfirmation('');
    showAlert('Password changed', 'Your password has been updated.');
  };

  return (
    <View style={styles.form}>
      {reset && (
        <Text style={[type.body, { color: colors.subtle }]}>
          You opened a password reset link. Choose your new password here.
        </Text>
      )}
      <TextField
        placeholder="New password"
        secure
        value={password}
        onChangeText={setPassword}
        autoCapitalize="none"
        autoComplete="new-password"
        autoFocus={reset}
      />
      <TextField
        placeholder="Confirm new password"
        secure
        value={confirmation}
        onChangeText={setConfirmation}
        autoCapitalize="none"
        autoComplete="new-password"
        onSubmitEditing={handleChangePassword}
      />
      <Button label={busy ? 'Updating…' : 'Update password'} disabled={busy} onPress={handleChangePassword} />
    </View>
  );
}

const styles = StyleSheet.create({ form: { gap: space.m, padding: space.l } });
