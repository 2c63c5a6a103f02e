import Ionicons from '@expo/vector-icons/Ionicons';
import { Children, type ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { Arrow } from '@/components/ui/Arrow';
import { Knob } from '@/components/ui/Knob';
import { a11yHint, isHovered } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme, type, useSurfaceColors, useTheme } from '@/lib/look/theme';

interface RowProps {
  title: string;
  titleColor?: string;
  subtitle?: string | null;
  subtitleColor?: string;
  icon?: IconName;
  /** Fills the square behind the icon; without it both take the accent. */
  iconColor?: string;
  /** In place of the icon: an avatar, a colour. */
  leading?: ReactNode;
  /** The value in force, at the right. */
  value?: string;
  /** In place of value and chevron; `null` for neither. */
  accessory?: ReactNode;
  /** Buttons of their own at the right, beside what is pressed and not inside it. */
  actions?: ReactNode;
  /** Below the texts: pills, a bar. */
  children?: ReactNode;
  /** Makes the row a switch. */
  on?: boolean;
  onChange?: (on: boolean) => unknown;
  /** Makes the row one choice of several, and tells whether it is the chosen one. */
  chosen?: boolean;
  /** Makes the row a tick box. */
  ticked?: boolean;
  /** Cuts long texts off, for names that people give. */
  oneLine?: boolean;
  /** The most lines of each text, where one is too few. */
  titleLines?: number;
  subtitleLines?: number;
  onPress?: () => unknown;
  onLongPress?: () => unknown;
  destructive?: boolean;
  /** Paler texts, for what isn't settled yet. */
  dimmed?: boolean;
  disabled?: boolean;
  hint?: string;
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/** A line of a list or of settings: what it is, what it says, what is chosen. */
export function Row({ actions, ...row }: RowProps) {
  if (!actions) return <RowBody {...row} />;
  return (
    <View style={[styles.withActions, row.style]}>
      <RowBody accessory={row.value ? undefined : null} {...row} style={styles.beforeActions} />
      {actions}
    </View>
  );
}

function RowBody(props: RowProps) {
  const { title, subtitle, icon, leading, value, on, chosen, ticked, onPress, disabled, destructive } = props;
  const colors = useSurfaceColors();
  const isSwitch = on !== undefined;
  const press = isSwitch ? () => props.onChange?.(!on) : onPress;
  const color = destructive ? colors.danger : (props.titleColor ?? colors.text);
  const lines = props.oneLine ? 1 : undefined;
  const content = (
    <>
      {leading ?? (icon && <RowIcon icon={icon} color={props.iconColor} destructive={destructive} />)}
      <View style={[styles.text, props.dimmed && styles.dimmed]}>
        <Text numberOfLines={props.titleLines ?? lines} style={[styles.title, { color }]}>
          {title}
        </Text>
        {!!subtitle && (
          <Text
            numberOfLines={props.subtitleLines ?? lines}
            style={[type.small, { color: props.subtitleColor ?? colors.muted }]}
          >
            {subtitle}
          </Text>
        )}
        {props.children}
      </View>
      <RowEnd {...props} />
    </>
  );
  if (!press && !props.onLongPress) {
    return (
      <View testID={props.testID} style={[styles.row, props.style]}>
        {content}
      </View>
    );
  }
  return (
    <Pressable
      testID={props.testID}
      accessibilityRole={roleOf(props)}
      accessibilityLabel={props.accessibilityLabel ?? [title, subtitle, value].filter(Boolean).join(', ')}
      accessibilityHint={a11yHint(props.hint)}
      aria-checked={on ?? chosen ?? ticked}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => press?.()}
      onLongPress={props.onLongPress && (() => props.onLongPress?.())}
      style={(state) => [
        styles.row,
        (state.pressed || isHovered(state)) && {
          backgroundColor: colors.dark ? 'rgba(255,255,255,0.05)' : 'rgba(17,24,39,0.04)',
        },
        disabled && styles.disabled,
        props.style,
      ]}
    >
      {content}
    </Pressable>
  );
}

function roleOf({ on, chosen, ticked }: RowProps) {
  if (on !== undefined) return 'switch';
  if (chosen !== undefined) return 'radio';
  return ticked === undefined ? 'button' : 'checkbox';
}

/** What stands at the right: the row's own accessory, its switch, choice or tick, or its value and the way in. */
function RowEnd({ accessory, on, chosen, ticked, value, destructive, onPress }: RowProps) {
  const colors = useSurfaceColors();
  const { ink } = useTheme();
  if (accessory !== undefined) return accessory;
  if (on !== undefined) return <Knob on={on} />;
  if (chosen !== undefined) {
    return (
      <Ionicons
        name={chosen ? 'radio-button-on' : 'radio-button-off'}
        size={22}
        color={chosen ? ink : colors.muted}
      />
    );
  }
  if (ticked !== undefined) return <Tick on={ticked} />;
  return (
    <>
      {!!value && (
        <Text numberOfLines={1} style={[styles.value, { color: colors.muted }]}>
          {value}
        </Text>
      )}
      {onPress && !destructive && <Arrow name="chevron-forward" size={18} color={colors.muted} />}
    </>
  );
}

/** The box of a row that can be ticked, in the accent unless told otherwise. */
export function Tick({ on, color }: { on: boolean; color?: string }) {
  const colors = useSurfaceColors();
  return (
    <Ionicons
      name={on ? 'checkbox' : 'square-outline'}
      size={22}
      color={on ? (color ?? colors.accent) : colors.muted}
    />
  );
}

function RowIcon(props: { icon: IconName; color?: string; destructive?: boolean }) {
  const { icon, color, destructive } = props;
  const colors = useSurfaceColors();
  const ground = color ?? (destructive ? `${theme.danger}1F` : colors.tint);
  return (
    <View style={[styles.icon, { backgroundColor: ground }]}>
      <Ionicons
        name={icon}
        size={19}
        color={color ? theme.white : destructive ? colors.danger : colors.accent}
      />
    </View>
  );
}

/** Rows that belong together, on one card, with a heading above and an explanation below. */
export function Section({
  title,
  footer,
  children,
}: {
  title?: string;
  footer?: string;
  children: ReactNode;
}) {
  const colors = useSurfaceColors();
  return (
    <View style={styles.section}>
      {title && (
        <Text accessibilityRole="header" style={[styles.heading, { color: colors.muted }]}>
          {title}
        </Text>
      )}
      <View style={[styles.card, { backgroundColor: colors.card, borderColor: colors.border }]}>
        {Children.toArray(children).map((row, index) => (
          <View
            key={index}
            style={index > 0 && { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: colors.border }}
          >
            {row}
          </View>
        ))}
      </View>
      {footer && <Text style={[styles.footer, { color: colors.muted }]}>{footer}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 56,
    paddingHorizontal: space.l,
    paddingVertical: 10,
  },
  withActions: { flexDirection: 'row', alignItems: 'center', gap: space.m, paddingRight: space.l },
  beforeActions: { flex: 1, paddingRight: 0 },
  disabled: { opacity: 0.5 },
  dimmed: { opacity: 0.65 },
  icon: { width: 34, height: 34, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, gap: 1 },
  title: { ...type.row, fontWeight: '500' },
  value: { ...type.body, maxWidth: '45%' },
  section: { marginTop: space.xl },
  heading: { ...type.label, marginBottom: space.s, marginHorizontal: space.l },
  card: { borderRadius: radius.m, borderWidth: StyleSheet.hairlineWidth, overflow: 'hidden' },
  footer: { ...type.small, marginTop: space.s, marginHorizontal: space.l },
});
