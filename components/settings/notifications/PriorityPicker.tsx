import { Button } from '@/components/ui/Button';
import { FormSheet } from '@/components/ui/FormSheet';
import { PeopleList } from '@/components/ui/pickers/PeoplePicker';
import { PersonRow } from '@/components/ui/pickers/PersonRow';
import type { UserBrief } from '@/queries/people/people';

type Props = {
  visible: boolean;
  /** Who is on the list already. */
  chosen: ReadonlySet<string>;
  /** Whose change is on its way. */
  busyId: string | null;
  onToggle: (person: UserBrief) => void;
  onClose: () => void;
};

/** Ticks people on and off, from one's chats or by a search over everybody. Each tick counts at once. */
export function PriorityPicker({ visible, chosen, busyId, onToggle, onClose }: Props) {
  return (
    <FormSheet
      visible={visible}
      title="Add priority people"
      onClose={onClose}
      tall
      scroll={false}
      padded={false}
      footer={<Button label="Done" onPress={onClose} />}
    >
      <PeopleList
        hint="Search for someone above."
        nobody={(query) => `No one found for “${query}”.`}
        row={(person) => (
          <PersonRow
            person={person}
            picked={chosen.has(person.id)}
            busy={busyId === person.id}
            onPress={() => onToggle(person)}
          />
        )}
      />
    </FormSheet>
  );
}
