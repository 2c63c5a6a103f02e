/*
 * Signs a person in by phone in two steps on one page: the number is sent off first, then the code
 * that arrives by text message is verified against the same number. The step decides which field
 * and button are shown, and both requests share one busy flag.
 */
import { useState } from 'react';
import { AuthField } from '@/components/account/auth/AuthField';
import { AuthHeading, AuthLink, AuthPage, AuthSwitch } from '@/components/account/auth/AuthPage';
import { Button } from '@/components/ui/Button';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { sendPhoneOtp, verifyPhoneOtp } from '@/services/account/account';

export function PhoneAuthScreen() {
  // Number and code are held outside the steps, so the number is still there for the second
  // request, and again when "Use a different number" leads back.
  const [step, setStep] = useState<'phone' | 'code'>('phone');
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('');
  const [busy, run] = useBusy();

  const handleSendCode = () => {
    // A plus sign and then 8 to 15 digits, nothing between them: +15551234567 has 11 and passes,
    // while 5551234567 lacks the plus and is refused before any request.
    if (!/^\+\d{8,15}$/.test(phone.trim())) {
      showAlert('Invalid number', 'Enter your number in international format, e.g. +15551234567');
      return;
    }
    run(async () => {
      const { error } = await sendPhoneOtp(phone);
      // The step changes after a successful send alone, so nobody is asked for a code that was not
      // sent.
      if (error) showAlert('Could not send code', error.message);
      else setStep('code');
    });
  };

  const handleVerify = () => {
    // A rough check that saves a pointless request: three characters are refused, four to the
    // field's limit of six are left for the backend to judge.
    if (code.trim().length < 4) {
      showAlert('Enter the code', 'Type the verification code we sent you.');
      return;
    }
    run(async () => {
      const { error } = await verifyPhoneOtp(phone, code);
      if (error) showAlert('Verification failed', error.message);
    });
  };

  // Both steps put their field in the same place in the tree. The different keys make React mount
  // a new one, so autoFocus works again for the code; without them one field would be reused for
  // both.
  return (
    <AuthPage back>
      {step === 'phone' ? (
        <>
          <AuthHeading
            title="Sign in with phone"
            text="We'll text you a verification code. Standard rates may apply."
          />
          <AuthField
            key="phone"
            placeholder="+1 555 123 4567"
            value={phone}
            onChangeText={setPhone}
            keyboardType="phone-pad"
            autoComplete="tel"
            autoFocus
            onSubmitEditing={handleSendCode}
          />
          <Button label={busy ? 'Sending…' : 'Send code'} disabled={busy} onPress={handleSendCode} />
        </>
      ) : (
        <>
          <AuthHeading title="Enter the code" text={`We sent a code to ${phone}.`} />
          <AuthField
            key="code"
            code
            placeholder="123456"
            value={code}
            onChangeText={setCode}
            maxLength={6}
            keyboardType="number-pad"
            autoComplete="sms-otp"
            autoFocus
            onSubmitEditing={handleVerify}
          />
          <Button label={busy ? 'Verifying…' : 'Verify & continue'} disabled={busy} onPress={handleVerify} />
          <AuthLink label="Use a different number" onPress={() => setStep('phone')} />
        </>
      )}
      <AuthSwitch text="Prefer email?" label="Sign in with email" to="/(auth)/login" />
    </AuthPage>
  );
}
