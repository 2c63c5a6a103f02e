/*
 * Shows and changes the name, sign-in address and phone number of an account. The name is edited
 * in a prompt and the account read again after the write, while the other two share ChangeForm,
 * which trims the text and hands it to a handler. Each handler tells the outcome itself and
 * answers with true or false, and that answer decides whether the field is emptied.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { ConfirmPhone } from '@/components/settings/account/ConfirmPhone';
import { useMyAccount } from '@/components/settings/account/useMyAccount';
import { Button } from '@/components/ui/Button';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { TextField, type TextFieldProps } from '@/components/ui/TextField';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { showAlert } from '@/lib/feedback/alerts';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { setDisplayName } from '@/queries/people/users';
import { updateEmail, updatePhone } from '@/services/account/account';

/** Name, e-mail address and number: what the account is known by. */
export function AccountDetails() {
  const colors = useSurfaceColors();
  const account = useMyAccount();
  const { write } = useWrite();
  const [renaming, setRenaming] = useState(false);
  const me = account.data;
  // The empty fallback lets the row show a dash, and lets the prompt open blank rather than with a
  // placeholder name in it.
  const name = personName(me?.profile, '');

  // The prompt closes only after a successful write, so a failed one leaves it open. Until the
  // account is loaded there is no id to write to, and nothing happens.
  const rename = async (next: string) => {
    if (me && (await write('Error', () => setDisplayName(me.id, next), { reload: account })))
      setRenaming(false);
  };

  // True means the request was accepted, not that the address has changed: it is also the answer
  // when a confirmation link has still to be followed.
  const handleChangeEmail = async (address: string) => {
    if (!address) {
      showAlert('Email required', 'Enter your new email address.');
      return false;
    }
    const { data, error } = await updateEmail(address);
    // The address in the answer tells the two outcomes apart. If it already equals the new one,
    // the change is done; if not, it awaits confirmation. The typed text is lowercased for this,
    // so capitals do not make a finished change look like a pending one.
    const email = data.user?.email;
    if (error) showAlert('Error', error.message);
    else if (me && email === address.toLowerCase()) {
      // A backend that asks for no confirmation has changed it already.
      account.change((now) => now && { ...now, email });
      showAlert('Email updated', `From now on you sign in with ${email}.`);
    } else showAlert('Check your inbox', `We sent a confirmation link to ${address}.`);
    return !error;
  };

  // An empty number is turned down without a message, unlike an empty address. A refused number
  // stays in the field to be corrected.
  const handleChangePhone = async (phone: string) => {
    if (!phone) return false;
    const { error } = await updatePhone(phone);
    if (error) showAlert('Error', error.message);
    else showAlert('Phone updated', 'Your number has been saved.');
    return !error;
  };

  return (
    <>
      <Section title="NAME">
        <Row
          title={name || '—'}
          icon="person-outline"
          hint="Changes your name"
          onPress={() => setRenaming(true)}
        />
      </Section>
      <TextPromptModal
        visible={renaming}
        title="Your name"
        message="Everyone you chat with sees it."
        initialValue={name}
        placeholder="Name"
        maxLength={60}
        onSubmit={rename}
        onClose={() => setRenaming(false)}
      />
      <Section title="SIGN-IN EMAIL">
        <View style={styles.form}>
          <Text selectable style={[type.row, { color: colors.text }]}>
            {me?.email || '—'}
          </Text>
        </View>
      </Section>
      <ChangeForm
        title="CHANGE EMAIL"
        label="Send confirmation"
        busyLabel="Sending…"
        onSubmit={handleChangeEmail}
        field={{
          placeholder: 'you@example.com',
          keyboardType: 'email-address',
          autoCapitalize: 'none',
          autoComplete: 'email',
        }}
      />
      <ChangeForm
        title="CHANGE PHONE"
        label="Update phone"
        busyLabel="Saving…"
        onSubmit={handleChangePhone}
        field={{ placeholder: '+1 555 123 4567', keyboardType: 'phone-pad', autoComplete: 'tel' }}
      />
      <ConfirmPhone />
    </>
  );
}

/** One field and its button. The field empties once the change went through. */
function ChangeForm(props: {
  title: string;
  label: string;
  busyLabel: string;
  field: TextFieldProps;
  /**
   * Resolves to true if the field should be emptied. It is given trimmed text, so a field of
   * blanks arrives as an empty string.
   */
  onSubmit: (text: string) => Promise<boolean>;
}) {
  const { title, label, busyLabel, field, onSubmit } = props;
  const [text, setText] = useState('');
  const { write, busy } = useWrite();
  // Going through write gives the busy state and reports anything onSubmit throws. An expected
  // refusal comes back as false instead, with its alert already shown, and keeps the text.
  const submit = () =>
    write('Error', async () => {
      if (await onSubmit(text.trim())) setText('');
    });
  // The field props are spread first, so value, onChangeText and onSubmitEditing from here win
  // over any the caller passes.
  return (
    <Section title={title}>
      <View style={styles.form}>
        <TextField {...field} value={text} onChangeText={setText} onSubmitEditing={submit} />
        <Button kind="secondary" label={busy ? busyLabel : label} disabled={busy} onPress={submit} />
      </View>
    </Section>
  );
}

const styles = StyleSheet.create({ form: { gap: space.m, padding: space.l } });
