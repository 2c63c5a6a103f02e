/*
 * Two form sheets for the household screen, one adding a person or pet and the other a care task.
 * Each holds its input in a draft, sends it through write with an id from withId, and has the
 * caller's load reloaded by passing it along as an option. When write gives back nothing, the
 * sheet stays open with the draft intact. Otherwise it closes and the draft goes back to its blank
 * constant.
 */
import { ChipChoice } from '@/components/ui/Chip';
import { FormSheet } from '@/components/ui/FormSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { showAlert } from '@/lib/feedback/alerts';
import { orNull } from '@/lib/text/words';
import {
  addCareSchedule,
  addHouseholdMember,
  addPetProfile,
  type HouseholdMemberRow,
} from '@/queries/everyday/household';
import { CARE_FREQUENCIES } from './care';

/**
 * The owner decides visibility and supplies the load to refresh, so neither sheet fetches anything
 * itself.
 */
interface SheetProps {
  visible: boolean;
  reload: Pick<Load<unknown>, 'reload'>;
  onClose: () => void;
}

const NO_MEMBER = { name: '', relationship: '', is_pet: false, species: '' };

/**
 * The values are the booleans stored as is_pet, so the chosen chip goes into the draft without any
 * mapping.
 */
const KINDS = [
  { value: false, label: 'Person', icon: 'person' },
  { value: true, label: 'Pet', icon: 'paw' },
] as const;

export function MemberSheet({ visible, reload, onClose }: SheetProps) {
  const [draft, set] = useDraft(NO_MEMBER);
  const { write, busy } = useWrite();
  const withId = useNewId();

  // Runs inside write as a single action of up to two steps. The member must be stored first,
  // because the pet profile is attached to the id that comes back.
  async function add() {
    const { name, relationship, is_pet, species } = draft;
    const { id } = await withId(draft, (newId) =>
      addHouseholdMember({ name: name.trim(), relationship: orNull(relationship), is_pet }, newId),
    );
    // The species text stays in the draft when the choice goes back to Person, where its field is
    // hidden. Choosing Pet, typing "dog" and then choosing Person therefore ends here, with no pet
    // profile.
    if (!is_pet || !species.trim()) return;
    const { error } = await addPetProfile(id, species.trim());
    // The member already exists at this point, so the error is shown but not thrown. Throwing
    // would make the whole add count as failed and keep the sheet open for a member that was in
    // fact saved.
    if (error) showAlert('Added, but the species wasn’t saved', error.message);
  }

  async function save() {
    if (!(await write('Could not add', add, { reload }))) return;
    onClose();
    set(NO_MEMBER);
  }

  return (
    <FormSheet
      visible={visible}
      title="Add household member"
      onClose={onClose}
      onSave={save}
      saveLabel="Save member"
      canSave={!!draft.name.trim()}
      busy={busy}
    >
      <TextField
        placeholder="Name"
        autoFocus
        maxLength={80}
        value={draft.name}
        onChangeText={(name) => set({ name })}
      />
      <TextField
        placeholder="Relationship (e.g. partner, son, dog)"
        maxLength={60}
        value={draft.relationship}
        onChangeText={(relationship) => set({ relationship })}
      />
      <ChipChoice<boolean> options={KINDS} value={draft.is_pet} onChange={(is_pet) => set({ is_pet })} />
      {draft.is_pet && (
        <TextField
          placeholder="Species (e.g. dog, cat)"
          maxLength={40}
          value={draft.species}
          onChangeText={(species) => set({ species })}
        />
      )}
    </FormSheet>
  );
}

/**
 * The frequency has to be one of CARE_FREQUENCIES for a chip to be selected at the start. An empty
 * memberId matches the "Anyone" chip.
 */
const NO_TASK = { name: '', frequency: 'daily', memberId: '' };

export function CareSheet({
  visible,
  members,
  reload,
  onClose,
}: SheetProps & { members: HouseholdMemberRow[] }) {
  const [draft, set] = useDraft(NO_TASK);
  const { write, busy } = useWrite();
  const withId = useNewId();
  // The draft outlives the sheet, and its member may have been removed since.
  const memberId = members.find(({ id }) => id === draft.memberId)?.id ?? '';

  async function save() {
    // Takes the memberId checked above rather than the one in the draft, so a task can't be sent
    // for a member who has left the list. Both that case and "Anyone" give an empty string, which
    // becomes null here.
    const task = {
      task_name: draft.name.trim(),
      frequency: draft.frequency,
      subject_member_id: memberId || null,
    };
    if (!(await write('Could not add', () => withId(task, (id) => addCareSchedule(task, id)), { reload })))
      return;
    onClose();
    set(NO_TASK);
  }

  return (
    <FormSheet
      visible={visible}
      title="Add care task"
      onClose={onClose}
      onSave={save}
      saveLabel="Save task"
      canSave={!!draft.name.trim()}
      busy={busy}
    >
      <TextField
        placeholder="Task name (e.g. give Max his pill)"
        autoFocus
        maxLength={120}
        value={draft.name}
        onChangeText={(name) => set({ name })}
      />
      <ChipChoice
        label="FREQUENCY"
        options={CARE_FREQUENCIES.map((value) => ({ value, label: value }))}
        value={draft.frequency}
        onChange={(frequency) => set({ frequency })}
      />
      {members.length > 0 && (
        <ChipChoice<string>
          label="FOR"
          options={[
            { value: '', label: 'Anyone' },
            ...members.map(
              ({ id, name, is_pet }) =>
                ({ value: id, label: name, icon: is_pet ? 'paw' : 'person' }) as const,
            ),
          ]}
          value={memberId}
          onChange={(id) => set({ memberId: id })}
        />
      )}
    </FormSheet>
  );
}
