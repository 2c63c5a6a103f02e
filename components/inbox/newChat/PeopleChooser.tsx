/*
 * Lets people be picked from search results and shows the picked ones as chips above the search
 * box. The owner holds the selection; a press on a row or a chip sends it a new list through
 * `onChange`. The text and the results live in `usePeopleSearch`, so a choice outlasts the search
 * that found it.
 */
import type { ReactNode } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { PersonRow } from '@/components/ui/pickers/PersonRow';
import { usePeopleSearch } from '@/components/ui/pickers/usePeopleSearch';
import { SearchBox } from '@/components/ui/TextField';
import { space } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { peekMyUserId } from '@/lib/user/session';
import type { UserBrief } from '@/queries/people/people';
import { NoPeople } from './NoPeople';

/** Finds people by name and keeps those who are chosen in sight. */
export function PeopleChooser(props: {
  /**
   * Kept in the order of choosing, which is also the order of the chips.
   */
  chosen: UserBrief[];
  onChange: (chosen: UserBrief[]) => void;
  placeholder: string;
  autoFocus?: boolean;
  /** People who are in already: they show, but can't be chosen. */
  members?: ReadonlySet<string>;
  /** Above the search. */
  children?: ReactNode;
}) {
  const { chosen, onChange, placeholder, autoFocus, members, children } = props;
  // The whole search object is kept, since `NoPeople` works out from it why the list is empty.
  const finding = usePeopleSearch(0, peekMyUserId());
  const { text, search, people } = finding;
  // Compares ids, because a later search may bring the same person as a different object.
  const isChosen = ({ id }: UserBrief) => chosen.some((person) => person.id === id);
  // Builds a new array and leaves `chosen` untouched. With A and B chosen, pressing B gives [A]
  // and pressing C gives [A, B, C]. It doesn't look at `members`; such people differ just by the
  // note their row is handed.
  const toggle = (person: UserBrief) =>
    onChange(isChosen(person) ? chosen.filter(({ id }) => id !== person.id) : [...chosen, person]);

  return (
    <>
      <View style={styles.fields}>
        {children}
        {chosen.length > 0 && (
          <ChipRow scroll style={styles.chips}>
            {chosen.map((person) => (
              <Chip
                key={person.id}
                icon="close"
                label={personName(person, 'Member')}
                name={`Remove ${personName(person, 'Member')}`}
                onPress={() => toggle(person)}
              />
            ))}
          </ChipRow>
        )}
        <SearchBox value={text} onChangeText={search} placeholder={placeholder} autoFocus={autoFocus} />
      </View>
      <FlatList
        style={styles.list}
        data={people}
        keyExtractor={(person) => person.id}
        keyboardShouldPersistTaps="handled"
        renderItem={({ item }) => (
          <PersonRow
            person={item}
            picked={isChosen(item)}
            note={members?.has(item.id) ? 'Already a member' : undefined}
            onPress={() => toggle(item)}
          />
        )}
        ListEmptyComponent={<NoPeople of={finding} nobody="No users found" />}
      />
    </>
  );
}

/**
 * The negative side margin of `chips` cancels the padding of `fields`, so the chips can scroll to
 * the screen's edges; the vertical one takes back part of the gap around them.
 */
const styles = StyleSheet.create({
  fields: { padding: space.l, gap: space.m },
  chips: { marginHorizontal: -space.l, marginVertical: -space.s },
  list: { flex: 1 },
});
