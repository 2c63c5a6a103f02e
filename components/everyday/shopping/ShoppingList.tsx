/*
 * Shows one shopping list that can be ticked, added to and cleared, with each change drawn at once
 * and sent afterwards. Every change goes through `change` in `useItems`, which pairs the backend
 * call with a function that makes the same change to the rows on screen. Changes made here and
 * signals from `watchItems` both set `isBehind`, and the list is read again once no write is busy.
 * `AddRow` keeps its own queue of drafts, so an item that could not be added is not lost.
 */
import type { ComponentRef } from 'react';
import { useEffect, useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { StyleSheet } from 'react-native';
import { TickRow } from '@/components/everyday/TickRow';
import { Button } from '@/components/ui/Button';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { type Failure, useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { newId } from '@/lib/backend/newId';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { orNull } from '@/lib/text/words';
import {
  addItem,
  clearChecked,
  deleteItem,
  listItems,
  type ShoppingItemRow,
  toggleItem,
  watchItems,
} from '@/queries/everyday/shopping';

/**
 * An item as it is sent: the id is chosen here, before the backend knows the item, and `checked`
 * is filled in as false for the screen.
 */
type NewItem = Omit<ShoppingItemRow, 'checked'>;
/**
 * Gets the rows now held and returns new ones, without altering the array it was given.
 */
type Change = (held: ShoppingItemRow[]) => ShoppingItemRow[];

/** A list's items, which others may be ticking at the same time, and the way to change them at once. */
function useItems(listId: string) {
  const items = useLoad(['shopping', 'items', listId], () => listItems(listId));
  const { write, busy } = useWrite();
  const [isBehind, setBehind] = useState(false);

  // The signal only marks the list as behind; the next effect does the reading. What `watchItems`
  // returns is the effect's cleanup, run when the list changes or the screen goes.
  useEffect(() => watchItems(listId, () => setBehind(true)), [listId]);

  // Not while a change of mine is on its way: the answer would undo it on the screen.
  useEffect(() => {
    // `busy` is a dependency too, so a signal that came during a write is acted on when the write
    // ends.
    if (!isBehind || busy) return;
    // Lowered before the reading starts, so a signal that arrives during it raises the flag again
    // and leads to another one.
    setBehind(false);
    items.reload();
  }, [isBehind, busy]);

  // Resolves to what `write` gives, which `AddRow` uses to tell whether its item was stored.
  function change(failure: Failure, work: () => PromiseLike<unknown>, shown: Change) {
    // Set for own changes as well, so that the rows drawn ahead are replaced by the backend's once
    // the writes are done, whether they succeeded or not.
    setBehind(true);
    // All in one line: an item is added before it is ticked, and ticked before it is cleared.
    return write(failure, work, { inTurn: true, atOnce: () => items.change(shown) });
  }

  return { items, change };
}

export function ShoppingList({ listId }: { listId: string }) {
  const { items, change } = useItems(listId);
  const checkedCount = items.data?.filter(({ checked }) => checked).length ?? 0;

  // A second try carries the same id, so a row already there under that id is taken out first and
  // the item doesn't show twice.
  function add(item: NewItem) {
    return change(
      'Could not add',
      () => addItem(listId, item),
      (held) => [{ ...item, checked: false }, ...held.filter(({ id }) => id !== item.id)],
    );
  }

  // Both the call and the screen get the opposite of the tick as it was when pressed, so the
  // target is a fixed state.
  const toggle = ({ id, checked }: ShoppingItemRow) =>
    change(
      // The tick that springs back is the message.
      () => {},
      () => toggleItem(id, !checked),
      (held) => held.map((item) => (item.id === id ? { ...item, checked: !checked } : item)),
    );

  const remove = ({ id }: ShoppingItemRow) =>
    change(
      'Could not delete',
      () => deleteItem(id),
      (held) => held.filter((item) => item.id !== id),
    );

  const clear = () =>
    change(
      'Could not delete',
      () => clearChecked(listId),
      (held) => held.filter(({ checked }) => !checked),
    );

  // The rows are copied before sorting, because `sort` works in place and would reorder the loaded
  // data. Unchecked counts as 0 and checked as 1, so ticked items sink to the end; the sort is
  // stable, so each group keeps its order.
  return (
    <>
      <AddRow onAdd={add} />
      <LoadedList
        load={items}
        failure="Could not load this list"
        rows={(all) => [...all].sort((a, b) => Number(a.checked) - Number(b.checked))}
        row={(item) => (
          <TickRow
            text={item.name}
            note={item.quantity}
            ticked={item.checked}
            hint="Hold to delete it"
            onPress={() => toggle(item)}
            onLongPress={() => remove(item)}
          />
        )}
        empty={{ icon: 'basket-outline', title: 'Nothing in this list yet' }}
        footer={
          checkedCount ? (
            <Button
              kind="danger"
              label={`Clear ${checkedCount} checked`}
              onPress={clear}
              style={styles.clear}
            />
          ) : null
        }
        contentContainerStyle={styles.items}
      />
    </>
  );
}

interface Draft {
  name: string;
  quantity: string;
  /** Of a try that failed, and may have arrived all the same. Typing makes it another item. */
  id?: string;
}

const EMPTY: Draft = { name: '', quantity: '' };

/** Empties itself at once for the next item; what could not be added comes back, one after the other. */
function AddRow({ onAdd }: { onAdd: (item: NewItem) => Promise<unknown> }) {
  const colors = useSurfaceColors();
  // The first stands in the field, the others wait for it.
  const [[draft = EMPTY, ...waiting], setDrafts] = useState<Draft[]>([]);
  // Clearing the id makes edited text a new item. The drafts in `waiting` keep theirs.
  const type = (part: Partial<Draft>) => setDrafts([{ ...draft, ...part, id: undefined }, ...waiting]);
  // Drops drafts without a name, such as an untouched field or a quantity typed alone.
  const typed = (drafts: Draft[]) => drafts.filter(({ name }) => name);
  const nameField = useRef<ComponentRef<typeof TextInput>>(null);

  // Say "Milk" is sent and "Eggs" is typed meanwhile. If Milk fails, the queue becomes Eggs, Milk:
  // Eggs stays in the field and Milk waits as a chip. Once Eggs is sent, Milk moves into the
  // field. Had the field been empty, Milk would have returned there directly.
  async function add() {
    if (!draft.name.trim()) return;
    // A draft that failed before keeps its id, so that trying again is not taken for a second
    // item.
    const id = draft.id ?? newId();
    setDrafts(waiting);
    nameField.current?.focus();
    // Uses the drafts of that moment, since `waiting` dates from before the wait and misses what
    // was typed since.
    if (!(await onAdd({ id, name: draft.name.trim(), quantity: orNull(draft.quantity) })))
      setDrafts((all) => [...typed(all), { ...draft, id }]);
  }

  return (
    <>
      <Line style={styles.add}>
        <TextField
          ref={nameField}
          placeholder="Add an item…"
          maxLength={120}
          returnKeyType="next"
          blurOnSubmit={false}
          value={draft.name}
          onChangeText={(name) => type({ name })}
          onSubmitEditing={add}
          style={styles.name}
        />
        <TextField
          placeholder="qty"
          accessibilityLabel="Quantity"
          maxLength={20}
          returnKeyType="done"
          value={draft.quantity}
          onChangeText={(quantity) => type({ quantity })}
          onSubmitEditing={add}
          style={styles.quantity}
        />
        <IconButton
          icon="add-circle"
          size={40}
          label="Add item"
          color={colors.button}
          disabled={!draft.name.trim()}
          onPress={add}
        />
      </Line>
      {waiting.length > 0 && (
        <ChipRow label="Not added yet" style={styles.add}>
          {waiting.map((next, index) => (
            <Chip
              key={next.id ?? index}
              label={next.name}
              icon="arrow-up"
              onPress={() =>
                setDrafts([next, ...typed([draft, ...waiting]).filter((other) => other !== next)])
              }
            />
          ))}
        </ChipRow>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  add: { paddingHorizontal: space.l, paddingVertical: space.s },
  name: { flex: 1 },
  quantity: { width: 80 },
  items: { paddingHorizontal: space.l },
  clear: { marginVertical: space.l },
});
