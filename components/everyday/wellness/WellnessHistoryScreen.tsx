/*
 * Shows past wellness entries, one kind at a time, and deletes them on request. The chosen kind
 * picks what `readHistory` loads, and the entries come back in one common shape with their own
 * emoji, texts and `remove`. The screen therefore needs no cases per kind, either to draw a row or
 * to delete it.
 */
import { useState } from 'react';
import { ChipChoice } from '@/components/ui/Chip';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import type { GoalKind } from '@/queries/everyday/wellness';
import { GOAL_INFO } from './goals';
import { type HistoryEntry, readHistory } from './history';

/**
 * `as const` keeps the words as literal types, so they can index `GOAL_INFO` and be passed to
 * `setKind`.
 */
const KINDS = (['mood', 'sleep', 'water', 'exercise', 'meditation'] as const).map((value) => ({
  value,
  label: GOAL_INFO[value].short,
}));

export function WellnessHistoryScreen() {
  const [kind, setKind] = useState<GoalKind>('mood');
  // The kind is part of the key, which keeps the entries of one kind from being shown under
  // another after a switch.
  const entries = useLoad(['wellness', 'history', kind], () => readHistory(kind));
  const { write } = useWrite();

  // Nothing is written unless the question is confirmed. The entry's own key goes with the write,
  // and the list shown is reloaded afterwards.
  async function remove(entry: HistoryEntry) {
    if (await confirmDestructive('Delete this entry?'))
      await write('Could not delete', entry.remove, { key: entry.key, reload: entries });
  }

  return (
    <Screen>
      <ChipChoice scroll options={KINDS} value={kind} onChange={setKind} />
      <LoadedList
        load={entries}
        failure="Could not load"
        empty={{ icon: 'calendar-outline', title: 'Nothing logged in the last 90 days' }}
        row={(entry) => (
          <Row
            leading={<Words kind="large">{entry.emoji}</Words>}
            title={entry.title}
            titleLines={2}
            subtitle={entry.subtitle}
            actions={
              <IconButton icon="trash-outline" size={20} label="Delete entry" onPress={() => remove(entry)} />
            }
          />
        )}
      />
    </Screen>
  );
}
