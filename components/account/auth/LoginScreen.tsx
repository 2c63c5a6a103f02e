/*
 * Signs a person in with email and password, and offers the ways out of that form: a password
 * reset, the sign-up page and the legal texts. Input is checked for presence here, and the request
 * then runs under the busy flag that relabels and disables the button. Failures end in an alert
 * with the form left as it was.
 */
import { useRouter } from 'expo-router';
import { useRef, useState } from 'react';
import { Keyboard, type TextInputInstance } from 'react-native';
import { AuthField } from '@/components/account/auth/AuthField';
import { AuthHeading, AuthLink, AuthPage, AuthSwitch } from '@/components/account/auth/AuthPage';
import { BrandBlock } from '@/components/account/auth/Brand';
import { LegalOverlay } from '@/components/account/legal/LegalOverlay';
import { Button } from '@/components/ui/Button';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { resetPassword, signIn } from '@/services/account/account';

export function LoginScreen() {
  const router = useRouter();
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  // Whether the legal texts are open. The overlay is mounted while this is true and gone
  // otherwise.
  const [legalOpen, setLegalOpen] = useState(false);
  const [busy, run] = useBusy();
  // Lets the email field's "next" key move the focus to the password.
  const passwordField = useRef<TextInputInstance>(null);

  // The new session alone moves the person into the app.
  const handleLogin = () => {
    // An empty field is caught before any request, so the person reads which input is needed
    // rather than an answer from the backend.
    if (!email || !password) {
      showAlert('Missing fields', 'Please enter your email and password.');
      return;
    }
    run(async () => {
      const { error } = await signIn(email, password);
      // Success has no branch here, as nothing on this page has to navigate.
      if (error) showAlert('Login failed', error.message);
    });
  };

  // Works in two ways. With an address already typed the link is sent at once from here; with the
  // field empty or just spaces, the page that asks for the address opens instead.
  const handleForgotPassword = async () => {
    const address = email.trim();
    if (!address) {
      router.push('/(auth)/forgot-password');
      return;
    }
    const { error } = await resetPassword(address);
    if (error) showAlert('Error', error.message);
    else showAlert('Check your email', `We sent a password reset link to ${address}.`);
  };

  // The overlay stands beside the page, not in place of it. The page stays mounted while someone
  // reads, and the email and password typed so far are kept.
  return (
    <>
      <AuthPage>
        <BrandBlock mark={96} name={34} />
        <AuthHeading title="Welcome back" />
        <AuthField
          placeholder="Email"
          value={email}
          onChangeText={setEmail}
          autoCapitalize="none"
          autoCorrect={false}
          keyboardType="email-address"
          autoComplete="email"
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => passwordField.current?.focus()}
        />
        <AuthField
          ref={passwordField}
          placeholder="Password"
          secure
          value={password}
          onChangeText={setPassword}
          autoCapitalize="none"
          autoComplete="current-password"
          returnKeyType="go"
          onSubmitEditing={handleLogin}
        />
        <AuthLink label="Forgot password?" align="right" onPress={handleForgotPassword} />
        <Button label={busy ? 'Signing in…' : 'Sign In'} disabled={busy} onPress={handleLogin} />
        <AuthSwitch text="Don't have an account?" label="Sign up" to="/(auth)/signup" />
        <AuthLink
          label="Terms & policies"
          underlined
          onPress={() => {
            // Opening the overlay does not by itself take the focus from a field, so without this
            // the keyboard could stay up in front of the texts.
            Keyboard.dismiss();
            setLegalOpen(true);
          }}
        />
      </AuthPage>
      {legalOpen && <LegalOverlay slug={null} onClose={() => setLegalOpen(false)} />}
    </>
  );
}
