/*
 * Draws one row of a message list: an avatar, a top line with name, context and time, the text
 * itself, an optional note and an icon at the end. Nothing is loaded or kept here; the row shows
 * what its props hold, and presses go straight back to the caller. Colours come from the theme at
 * render, fixed sizes from the style sheet.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { a11yHint } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { space, type, useTheme } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';

interface MessageHitProps {
  /**
   * With null the row still draws: `personName` takes the null, and the avatar address is read
   * with `?.`.
   */
  person: { display_name: string | null; username: string | null; avatar_url: string | null } | null;
  /** In place of the person's name: "You". */
  called?: string;
  /** Where it was said, beside the name. */
  context?: string;
  text: string;
  /**
   * The most lines of `text` to show; the rest is cut off. React Native reads 0 as no limit.
   */
  lines: number;
  at: string;
  /** Below the text. */
  note?: string;
  icon: IconName;
  iconColor: string;
  hint?: string;
  onPress: () => void;
  /**
   * When given, it fires after a hold of 350 ms.
   */
  onLongPress?: () => void;
}

/** A message in a list of messages from anywhere; a tap shows it in its chat. */
export function MessageHit(props: MessageHitProps) {
  const { person, context, text, lines, at, note, icon, iconColor, hint, onPress, onLongPress } = props;
  const theme = useTheme();
  // Needed even when `called` is set: that replaces the written name only, while the avatar still
  // gets this one.
  const name = personName(person);
  const muted = { color: theme.textMuted };
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint={a11yHint(hint)}
      delayLongPress={350}
      onPress={onPress}
      onLongPress={onLongPress}
      style={({ pressed }) => [
        styles.row,
        { borderBottomColor: theme.divider },
        pressed && { backgroundColor: theme.surfaceMuted },
      ]}
    >
      <Avatar url={person?.avatar_url} name={name} size={42} />
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={[styles.name, { color: theme.text }]}>
            {props.called ?? name}
            {!!context && <Text style={[styles.context, muted]}>{` · ${context}`}</Text>}
          </Text>
          <Text numberOfLines={1} style={[type.caption, styles.time, muted]}>
            {formatInboxTime(at)}
          </Text>
        </View>
        <Text numberOfLines={lines} style={[type.body, { color: theme.text }]}>
          {text}
        </Text>
        {!!note && <Text style={[type.caption, muted]}>{note}</Text>}
      </View>
      <Ionicons name={icon} size={17} color={iconColor} />
    </Pressable>
  );
}

/**
 * The name may shrink and the time may not, so a long name is cut while the time stays whole.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  texts: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: space.s },
  name: { ...type.body, fontWeight: '700', flexShrink: 1 },
  time: { flexShrink: 0 },
  context: { fontWeight: '400' },
});
