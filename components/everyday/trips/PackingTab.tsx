/*
 * Shows a trip's packing list, lets members with edit rights tick, add and remove items, and
 * counts how much is packed. The list is read once under the trip's packing key and held by the
 * load. Ticks, removals and additions then edit that held copy through packing.change, so the
 * rows, the progress count and the filter all work from the same array. A null user_id marks an
 * item as shared by the group; otherwise it belongs to that one member. The filter only chooses
 * what is drawn and reads nothing again.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { TickRow } from '@/components/everyday/TickRow';
import { ChipChoice } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { isGone } from '@/lib/backend/result';
import { showError } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import {
  addPackingItem,
  deletePackingItem,
  listPacking,
  type PackingItemRow,
  togglePacked,
} from '@/queries/everyday/trips';
import type { TripView } from './trips';

/**
 * Declared as const so that the filter state below can take its type from these values; a new
 * entry here also needs a case in the split into main and others.
 */
const FILTERS = [
  { value: 'all', label: 'Everything' },
  { value: 'shared', label: 'Shared' },
  { value: 'mine', label: 'Mine' },
] as const;

export function PackingTab({ trip, me, canEdit, people }: TripView) {
  const packing = useLoad(['trip', trip.id, 'packing'], () => listPacking(trip.id));
  const { write } = useWrite();
  const [filter, setFilter] = useState<(typeof FILTERS)[number]['value']>('all');

  /** The item may have been removed since the list was read, or I from the trip. */
  const tell = (title: string) => (message: string, error: unknown) => {
    // When the error says the item or the trip is gone, everything loaded under this trip's key is
    // read again, since the held copy no longer matches. Other errors leave the list as it is.
    showError(title, message);
    if (isGone(error)) reloadAll(['trip', trip.id]);
  };

  // The list is changed in place and not read again, so that a tick never moves an item from under the finger.
  const toggle = ({ id, packed }: PackingItemRow) =>
    write(tell('Could not update'), () => togglePacked(id, !packed), {
      key: id,
      inTurn: true,
      // The request and this change both negate the packed value of the row that was pressed, so
      // the screen and the stored item aim for the same state.
      atOnce: () =>
        packing.change((items) =>
          items.map((item) => (item.id === id ? { ...item, packed: !packed } : item)),
        ),
    });

  const remove = ({ id }: PackingItemRow) =>
    write(tell('Could not remove'), () => deletePackingItem(id), {
      key: id,
      inTurn: true,
      atOnce: () => packing.change((items) => items.filter((item) => item.id !== id)),
    });

  // A shared item has a null user_id, which falls through as the result, so its row gets no owner
  // note.
  const ownerOf = ({ user_id }: PackingItemRow) =>
    user_id === me
      ? 'Just me'
      : user_id && personName(people.find((person) => person.user_id === user_id)?.user);

  const rows = (items: PackingItemRow[]) => (
    <View>
      {items.map((item) => (
        <TickRow
          key={item.id}
          text={item.item}
          note={ownerOf(item)}
          ticked={item.packed}
          disabled={!canEdit}
          onPress={() => toggle(item)}
          action={
            canEdit && (
              <IconButton icon="close" size={20} label={`Remove ${item.item}`} onPress={() => remove(item)} />
            )
          }
        />
      ))}
    </View>
  );

  return (
    <Loaded load={packing} failure="Could not load the packing list">
      {(items) => {
        // Shared items show unless the filter is 'mine', and my own unless it is 'shared'. Someone
        // else's item fails under each filter, so it can only turn up in others.
        const main = items.filter(({ user_id }) =>
          user_id ? user_id === me && filter !== 'shared' : filter !== 'mine',
        );
        // What main left out under 'all' is exactly the items owned by other people. The includes
        // test compares object identity, which works because main is filtered from this same
        // array.
        const others = filter === 'all' ? items.filter((item) => !main.includes(item)) : [];
        return (
          <>
            {canEdit && (
              <AddItem
                tripId={trip.id}
                me={me}
                onAdded={(item) =>
                  packing.change((held) => [...held.filter(({ id }) => id !== item.id), item])
                }
              />
            )}
            <ChipChoice options={FILTERS} value={filter} onChange={setFilter} />
            <Progress items={main} canEdit={canEdit} />
            {rows(main)}
            {others.length > 0 && <SectionLabel>Others' own items</SectionLabel>}
            {rows(others)}
          </>
        );
      }}
    </Loaded>
  );
}

/**
 * Gets only the main items, so other people's own things do not count. With 3 of 4 packed it reads
 * "3 of 4 packed" and the bar gets 0.75; an empty list shows the hint instead, which also avoids
 * dividing by zero.
 */
function Progress({ items, canEdit }: { items: PackingItemRow[]; canEdit: boolean }) {
  const packed = items.filter((item) => item.packed).length;
  const hint = canEdit
    ? 'Nothing on the list yet. Shared items are things the group needs once, like a first-aid kit.'
    : 'Nothing on the list yet.';
  return (
    <View>
      <SectionLabel>{items.length ? `${packed} of ${items.length} packed` : 'Packing list'}</SectionLabel>
      {items.length ? (
        <ProgressBar label="Packed" value={packed / items.length} />
      ) : (
        <Words tone="muted">{hint}</Words>
      )}
    </View>
  );
}

function AddItem({
  tripId,
  me,
  onAdded,
}: {
  tripId: string;
  me: string;
  /**
   * Receives the finished row. The tab drops a held item with the same id before appending it, so
   * an item that is already in the list is not shown twice.
   */
  onAdded: (item: PackingItemRow) => unknown;
}) {
  const colors = useSurfaceColors();
  const [text, setText] = useState('');
  const [justMe, setJustMe] = useState(false);
  const { write, busy } = useWrite();
  const withId = useNewId();

  // The keyboard's done key calls this too, and the button's disabled state does not cover that
  // path, so blank text is stopped here as well.
  async function add() {
    const added =
      text.trim() &&
      (await write('Could not add', () =>
        withId([justMe, text], (id) => addPackingItem(tripId, justMe ? me : null, text, id)),
      ));
    if (!added) return;
    // Clears the field only if it still holds what was sent. If "tent" was sent and the field now
    // reads "tent pegs", the newer text stays.
    setText((typed) => (typed === text ? '' : typed));
    // The row is put together here instead of reading the list again. The values of justMe and
    // text are those from when add was called, so switching the tick during the request does not
    // change the owner shown.
    onAdded({
      id: added.value.id,
      trip_id: tripId,
      user_id: justMe ? me : null,
      item: text.trim(),
      category: null,
      packed: false,
    });
  }

  return (
    <View>
      <Line>
        <TextField
          placeholder="Add an item, e.g. sunscreen"
          maxLength={120}
          returnKeyType="done"
          blurOnSubmit={false}
          value={text}
          onChangeText={setText}
          onSubmitEditing={add}
          style={styles.field}
        />
        <IconButton
          icon="add-circle"
          size={40}
          label="Add item"
          color={colors.button}
          disabled={!text.trim() || busy}
          onPress={add}
        />
      </Line>
      <Row
        title="Just for me (others still see it)"
        ticked={justMe}
        onPress={() => setJustMe(!justMe)}
        style={styles.justMe}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  field: { flex: 1 },
  justMe: { minHeight: 44, paddingLeft: 0, paddingRight: 9 },
});
