/*
 * Collects the details of a new account in one form object and sends them once signUpProblem finds
 * nothing wrong. Every field writes back through the same change function, including the three of
 * the birthday and the tick. A refusal stops before the sign-up request, and an under-age one is
 * also recorded. The legal texts open over the page without touching the form.
 */
import { useState } from 'react';
import { Keyboard } from 'react-native';
import { AuthField } from '@/components/account/auth/AuthField';
import { AuthHeading, AuthPage, AuthSwitch } from '@/components/account/auth/AuthPage';
import { BirthdayFields } from '@/components/account/auth/BirthdayFields';
import { BrandBlock } from '@/components/account/auth/Brand';
import { ConsentRow, type LegalSlug } from '@/components/account/auth/ConsentRow';
import { birthdayOf, type SignUpForm, signUpProblem } from '@/components/account/auth/signUp';
import { LegalOverlay } from '@/components/account/legal/LegalOverlay';
import { Button } from '@/components/ui/Button';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { LEGAL_VERSION } from '@/lib/legal';
import { recordAgeRejection, signUp } from '@/services/account/account';

/**
 * All the inputs start as texts, the birthday's parts too, because the fields edit text. They are
 * turned into one date when needed.
 */
const emptyForm: SignUpForm = {
  username: '',
  email: '',
  password: '',
  confirmation: '',
  day: '',
  month: '',
  year: '',
  agreed: false,
};

export function SignUpScreen() {
  const [form, setForm] = useState(emptyForm);
  // One value answers two questions: null means no document is open, a slug says which one is.
  const [reading, setReading] = useState<LegalSlug | null>(null);
  const [busy, run] = useBusy();
  // Merges into the latest form, not the one from the last render, so two edits in quick
  // succession do not undo each other. A part may name several fields or one, which is why
  // BirthdayFields can call it directly.
  const change = (part: Partial<SignUpForm>) => setForm((now) => ({ ...now, ...part }));

  const handleSignUp = () => {
    // One problem at a time is reported, and the alert shows its title and text.
    const problem = signUpProblem(form);
    // Any problem ends the attempt here. The record for an under-age one has an empty failure
    // handler, so a request that fails neither disturbs the person nor surfaces as an unhandled
    // rejection.
    if (problem) {
      // The person isn't kept waiting for the record of the refusal.
      if (problem.underAge) recordAgeRejection(form.email.trim(), birthdayOf(form)).then(undefined, () => {});
      showAlert(problem.title, problem.text);
      return;
    }
    run(async () => {
      const { email, password, username } = form;
      // An empty username is sent as undefined, meaning none was chosen, and not as an empty name.
      // The birthday travels as one text such as 2000-02-01, along with the version of the legal
      // texts that were agreed to.
      const { data, error } = await signUp(
        email,
        password,
        username || undefined,
        birthdayOf(form),
        LEGAL_VERSION,
      );
      // After an error the form keeps its values, so the person can correct one and try again.
      if (error) showAlert('Sign up failed', error.message);
      // With a session at once there is nothing to confirm: the app opens.
      else if (!data.session) {
        showAlert(
          'Check your email',
          `We sent a confirmation link to ${email}. Open it to activate your account.`,
        );
      }
    });
  };

  // The page stays mounted under the overlay, so closing a document leads back to the same form
  // and scroll position.
  return (
    <>
      <AuthPage>
        <BrandBlock mark={84} name={30} />
        <AuthHeading title="Create your account" />
        <AuthField
          placeholder="Username (optional)"
          value={form.username}
          onChangeText={(username) => change({ username })}
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="username-new"
        />
        <AuthField
          placeholder="Email"
          value={form.email}
          onChangeText={(email) => change({ email })}
          autoCapitalize="none"
          autoCorrect={false}
          keyboardType="email-address"
          autoComplete="email"
        />
        <AuthField
          placeholder="Password"
          secure
          value={form.password}
          onChangeText={(password) => change({ password })}
          autoCapitalize="none"
          autoComplete="new-password"
        />
        <AuthField
          placeholder="Confirm password"
          secure
          value={form.confirmation}
          onChangeText={(confirmation) => change({ confirmation })}
          autoCapitalize="none"
          autoComplete="new-password"
        />
        <BirthdayFields day={form.day} month={form.month} year={form.year} onChange={change} />
        <ConsentRow
          agreed={form.agreed}
          onToggle={() => change({ agreed: !form.agreed })}
          onRead={(slug) => {
            // The keyboard goes first, since a field may still have the focus when a title is
            // pressed.
            Keyboard.dismiss();
            setReading(slug);
          }}
        />
        <Button
          label={busy ? 'Creating account…' : 'Create Account'}
          disabled={busy}
          onPress={handleSignUp}
        />
        <AuthSwitch text="Already have an account?" label="Sign in" to="/(auth)/login" />
      </AuthPage>
      {reading && <LegalOverlay slug={reading} onClose={() => setReading(null)} />}
    </>
  );
}
