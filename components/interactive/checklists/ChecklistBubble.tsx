/*
 * Draws a checklist inside a chat message and writes ticks and new items from it. `useChecklist`
 * gives a status and a view by message id: 'missing' leads to plain text, no view yet to a title
 * with a spinner, and a view to the rows. Pressing a row goes through `toggle`, the prompt through
 * `add`; both send the change and show an alert when it fails. Neither alters the view here, so
 * what the rows show comes from `useChecklist` alone.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useContext, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { HoldContext } from '@/components/message/bubbles/CardRow';
import { useNewId } from '@/components/ui/load/useNewId';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { tap } from '@/lib/feedback/haptics';
import { touch } from '@/lib/look/a11y';
import { type CardColors, useCardColors } from '@/lib/look/cardColors';
import { space, type } from '@/lib/look/theme';
import {
  addChecklistItem,
  CHECKLIST_PREFIX,
  type ChecklistItem,
  MAX_CHECKLIST_ITEMS,
  toggleChecklistItem,
  useChecklist,
} from '@/queries/interactive/checklists';

/** A checklist in its message. */
export function ChecklistBubble(props: {
  messageId: string;
  /**
   * Gives the title until the view is there, with the first `CHECKLIST_PREFIX.length` characters
   * cut off. When the checklist is missing, it is shown whole.
   */
  content: string;
  isMine: boolean;
  currentUserId: string;
}) {
  const { messageId, content, isMine, currentUserId } = props;
  const { status, view } = useChecklist(messageId);
  const colors = useCardColors(isMine);
  // One flag for the whole card: while a tick is being written every row is disabled, so a second
  // one can't start before the first has ended.
  const [ticking, setTicking] = useState(false);
  const [adding, setAdding] = useState(false);
  const withId = useNewId();

  // A text that only begins like one.
  if (status === 'missing') return <Text style={[styles.plain, { color: colors.text }]}>{content}</Text>;

  // `!item.done_at` is the state to reach, not the present one: an item without a `done_at` is
  // sent as `true`, a ticked one as `false`.
  const toggle = async (item: ChecklistItem) => {
    tap();
    setTicking(true);
    const ticker = { id: currentUserId, name: 'You', avatar_url: null };
    const error = await toggleChecklistItem(messageId, item.id, !item.done_at, ticker);
    setTicking(false);
    if (error) showAlert("Couldn't update the checklist", friendlyError(error));
  };
  // The prompt closes only after a success, so a failed add leaves it open for another try. The
  // request needs `view.id`, which is why nothing can be added before the view has loaded.
  const add = async (text: string) => {
    if (!view) return;
    const { error } = await withId(text, async (id) => ({
      error: await addChecklistItem(messageId, view.id, text, id),
    }));
    if (error) showAlert("Couldn't add the item", friendlyError(error));
    else setAdding(false);
  };

  // Copied first, because `sort` works in place and would reorder the array inside the view that
  // `useChecklist` handed out. Without a view the list is empty and no rows are drawn.
  const items = [...(view?.items ?? [])].sort((a, b) => a.position - b.position);
  const canAdd = !!view?.can_add && items.length < MAX_CHECKLIST_ITEMS;
  return (
    <View style={styles.card}>
      <View style={styles.header}>
        <Ionicons name="checkbox-outline" size={15} color={colors.accent} />
        <Text style={[styles.label, { color: colors.accent }]}>CHECKLIST</Text>
        {view && (
          <Text style={[type.caption, { color: colors.muted }]}>
            {`${items.filter((item) => item.done_at).length} of ${items.length} done`}
          </Text>
        )}
      </View>
      <Text style={[styles.title, { color: colors.text }]}>
        {view?.title ?? content.slice(CHECKLIST_PREFIX.length)}
      </Text>
      {!view && <ActivityIndicator color={colors.accent} style={styles.spinner} />}
      {items.map((item) => (
        <Item
          key={item.id}
          item={item}
          canTick={!!view?.can_tick}
          busy={ticking}
          me={currentUserId}
          colors={colors}
          onPress={() => toggle(item)}
        />
      ))}
      {view && (canAdd || !view.can_tick) && (
        <View style={styles.footer}>
          {canAdd && (
            <Pressable onPress={() => setAdding(true)} hitSlop={touch(6)} accessibilityRole="button">
              <Text style={[styles.link, { color: colors.accent }]}>Add item</Text>
            </Pressable>
          )}
          {!view.can_tick && (
            <Text style={[type.caption, { color: colors.muted }]}>Only the creator can tick items</Text>
          )}
        </View>
      )}
      <TextPromptModal
        visible={adding}
        title="Add an item"
        placeholder="Item"
        maxLength={200}
        submitLabel="Add"
        onSubmit={add}
        onClose={() => setAdding(false)}
      />
    </View>
  );
}

function Item(props: {
  item: ChecklistItem;
  canTick: boolean;
  /**
   * Blocks presses only; the dimmed box and `aria-disabled` follow `canTick`, so a short write
   * doesn't make the row look locked.
   */
  busy: boolean;
  me: string;
  colors: CardColors;
  onPress: () => void;
}) {
  const { item, canTick, busy, me, colors, onPress } = props;
  // Spread before the row's own props, so those win where both name the same one.
  const hold = useContext(HoldContext);
  const isDone = !!item.done_at;
  // Without a `done_by` this is empty, which drops both the caption and the spoken 'ticked by'.
  // The id decides on 'You', whatever name came along.
  const by = item.done_by && (item.done_by.id === me ? 'You' : item.done_by.name);
  return (
    <Pressable
      {...hold}
      onPress={onPress}
      disabled={!canTick || busy}
      accessibilityRole="checkbox"
      aria-checked={isDone}
      aria-disabled={!canTick}
      accessibilityLabel={by ? `${item.text}, ticked by ${by}` : item.text}
      style={({ pressed }) => [styles.item, pressed && styles.pressed]}
    >
      <Ionicons
        name={isDone ? 'checkbox' : 'square-outline'}
        size={21}
        color={isDone ? colors.accent : colors.muted}
        style={!isDone && !canTick && styles.dimmed}
      />
      <View style={styles.fill}>
        <Text style={[type.body, { color: isDone ? colors.muted : colors.text }, isDone && styles.done]}>
          {item.text}
        </Text>
        {by && <Text style={[type.caption, { color: colors.muted }]}>{`Ticked by ${by}`}</Text>}
      </View>
    </Pressable>
  );
}

/**
 * `flex: 1` on `label` pushes the count to the right edge; on `fill` it makes long item texts wrap
 * beside the box.
 */
const styles = StyleSheet.create({
  plain: { ...type.body, paddingHorizontal: space.m, paddingTop: 7, paddingBottom: 4 },
  card: { width: 270, maxWidth: '100%', paddingHorizontal: space.m, paddingTop: 10, paddingBottom: 2 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  label: { ...type.caption, fontWeight: '700', letterSpacing: 0.5, flex: 1 },
  title: { ...type.row, fontWeight: '700', marginTop: space.xs, marginBottom: space.xs },
  spinner: { alignSelf: 'flex-start', marginVertical: space.s },
  item: { flexDirection: 'row', alignItems: 'flex-start', gap: 9, paddingVertical: 6 },
  pressed: { opacity: 0.7 },
  dimmed: { opacity: 0.4 },
  done: { textDecorationLine: 'line-through' },
  footer: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: 14,
    marginTop: space.xs,
  },
  link: { ...type.small, fontWeight: '700' },
  fill: { flex: 1 },
});
