/*
 * Offers a people search whose results can be ticked, with the ticked ones repeated in a sideways
 * strip of removable chips. The selection belongs to the owner, and rows and chips alike change it
 * through `toggle` and `onChange`. Because the strip is drawn from `chosen` and not from the
 * results, a person stays removable after the search text has changed.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { FlatList, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { EmptyState } from '@/components/ui/EmptyState';
import { PersonRow } from '@/components/ui/pickers/PersonRow';
import { usePeopleSearch } from '@/components/ui/pickers/usePeopleSearch';
import { TextField } from '@/components/ui/TextField';
import { radius, space, useTheme } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { peekMyUserId } from '@/lib/user/session';
import type { UserBrief } from '@/queries/people/people';

/** Finds people by name and keeps those who are chosen in sight. */
export function PeopleChooser(props: {
  /**
   * The owner must pass back what `onChange` delivers, as no copy is kept here. An empty list
   * removes the strip altogether.
   */
  chosen: UserBrief[];
  /**
   * Gets the complete new selection, not just the person who was pressed.
   */
  onChange: (chosen: UserBrief[]) => void;
  placeholder: string;
  autoFocus?: boolean;
  /** People who are in already: they show, but can't be chosen. */
  members?: ReadonlySet<string>;
  /** Above the search. */
  children?: ReactNode;
}) {
  const { chosen, onChange, placeholder, autoFocus, members, children } = props;
  const theme = useTheme();
  // The current user's id is read at render without waiting. `foundNobody` decides whether the
  // empty list shows its message; otherwise the space stays blank.
  const { text, search, people, foundNobody } = usePeopleSearch(0, peekMyUserId());
  // Goes by id and not by object identity, so a person who is found again by another search still
  // shows as picked.
  const isChosen = ({ id }: UserBrief) => chosen.some((person) => person.id === id);
  // Adds at the end or removes by id, in a fresh array each time so that React sees a change: from
  // [A, B], pressing A gives [B], and pressing A once more gives [B, A]. A chip's person is in
  // `chosen` by definition, so pressing a chip always removes.
  const toggle = (person: UserBrief) =>
    onChange(isChosen(person) ? chosen.filter(({ id }) => id !== person.id) : [...chosen, person]);

  // Both the strip and the results need unique ids as keys. `keyboardShouldPersistTaps` lets the
  // first tap on a result count while the keyboard is open, instead of being spent on closing it.
  return (
    <>
      <View style={styles.fields}>
        {children}
        {chosen.length > 0 && (
          <ScrollView horizontal showsHorizontalScrollIndicator={false} style={styles.chips}>
            {chosen.map((person) => (
              <Pressable
                key={person.id}
                onPress={() => toggle(person)}
                accessibilityRole="button"
                accessibilityLabel={`Remove ${personName(person, 'Member')}`}
                style={[styles.chip, { backgroundColor: theme.purpleTint }]}
              >
                <Text style={[styles.chipText, { color: theme.text }]}>{personName(person, 'Member')}</Text>
                <Ionicons name="close" size={14} color={theme.textMuted} />
              </Pressable>
            ))}
          </ScrollView>
        )}
        <TextField
          icon="search"
          value={text}
          onChangeText={search}
          placeholder={placeholder}
          autoCapitalize="none"
          autoCorrect={false}
          autoFocus={autoFocus}
          clearable
        />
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
        ListEmptyComponent={
          foundNobody ? <EmptyState icon="search-outline" title="No users found" /> : undefined
        }
      />
    </>
  );
}

/**
 * `flexGrow: 0` keeps the strip as tall as its chips, since a ScrollView would otherwise stretch
 * in the column. `list` takes the height that is left under the fields.
 */
const styles = StyleSheet.create({
  fields: { padding: space.l, gap: space.m },
  chips: { flexGrow: 0 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    borderRadius: radius.full,
    paddingHorizontal: space.m,
    paddingVertical: 6,
    marginRight: space.s,
  },
  chipText: { fontSize: 14, fontWeight: '600' },
  list: { flex: 1 },
});
