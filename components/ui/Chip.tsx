import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { Pressable, ScrollView, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import type { Tone } from '@/components/ui/display/tones';
import { FieldLabel } from '@/components/ui/TextField';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { emojiOnlyCount } from '@/lib/text/emoji';

/** A short value beside others: one of them is chosen, or any number with `many`. Without `chosen` it is a button. */
export function Chip(props: {
  label: string;
  /** What a screen reader says when the label is only a picture. */
  name?: string;
  icon?: IconName;
  chosen?: boolean;
  many?: boolean;
  /** Fills it while it is chosen, where the value has a colour of its own. */
  tone?: Tone;
  disabled?: boolean;
  onPress: () => unknown;
  onLongPress?: () => unknown;
}) {
  const { label, name, icon, chosen, many, disabled, onPress, onLongPress } = props;
  const colors = useSurfaceColors();
  const isEmoji = emojiOnlyCount(label, 1) > 0;
  const fill = chosen && props.tone ? colors[props.tone] : undefined;
  const onFill = fill && colors.card;
  return (
    <Pressable
      accessibilityRole={chosen === undefined ? 'button' : many ? 'checkbox' : 'radio'}
      accessibilityLabel={name ?? label}
      aria-checked={chosen}
      disabled={disabled}
      onPress={() => onPress()}
      onLongPress={onLongPress}
      style={({ pressed }) => [
        styles.chip,
        isEmoji && styles.round,
        chosen
          ? { backgroundColor: fill ?? colors.tint, borderColor: fill ?? colors.accent }
          : { backgroundColor: colors.field, borderColor: colors.border },
        { opacity: disabled ? 0.45 : pressed ? 0.7 : 1 },
      ]}
    >
      {icon && <Ionicons name={icon} size={15} color={onFill ?? (chosen ? colors.accent : colors.muted)} />}
      <Text
        numberOfLines={1}
        style={[
          styles.label,
          isEmoji && styles.emoji,
          { color: onFill ?? (chosen ? colors.onTint : colors.text) },
        ]}
      >
        {label}
      </Text>
    </Pressable>
  );
}

interface ChipRowProps {
  /** Above the chips, as above a field. */
  label?: string;
  /** One line that scrolls from edge to edge, with margins of its own: the filters above a list. */
  scroll?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** Chips or pills side by side, on as many lines as they need. */
export function ChipRow({ label, scroll, style, children }: ChipRowProps & { children: ReactNode }) {
  return (
    <View style={style}>
      {!!label && <FieldLabel text={label} />}
      {scroll ? (
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={styles.line}
        >
          {children}
        </ScrollView>
      ) : (
        <View style={styles.lines}>{children}</View>
      )}
    </View>
  );
}

/** One value of a few, each a chip. */
export function ChipChoice<const Value>({
  options,
  value,
  onChange,
  ...row
}: ChipRowProps & {
  options: readonly { value: Value; label: string; icon?: IconName; tone?: Tone }[];
  value: NoInfer<Value> | null | undefined;
  onChange: (value: NoInfer<Value>) => unknown;
}) {
  return (
    <ChipRow {...row}>
      {options.map((option) => (
        <Chip
          key={String(option.value)}
          label={option.label}
          icon={option.icon}
          tone={option.tone}
          chosen={option.value === value}
          onPress={() => onChange(option.value)}
        />
      ))}
    </ChipRow>
  );
}

const styles = StyleSheet.create({
  chip: {
    minWidth: 44,
    maxWidth: '100%',
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: space.m,
    borderRadius: radius.full,
    borderWidth: 1,
  },
  label: { ...type.small, fontWeight: '600', flexShrink: 1 },
  emoji: { fontSize: 20, lineHeight: 26 },
  round: { paddingHorizontal: space.s },
  line: { gap: space.s, paddingHorizontal: space.l, paddingVertical: space.s },
  lines: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s },
});
