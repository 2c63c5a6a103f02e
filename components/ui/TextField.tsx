import Ionicons from '@expo/vector-icons/Ionicons';
import { type ComponentRef, type ReactNode, type Ref, useState } from 'react';
import {
  Pressable,
  type StyleProp,
  StyleSheet,
  Text,
  TextInput,
  type TextInputProps,
  View,
  type ViewStyle,
} from 'react-native';
import { IconButton } from '@/components/ui/IconButton';
import type { IconName } from '@/lib/look/icons';
import { radius, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { platformName } from '@/platform/device';
import { FIRST_FIELD } from '@/platform/keys';

export interface TextFieldProps extends Omit<TextInputProps, 'style'> {
  label?: string;
  icon?: IconName;
  /** What is wrong with the text; takes the place of the hint. */
  error?: string | null;
  hint?: string;
  /** A password: hidden, with an eye to show it. */
  secure?: boolean;
  /** A short code: large letters, far apart. */
  code?: boolean;
  /** A cross that empties the field, for searches. */
  clearable?: boolean;
  /** For a long text: more room than a `multiline` field has by itself. */
  minHeight?: number;
  /** Inside the field, before the text: a sign. */
  start?: ReactNode;
  /** Inside the field, behind the text: a sign or a button. */
  end?: ReactNode;
  /** The ground of the field where the theme's own would not stand out. */
  background?: string;
  ref?: Ref<ComponentRef<typeof TextInput>>;
  style?: StyleProp<ViewStyle>;
}

type Filling = TextInputProps['autoComplete'];

/** What browsers call the kinds of text that they can fill in, where phones have other names. */
const BROWSER_FILLINGS: Record<string, string> = {
  'birthdate-day': 'bday-day',
  'birthdate-month': 'bday-month',
  'birthdate-year': 'bday-year',
  'sms-otp': 'one-time-code',
  'username-new': 'username',
};

const fillingHere = (name: Filling) =>
  platformName === 'web' && name ? ((BROWSER_FILLINGS[name] as Filling) ?? name) : name;

export function TextField({
  label,
  icon,
  error,
  hint,
  secure,
  code,
  clearable,
  minHeight,
  start,
  end,
  background,
  ref,
  style,
  ...input
}: TextFieldProps) {
  const colors = useSurfaceColors();
  const [focused, setFocused] = useState(false);
  const [revealed, setRevealed] = useState(false);
  const note = error || hint;
  const edge = error ? theme.danger : focused ? colors.accent : colors.border;
  return (
    <View style={style}>
      {!!label && <FieldLabel text={label} />}
      <View style={[styles.box, { backgroundColor: background ?? colors.field, borderColor: edge }]}>
        {icon && <Ionicons name={icon} size={20} color={colors.muted} />}
        {start}
        <TextInput
          accessibilityLabel={label ?? input.placeholder}
          placeholderTextColor={colors.muted}
          selectionColor={colors.accent}
          // A browser knows only this older name for it.
          blurOnSubmit={input.submitBehavior === 'submit' ? false : undefined}
          {...(input.autoFocus && FIRST_FIELD)}
          {...input}
          autoComplete={fillingHere(input.autoComplete)}
          ref={ref}
          secureTextEntry={secure && !revealed}
          onFocus={(event) => {
            setFocused(true);
            input.onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            input.onBlur?.(event);
          }}
          style={[
            styles.input,
            input.multiline && styles.multiline,
            code && styles.code,
            !!minHeight && { minHeight },
            { color: colors.text },
          ]}
        />
        {end}
        {secure && (
          <FieldIcon
            icon={revealed ? 'eye-off-outline' : 'eye-outline'}
            label={revealed ? 'Hide password' : 'Show password'}
            onPress={() => setRevealed(!revealed)}
          />
        )}
        {clearable && !!input.value && (
          <FieldIcon icon="close-circle" label="Clear search" onPress={() => input.onChangeText?.('')} />
        )}
      </View>
      {!!note && (
        <Text
          accessibilityLiveRegion="polite"
          style={[styles.note, { color: error ? theme.danger : colors.muted }]}
        >
          {note}
        </Text>
      )}
    </View>
  );
}

function FieldIcon({ icon, label, onPress }: { icon: IconName; label: string; onPress: () => void }) {
  const colors = useSurfaceColors();
  return <IconButton icon={icon} label={label} size={20} color={colors.muted} onPress={onPress} />;
}

/** The name above a field, or above whatever stands in a form as one. */
export function FieldLabel({ text }: { text: string }) {
  const colors = useSurfaceColors();
  return <Text style={[styles.label, { color: colors.subtle }]}>{text}</Text>;
}

/** A field for searches. Any pause before searching is its owner's. */
export function SearchBox(props: TextFieldProps & { placeholder: string }) {
  return (
    <TextField
      icon="search"
      clearable
      autoCapitalize="none"
      autoCorrect={false}
      returnKeyType="search"
      {...props}
    />
  );
}

/** Looks like a field, and opens a picker. */
export function FieldButton(props: {
  label?: string;
  value?: string | null;
  placeholder?: string;
  icon?: IconName;
  onPress: () => unknown;
  style?: StyleProp<ViewStyle>;
}) {
  const { label, value, placeholder = '', icon, onPress, style } = props;
  const colors = useSurfaceColors();
  const shown = value || placeholder;
  return (
    <View style={style}>
      {!!label && <FieldLabel text={label} />}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={label ? `${label}: ${shown}` : shown}
        onPress={() => onPress()}
        style={[styles.box, { backgroundColor: colors.field, borderColor: colors.border }]}
      >
        <Text numberOfLines={1} style={[styles.input, { color: value ? colors.text : colors.muted }]}>
          {shown}
        </Text>
        {icon && <Ionicons name={icon} size={18} color={colors.muted} />}
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  label: { ...type.small, fontWeight: '600', marginBottom: 6 },
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    paddingHorizontal: 14,
    borderRadius: radius.m,
    borderWidth: 1,
  },
  // The box shows the focus, so the browser's own ring inside it is left out. Its width counts only for a solid one.
  input: {
    flex: 1,
    minWidth: 0,
    fontSize: 16,
    paddingVertical: 11,
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  multiline: { minHeight: 96, textAlignVertical: 'top' },
  code: { fontSize: 24, fontWeight: '600', letterSpacing: 6, textAlign: 'center' },
  note: { ...type.small, marginTop: 6 },
});
