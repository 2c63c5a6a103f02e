/*
 * Wraps TextField for six-digit codes and hands the parent digits alone.
 */
import { TextField, type TextFieldProps } from '@/components/ui/TextField';

export const TOTP_DIGITS = 6;

type Props = Omit<TextFieldProps, 'onChangeText'> & { value: string; onChangeText: (digits: string) => void };

/** For the code of an authenticator app, also pasted as "123 456". */
export function TotpField({ onChangeText, ...field }: Props) {
  // Settings after the spread win over the caller's. Stripping comes before the cut: cut first,
  // "123 456" would lose its 6.
  return (
    <TextField
      {...field}
      code
      placeholder="000000"
      keyboardType="number-pad"
      autoComplete="one-time-code"
      autoFocus
      onChangeText={(text) => onChangeText(text.replace(/\D/g, '').slice(0, TOTP_DIGITS))}
    />
  );
}
