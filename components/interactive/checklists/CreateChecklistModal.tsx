/*
 * Collects a title, item rows and two permissions in one `form` object and hands them to
 * `onCreate`, with the texts trimmed. Each field changes its part through `change`, and whether
 * the form may be sent is worked out from that object on each render. `create` runs the send
 * through `useWrite`, whose `busy` locks the button, and empties the form after a success; closing
 * the modal empties it as well.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { FormLabel, FormModal, useRowFocus } from '@/components/ui/FormModal';
import { IconButton } from '@/components/ui/IconButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { type ChecklistSettings, MAX_CHECKLIST_ITEMS } from '@/queries/interactive/checklists';

/**
 * Also the value the form goes back to. Rows are changed with `with`, `toSpliced` and spreads,
 * which make new arrays; a change in place would alter this shared one.
 */
const EMPTY = { title: '', items: ['', ''], othersCanTick: true, othersCanAdd: false };
const TICKERS = [
  { value: true, label: 'Anyone' },
  { value: false, label: 'Only me' },
];

interface CreateChecklistModalProps {
  visible: boolean;
  onClose: () => void;
  /** `false` keeps what was written for another try. */
  onCreate: (title: string, items: string[], settings: ChecklistSettings) => unknown;
}

/** The form for a checklist. */
export function CreateChecklistModal({ visible, onClose, onCreate }: CreateChecklistModalProps) {
  const colors = useSurfaceColors();
  const rows = useRowFocus();
  const [form, setForm] = useState(EMPTY);
  const { write, busy } = useWrite();
  const { title, items, othersCanTick, othersCanAdd } = form;
  // Merges into the newest state rather than the rendered one, so two patches in a row don't undo
  // each other.
  const change = (patch: Partial<typeof EMPTY>) => setForm((now) => ({ ...now, ...patch }));
  // Blank rows are left out instead of blocking the send: ['Milk ', '', 'Eggs'] becomes ['Milk',
  // 'Eggs']. `hasRoom` counts the blank ones too.
  const filled = items.map((item) => item.trim()).filter(Boolean);
  const canSend = !!title.trim() && filled.length > 0;
  const hasRoom = items.length < MAX_CHECKLIST_ITEMS;

  // `items` is still the old array here, so its length is the index of the new row: with two rows,
  // row 2 gets the focus. That row isn't mounted yet, hence `focusSoon`.
  const addRow = () => {
    change({ items: [...items, ''] });
    rows.focusSoon(items.length);
  };
  // Return moves down. On the last row it adds another only if this one has text and there is
  // room, so repeated presses don't pile up blank rows.
  const onReturn = (row: number) => {
    if (row < items.length - 1) rows.focus(row + 1);
    else if (items[row]?.trim() && hasRoom) addRow();
  };

  const create = async () => {
    if (!canSend) return;
    const sent = await write("Couldn't send the checklist", async () =>
      onCreate(title.trim(), filled, { othersCanTick, othersCanAdd }),
    );
    // Only a value of exactly `false` keeps the form after a finished write; an `onCreate` that
    // returns nothing counts as sent.
    if (sent && sent.value !== false) setForm(EMPTY);
  };
  const cancel = () => {
    setForm(EMPTY);
    onClose();
  };

  return (
    <FormModal
      visible={visible}
      title="New checklist"
      onClose={cancel}
      busy={busy}
      footer={
        <Button label={busy ? 'Sending…' : 'Send checklist'} onPress={create} disabled={!canSend || busy} />
      }
    >
      <FormLabel text="Title" />
      <TextField
        autoFocus
        value={title}
        onChangeText={(next) => change({ title: next })}
        placeholder="e.g. Trip packing list"
        maxLength={200}
      />

      <FormLabel text="Items" />
      {items.map((item, row) => (
        <View key={row} style={styles.item}>
          <Ionicons name="square-outline" size={22} color={colors.muted} />
          <TextField
            ref={rows.refFor(row)}
            value={item}
            onChangeText={(next) => change({ items: items.with(row, next) })}
            placeholder={`Item ${row + 1}`}
            maxLength={200}
            returnKeyType="next"
            submitBehavior="submit"
            onSubmitEditing={() => onReturn(row)}
            style={styles.fill}
          />
          {items.length > 1 && (
            <IconButton
              icon="close-circle"
              label={`Remove item ${row + 1}`}
              size={23}
              color={colors.muted}
              onPress={() => change({ items: items.toSpliced(row, 1) })}
            />
          )}
        </View>
      ))}
      {hasRoom && <Button kind="secondary" icon="add" label="Add item" onPress={addRow} />}

      <FormLabel text="Who can tick items" />
      <ChipChoice options={TICKERS} value={othersCanTick} onChange={(on) => change({ othersCanTick: on })} />
      <Section>
        <Row
          icon="add-circle-outline"
          title="Anyone can add items"
          on={othersCanAdd}
          onChange={(on) => change({ othersCanAdd: on })}
        />
      </Section>
    </FormModal>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  item: { flexDirection: 'row', alignItems: 'center', gap: 10, marginBottom: space.s },
});
