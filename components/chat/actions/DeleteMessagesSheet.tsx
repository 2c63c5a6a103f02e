/*
 * Asks whether messages go for everyone or only for the user, and offers an admin further steps
 * against the sender. The ticks are the sheet's only state; a button hands them with its scope to
 * onConfirm, and the deleting itself is up to the owner. While busy is true the sheet refuses to
 * close.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import type { DeleteChoice } from './deleteMessages';
import type { DeleteModeration } from './messageRights';

/**
 * Both the starting state and the list of valid keys for tick; a new option has to be added here
 * first.
 */
const NO_TICKS = { reportSpam: false, deleteAllFromSender: false, removeSender: false };

interface DeleteMessagesSheetProps {
  visible: boolean;
  count: number;
  canDeleteForEveryone: boolean;
  /**
   * Null leaves out the admin's note and the additional actions. They also need
   * canDeleteForEveryone.
   */
  moderation: DeleteModeration | null;
  /** How many messages the sender has in the chat; unknown while they are counted. */
  totalFromSender: number | null;
  busy: boolean;
  onClose: () => void;
  onConfirm: (choice: DeleteChoice) => void;
}

/** Asks for whom messages are to go. Its owner closes it when they are gone. */
export function DeleteMessagesSheet(props: DeleteMessagesSheetProps) {
  const { visible, count, canDeleteForEveryone, moderation, totalFromSender: total, busy } = props;
  const colors = useSurfaceColors();
  const [ticks, setTicks] = useState(NO_TICKS);
  // The state outlives a closed sheet, so ticks from the last time would otherwise still be set
  // for other messages.
  useEffect(() => {
    if (visible) setTicks(NO_TICKS);
  }, [visible]);

  // Used by the sheet and by its title, so neither way out works while the deletion runs.
  const close = () => !busy && props.onClose();
  // Makes the handler for one button. The ticks go along with either scope, so 'me' can arrive
  // with reportSpam set.
  const confirm = (scope: DeleteChoice['scope']) => () => props.onConfirm({ scope, ...ticks });
  // Deleting all from the sender is offered only for everyone, so this tick takes the 'Delete for
  // me' button away.
  const all = ticks.deleteAllFromSender;
  // Null when the user may delete for everyone without being a moderator; no note is drawn then.
  const note = canDeleteForEveryone
    ? moderation && 'As an admin you can remove this for everyone in the chat.'
    : `Only you will stop seeing ${count === 1 ? 'it' : 'them'}. Everyone else still can.`;
  // A label without a value leaves it undefined, which draws no count; the null of a total still
  // being counted must be passed on as it is.
  const tick = (key: keyof typeof NO_TICKS, label: string, value?: number | null) => (
    <CheckRow
      label={label}
      count={value}
      checked={ticks[key]}
      onPress={() => setTicks((now) => ({ ...now, [key]: !now[key] }))}
    />
  );
  // With the tick set and a total of 12, the button reads 'Delete all 12 for everyone'; with null
  // or 0 it names no number. 'Delete for me' shows itself as busy only where it is the sole
  // choice, and is merely disabled beside the other button.
  return (
    <Sheet visible={visible} onClose={close}>
      <SheetTitle
        title={`Delete ${count} ${count === 1 ? 'message' : 'messages'}`}
        onClose={close}
        disabled={busy}
      />
      <View style={styles.content}>
        {!!note && <Text style={[type.body, { color: colors.subtle }]}>{note}</Text>}
        {moderation && canDeleteForEveryone && (
          <>
            <Text style={[styles.section, { color: colors.muted }]}>ADDITIONAL ACTIONS</Text>
            <View style={[styles.card, { backgroundColor: colors.field }]}>
              {tick('reportSpam', 'Report spam')}
              {tick('deleteAllFromSender', `Delete all from ${moderation.senderName}`, total)}
              {moderation.canRemove && tick('removeSender', `Remove ${moderation.senderName} from the group`)}
            </View>
          </>
        )}
        {canDeleteForEveryone && (
          <Button
            kind="destructive"
            label={
              !all
                ? 'Delete for everyone'
                : total
                  ? `Delete all ${total} for everyone`
                  : 'Delete them all for everyone'
            }
            busy={busy}
            onPress={confirm('everyone')}
          />
        )}
        {!all && (
          <Button
            kind={canDeleteForEveryone ? 'cancel' : 'destructive'}
            label="Delete for me"
            busy={busy && !canDeleteForEveryone}
            disabled={busy}
            onPress={confirm('me')}
          />
        )}
      </View>
    </Sheet>
  );
}

/** `count` is left out for rows without one, and `null` while it isn't known. */
function CheckRow(props: { label: string; count?: number | null; checked: boolean; onPress: () => void }) {
  // Null draws '…' and 0 draws '0', but the spoken label mentions a count only when it is above
  // zero.
  const { label, count, checked, onPress } = props;
  const colors = useSurfaceColors();
  return (
    <Pressable
      accessibilityRole="checkbox"
      accessibilityLabel={count ? `${label}, ${count} messages` : label}
      aria-checked={checked}
      onPress={onPress}
      style={styles.check}
    >
      <Ionicons
        name={checked ? 'checkmark-circle' : 'ellipse-outline'}
        size={23}
        color={checked ? theme.danger : colors.muted}
      />
      <Text numberOfLines={2} style={[styles.checkLabel, { color: colors.text }]}>
        {label}
      </Text>
      {count !== undefined && <Text style={[type.body, { color: colors.muted }]}>{count ?? '…'}</Text>}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  content: { padding: space.l, gap: space.m },
  section: type.label,
  card: { borderRadius: radius.m },
  check: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 48,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
  },
  checkLabel: { ...type.body, flex: 1 },
});
