/*
 * Searches for people and links the tapped one to the user's own profile, with an optional label.
 * Search text and results live in usePeopleSearch, while the label and the busy flag live here. A
 * tap on a row runs handleLink, which reports success through onLinked and leaves closing the
 * sheet to the parent.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { PersonRow } from '@/components/ui/pickers/PersonRow';
import { usePeopleSearch } from '@/components/ui/pickers/usePeopleSearch';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { TextField } from '@/components/ui/TextField';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { linkAccount } from '@/queries/account/linkedAccounts';

type Props = {
  visible: boolean;
  me: string;
  /** People who are linked already. */
  linkedIds: string[];
  onClose: () => void;
  onLinked: () => void;
};

/** Finds somebody's other profile and links it. */
export function LinkAccountSheet({ visible, me, linkedIds, onClose, onLinked }: Props) {
  const colors = useSurfaceColors();
  const { text, search, people, searching, foundNobody } = usePeopleSearch();
  const [label, setLabel] = useState('');
  const [busy, run] = useBusy();
  // Drops the user's own profile and those linked already, so neither can be picked.
  const found = people.filter(({ id }) => id !== me && !linkedIds.includes(id));
  // Filtering can empty a list that the search had filled: two people found, both linked already,
  // gives people.length 2 and found.length 0, which still reads "No matches".
  const hint = searching
    ? 'Searching…'
    : foundNobody || (people.length && !found.length)
      ? 'No matches'
      : null;

  const handleLink = (id: string) =>
    run(async () => {
      // The label is optional: " work " is stored as "work", and one of only spaces becomes null.
      const { error } = await linkAccount(me, id, label.trim() || null);
      if (error) {
        showAlert('Could not link', error.message);
        return;
      }
      // The parent keeps this component mounted while it is hidden, so both fields are cleared by
      // hand or they would reappear at the next opening. A failed link returns earlier and keeps
      // them.
      search('');
      setLabel('');
      onLinked();
    });

  // keyboardShouldPersistTaps lets the first tap reach a row while the keyboard is open. Rows
  // ignore taps while a link is being made.
  return (
    <Sheet visible={visible} onClose={onClose}>
      <SheetTitle title="Link another account" />
      <View style={styles.form}>
        <TextField
          placeholder="Search by username or name"
          icon="search"
          autoCapitalize="none"
          autoFocus
          value={text}
          onChangeText={search}
        />
        <TextField
          placeholder="Optional label (e.g. work, finsta)"
          maxLength={40}
          value={label}
          onChangeText={setLabel}
        />
        {hint && <Text style={[type.small, { color: colors.muted }]}>{hint}</Text>}
      </View>
      <ScrollView keyboardShouldPersistTaps="handled" style={styles.people}>
        {found.map((person) => (
          <PersonRow key={person.id} person={person} onPress={() => !busy && handleLink(person.id)} />
        ))}
      </ScrollView>
    </Sheet>
  );
}

/**
 * The height cap makes a long result list scroll within the sheet.
 */
const styles = StyleSheet.create({
  form: { gap: space.m, paddingHorizontal: space.l },
  people: { maxHeight: 280 },
});
