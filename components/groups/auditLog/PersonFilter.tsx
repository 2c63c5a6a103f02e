/*
 * Lets the user pick one person out of those who appear in a log. The people are loaded for the
 * log's id, and the search only filters that list on the phone without asking the backend again. A
 * tap hands the person to the caller and closes the sheet.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { Row } from '@/components/ui/Row';
import { SearchBox } from '@/components/ui/TextField';
import { space } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { type AuditPerson, getGroupAuditPeople } from '@/queries/groups/auditLog';

/** The inside of the sheet that lists everybody who appears in a log. */
export function PersonFilter(props: {
  id: string;
  /**
   * Changes only the placeholder of the search box.
   */
  isChannel: boolean;
  onPick: (person: AuditPerson) => void;
  onClose: () => void;
}) {
  const { id, isChannel, onPick, onClose } = props;
  const people = useLoad(['audit-people', id], () => getGroupAuditPeople(id));
  const [text, setText] = useState('');
  // Trimmed, so a space typed after a name doesn't hide its owner. Empty text matches everybody; a
  // person without a name counts as empty text and is listed only while nothing is searched for.
  const wanted = text.trim().toLowerCase();

  const row = (person: AuditPerson) => {
    const name = person.name ?? 'A member';
    return (
      <Row
        title={name}
        oneLine
        accessibilityLabel={`${name}, ${countOf(person.count, 'action')}`}
        leading={<Avatar url={person.avatar_url} name={person.name} size={36} />}
        accessory={<Words kind="muted">{person.count.toLocaleString()}</Words>}
        onPress={() => {
          // The choice is handed over before the sheet is told to close. Nothing stays selected in
          // here: the caller owns the filter.
          onPick(person);
          onClose();
        }}
      />
    );
  };

  // The body doesn't scroll, because the list inside does and the search box should stay in view
  // above it.
  return (
    <SheetBody title="Filter by person" onClose={onClose} scroll={false} padded={false}>
      <SearchBox
        value={text}
        onChangeText={setText}
        placeholder={isChannel ? 'Search subscribers' : 'Search members'}
        accessibilityLabel="Search people"
        style={styles.search}
      />
      <LoadedList
        load={people}
        rows={(all: AuditPerson[]) => all.filter(({ name }) => (name ?? '').toLowerCase().includes(wanted))}
        failure="Could not load the people"
        empty={{ icon: 'people-outline', title: 'No one found.' }}
        row={row}
      />
    </SheetBody>
  );
}

const styles = StyleSheet.create({ search: { marginHorizontal: space.l, marginBottom: space.s } });
