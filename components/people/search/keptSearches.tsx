/*
 * Keeps a user's saved and recent searches and draws them as chips and rows. `useKeptSearches`
 * loads both lists and returns them with the actions that change them, and each action has the
 * list it touched read again. `SavedSearches` and `RecentSearches` take that object as `kept`, so
 * one call of the hook must feed both for them to stay in step. Tapping an entry only hands its
 * query to `onSearch`.
 */
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { EmptyState } from '@/components/ui/EmptyState';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import {
  clearSearchHistory,
  deleteSavedSearch,
  listSavedSearches,
  listSearchHistory,
  recordSearch,
  type SavedSearchRow,
  saveSearch,
} from '@/queries/people/searches';
import { clip } from '@/queries/settings/safety';

const RECENT_SHOWN = 8;
/**
 * Limits the name alone: `save` stores the query itself uncut.
 */
const LONGEST_NAME = 40;

/** The searches that I saved and those that I made lately. Both only help: without them one types. */
export function useKeptSearches(me: string) {
  const keepsHistory = usePrefs().search_history_enabled;
  const saved = useLoad(['saved-searches', me], () => listSavedSearches(me));
  const recent = useLoad(['recent-searches', me], () => listSearchHistory(me, RECENT_SHOWN), {
    enabled: keepsHistory,
  });
  const { write } = useWrite();
  // Recent searches are checked against the setting again here, so results loaded before history
  // was switched off aren't shown. Both lists fall back to empty, so callers needn't handle
  // loading.
  return {
    saved: saved.data ?? [],
    recent: (keepsHistory && recent.data) || [],
    save: (query: string) =>
      write('Save failed', () => saveSearch(me, { name: clip(query, LONGEST_NAME), query }), {
        reload: saved,
      }),
    async remove({ id, name }: SavedSearchRow) {
      if (await confirmDestructive('Remove saved search?', name, 'Remove'))
        await write('Could not remove', () => deleteSavedSearch(id), { reload: saved });
    },
    // Does nothing while history is off. It doesn't go through `write` like the other actions, and
    // the list is reloaded only once the search has been recorded.
    record(query: string, hits: number) {
      if (keepsHistory) recordSearch(me, query, hits).then(recent.reload);
    },
    async clear() {
      if (await confirmDestructive('Clear search history?', undefined, 'Clear'))
        await write('Could not clear', () => clearSearchHistory(me), { reload: recent });
    },
  };
}

interface Props {
  kept: ReturnType<typeof useKeptSearches>;
  onSearch: (query: string) => void;
}

export function SavedSearches({ kept, onSearch }: Props) {
  if (!kept.saved.length) return null;
  return (
    <ChipRow scroll>
      {kept.saved.map((search) => (
        <Chip
          key={search.id}
          icon="bookmark"
          label={search.name}
          onPress={() => onSearch(search.query)}
          onLongPress={() => kept.remove(search)}
        />
      ))}
    </ChipRow>
  );
}

/**
 * The introduction stands in whenever there are no rows, which includes history being off or still
 * loading.
 */
export function RecentSearches({ kept, onSearch }: Props) {
  if (!kept.recent.length)
    return (
      <EmptyState
        icon="search-outline"
        title="Search Vantiro"
        body="People, public groups and channels, and your messages."
      />
    );
  // A missing `result_count` shows no number, while a count of 0 is shown as "0".
  return (
    <>
      <SectionLabel
        right={<Button small kind="link" label="Clear" onPress={kept.clear} />}
        style={styles.heading}
      >
        Recent
      </SectionLabel>
      {kept.recent.map(({ id, query, result_count }) => (
        <Row
          key={id}
          icon="time-outline"
          title={query}
          oneLine
          value={result_count?.toLocaleString()}
          onPress={() => onSearch(query)}
        />
      ))}
    </>
  );
}

const styles = StyleSheet.create({ heading: { paddingHorizontal: space.l, marginVertical: 0 } });
