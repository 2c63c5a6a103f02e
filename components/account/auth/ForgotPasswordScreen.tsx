/*
 * Asks for an email address and has a password reset link sent to it. The screen has two states:
 * the form, and after a successful request a confirmation with a button back to the login page.
 * Both share one heading, whose text follows the state.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { AuthField } from '@/components/account/auth/AuthField';
import { AuthHeading, AuthPage, AuthSwitch } from '@/components/account/auth/AuthPage';
import { Button } from '@/components/ui/Button';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { resetPassword } from '@/services/account/account';

export function ForgotPasswordScreen() {
  // Used with replace, which puts the login page in this page's place, so that going back does not
  // return to the confirmation.
  const router = useRouter();
  const [email, setEmail] = useState('');
  // Set once a request goes through and not set back here, so another link needs the page opened
  // anew.
  const [sent, setSent] = useState(false);
  const [busy, run] = useBusy();

  const handleSubmit = () => {
    // Trimmed first, so spaces alone count as no address and no request is made.
    const address = email.trim();
    if (!address) {
      showAlert('Email required', 'Please enter the email address for your account.');
      return;
    }
    run(async () => {
      const { error } = await resetPassword(address);
      // After a failure the form stays with the address still in it, ready for another try.
      if (error) showAlert('Error', error.message);
      else setSent(true);
    });
  };

  // The words after sending don't tell whether the address has an account.
  return (
    <AuthPage back>
      <AuthHeading
        title="Forgot password?"
        text={
          sent
            ? `If an account exists for ${email}, we've sent a password reset link to your inbox.`
            : "Enter your email and we'll send you a reset link."
        }
      />
      {sent ? (
        <Button label="Back to sign in" onPress={() => router.replace('/(auth)/login')} />
      ) : (
        <>
          <AuthField
            placeholder="Email"
            value={email}
            onChangeText={setEmail}
            autoCapitalize="none"
            autoCorrect={false}
            keyboardType="email-address"
            autoComplete="email"
            autoFocus
            returnKeyType="send"
            onSubmitEditing={handleSubmit}
          />
          <Button label={busy ? 'Sending…' : 'Send reset link'} disabled={busy} onPress={handleSubmit} />
        </>
      )}
      <AuthSwitch text="Remembered it?" label="Sign in" to="/(auth)/login" />
    </AuthPage>
  );
}
