/*
 * Runs a two-step confirmation with two prompts. `asking` opens the one for the number; a
 * successful send stores that number in `sentTo`, which opens the one for the code. Confirming
 * reloads the `my-numbers` load, so the row shows the new number.
 */
import { useState } from 'react';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { toast } from '@/components/ui/Toast';
import { confirmPhone, getMyNumbers, sendPhoneConfirmation } from '@/services/account/account';

/** Proves that a number is the person's own: first the number, then the code that was sent to it. */
export function ConfirmPhone() {
  const numbers = useLoad(['my-numbers'], getMyNumbers);
  const { write } = useWrite();
  const [asking, setAsking] = useState(false);
  // Does two jobs: the number the code went to, and whether the code prompt is open. `null` means
  // closed.
  const [sentTo, setSentTo] = useState<string | null>(null);
  const { confirmed, saved } = numbers.data ?? {};

  // The reload is awaited before the prompt opens, so that `initialValue` is the number saved
  // last.
  const open = async () => {
    // The form above may just have saved another.
    await numbers.reload();
    setAsking(true);
  };
  const send = async (phone: string) => {
    // Compares digits only, and drops the first character of the confirmed number, its plus sign.
    // "+1 (555) 010" becomes "1555010" and matches a confirmed "+1555010", so no code is sent.
    // With no confirmed number the right side is undefined and never matches.
    if (phone.replace(/\D/g, '') === confirmed?.slice(1)) toast('This number is confirmed already');
    else if (await write('Could not send code', () => sendPhoneConfirmation(phone))) setSentTo(phone);
    else return;
    // Reached when the number was confirmed already or the code was sent. A failed send returns
    // earlier and leaves the prompt open with its number.
    setAsking(false);
  };
  const confirm = async (code: string) => {
    // `sentTo` can't be null here, as the code prompt is visible only while it is set. On failure
    // it stays set, so another code can be tried for the same number.
    if (!(await write('Verification failed', () => confirmPhone(sentTo!, code), { reload: numbers }))) return;
    setSentTo(null);
    toast('Number confirmed');
  };

  return (
    <>
      <Section footer="With a confirmed number you can sign in by text message and join groups that ask for one.">
        <Row
          title={confirmed ? 'Confirmed number' : 'Confirm your number'}
          subtitle={confirmed ?? undefined}
          icon="shield-checkmark-outline"
          onPress={open}
        />
      </Section>
      <TextPromptModal
        visible={asking}
        title="Confirm your number"
        message="We’ll send it a code by text message."
        initialValue={saved ?? ''}
        placeholder="Number with country code"
        keyboardType="phone-pad"
        maxLength={30}
        submitLabel="Send code"
        onSubmit={send}
        onClose={() => setAsking(false)}
      />
      <TextPromptModal
        visible={sentTo !== null}
        title="Enter the code"
        message={`We sent it to ${sentTo ?? 'your number'}.`}
        placeholder="6-digit code"
        keyboardType="number-pad"
        maxLength={6}
        submitLabel="Confirm"
        onSubmit={confirm}
        onClose={() => setSentTo(null)}
      />
    </>
  );
}
