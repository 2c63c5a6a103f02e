/*
 * Shows the log of a group or channel, narrowed by category and by person. The two filters are
 * state here and part of both the key and the request of the paged load, whose entries `byDay`
 * turns into headings and rows for the list. The person is picked in a sheet, which hands the
 * choice back through `setPerson`. `RefusedOr` puts the backend's refusal in place of chips and
 * list.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { usePages } from '@/components/ui/load/usePages';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { space } from '@/lib/look/theme';
import { formatDateDivider, isNewDay } from '@/lib/time/time';
import {
  AUDIT_PAGE,
  type AuditCategory,
  type AuditEntry,
  type AuditPerson,
  getGroupAuditLog,
} from '@/queries/groups/auditLog';
import { RefusedOr } from '../RefusedOr';
import { AuditRow } from './AuditRow';
import { PersonFilter } from './PersonFilter';

/**
 * "All" has no category, and `undefined` is also the state at the start, so its chip is the chosen
 * one until another is pressed.
 */
const CATEGORIES: [label: string, category?: AuditCategory][] = [
  ['All'],
  ['Members', 'members'],
  ['Admin changes', 'admins'],
  ['Settings', 'settings'],
  ['Messages', 'messages'],
];

/**
 * Only a heading has `day`, so the list tells the two kinds apart with `'day' in row`. An entry
 * carries `first` and `last` because a row can't see its neighbours.
 */
type ListRow = { id: string; day: string } | { id: number; entry: AuditEntry; first: boolean; last: boolean };

/** Each day's entries under its name. */
const byDay = (entries: AuditEntry[]): ListRow[] =>
  entries.flatMap((entry, index) => {
    // Days are found by comparing neighbours only, so the entries must come sorted by time. If 9
    // and 8 share a day and 7 is of another, 8 is `last`, 7 is `first`, and a heading goes before
    // 7.
    const first = isNewDay(entries[index - 1]?.at, entry.at);
    const row = { id: entry.id, entry, first, last: isNewDay(entries[index + 1]?.at, entry.at) };
    // The word in the heading's id keeps it apart from the id of the entry right below it, which
    // would otherwise be the same.
    return first ? [{ id: `day ${entry.id}`, day: formatDateDivider(entry.at) }, row] : [row];
  });

/** Who did what in a group or channel, for its admins. */
export function AuditLogScreen() {
  // Only `id` is needed. Without a title the header says just "Recent actions", and a missing type
  // gets the wording for members in the search box.
  const { id, title, type } = useLocalSearchParams<{ id: string; title?: string; type?: string }>();
  const [category, setCategory] = useState<AuditCategory>();
  const [person, setPerson] = useState<AuditPerson>();
  const [choosing, setChoosing] = useState(false);
  // Every filter that goes into the request must be in the key as well, or entries of one filter
  // would be shown under another. The cursor is the whole last entry, not just its time or id.
  const log = usePages(
    ['audit-log', id, category, person?.id],
    (before?: AuditEntry) => getGroupAuditLog(id, { before, category, userId: person?.id }),
    AUDIT_PAGE,
  );

  // The sheet stands outside `RefusedOr`, beside the content it filters. The note in the footer
  // waits until there are entries and no further page, so it closes the log and never stands in
  // the middle of it.
  return (
    <Screen>
      <Stack.Screen options={{ title: title ? `${title} · Recent actions` : 'Recent actions' }} />
      <RefusedOr error={log.error}>
        <ChipRow scroll>
          {/* First, where it is in view on a narrow phone: it narrows all that follows. */}
          {person ? (
            <View style={styles.person}>
              <Chip
                chosen
                many
                icon="close"
                label={person.name ?? 'A member'}
                name={`Showing ${person.name ?? 'a member'}. Clear`}
                onPress={() => setPerson(undefined)}
              />
            </View>
          ) : (
            <Chip
              icon="person-outline"
              label="Anyone"
              name="Filter by person"
              onPress={() => setChoosing(true)}
            />
          )}
          {CATEGORIES.map(([label, value]) => (
            <Chip
              key={label}
              label={label}
              name={`Show ${label.toLowerCase()}`}
              chosen={value === category}
              onPress={() => setCategory(value)}
            />
          ))}
        </ChipRow>
        <LoadedList<AuditEntry[], ListRow>
          load={log}
          rows={byDay}
          failure="Could not load the recent actions"
          empty={{
            icon: 'time-outline',
            title: category || person ? 'Nothing matches these filters.' : 'No actions yet.',
          }}
          getItemType={(row) => ('day' in row ? 'day' : 'entry')}
          row={(row) =>
            'day' in row ? <Pill label={row.day} tone="muted" style={styles.day} /> : <AuditRow {...row} />
          }
          footer={
            log.data?.length && !log.more.isThere ? (
              <Words kind="caption" center style={styles.note}>
                Only admins see recent actions. Joins and leaves from before this update don’t say who added
                or removed someone.
              </Words>
            ) : null
          }
          contentContainerStyle={styles.list}
        />
      </RefusedOr>
      <Sheet visible={choosing} onClose={() => setChoosing(false)} style={styles.sheet}>
        <PersonFilter
          id={id}
          isChannel={type === 'channel'}
          onPick={setPerson}
          onClose={() => setChoosing(false)}
        />
      </Sheet>
    </Screen>
  );
}

/**
 * The sheet's height is fixed, so it doesn't shrink and grow while a search changes the number of
 * people in it.
 */
const styles = StyleSheet.create({
  person: { maxWidth: 200 },
  list: { paddingHorizontal: space.l },
  day: { justifyContent: 'center', paddingTop: space.m, paddingBottom: space.s },
  note: { padding: space.xl },
  sheet: { height: '88%' },
});
