import { TextField, type TextFieldProps } from '@/components/ui/TextField';
import { theme } from '@/lib/look/theme';

/** A field of the sign-in pages, lighter than their dark ground. */
export const AuthField = (props: TextFieldProps) => <TextField background={theme.darkCard} {...props} />;
