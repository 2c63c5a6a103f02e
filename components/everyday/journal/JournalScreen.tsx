/*
 * Shows one journal at a time with its entries, the writing streak and a switcher, and opens the
 * sheets for new entries and new journals. The chosen id picks a journal out of the loaded list,
 * and that journal's id in turn keys the load of its entries. One state value says which sheet is
 * open. The entry draft is kept here, so that a prompt can fill it before the sheet appears and
 * closing the sheet doesn't lose it.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { TitleSheet } from '@/components/everyday/TitleSheet';
import { Button } from '@/components/ui/Button';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { StatTiles } from '@/components/ui/display/StatTiles';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { Loaded } from '@/components/ui/load/Loaded';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { useLoad } from '@/components/ui/load/useLoad';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { useDraft } from '@/components/ui/useDraft';
import { space } from '@/lib/look/theme';
import { parseDayKey } from '@/lib/time/days';
import { formatInboxTime } from '@/lib/time/time';
import {
  createJournal,
  getStreak,
  type JournalEntryRow,
  listEntries,
  listMyJournals,
  listPrompts,
} from '@/queries/everyday/journal';
import { EMPTY_ENTRY, EntrySheet, JOURNAL_MOODS } from './EntrySheet';

/**
 * An upper limit passed to the query; the screen has no paging, so entries beyond it aren't shown.
 */
const MOST_ENTRIES = 100;
const MOST_PROMPTS = 4;

export function JournalScreen() {
  const journals = useLoad(['journal', 'all'], listMyJournals);
  const streak = useLoad(['journal', 'streak'], getStreak);
  const [chosenId, setChosenId] = useState<string>();
  const all = journals.data ?? [];
  // Falls back to the first journal when nothing is chosen yet or the chosen id isn't in the list.
  // It is undefined only while the list is empty or not loaded, and the code below takes that to
  // mean there is no journal.
  const journal = all.find(({ id }) => id === chosenId) ?? all[0];
  // The id is part of the key, so each journal has its own entries load. Without a journal it
  // resolves to an empty list, which lets the empty state appear instead of an error.
  const entries = useLoad(['journal', 'entries', journal?.id], async () =>
    journal ? listEntries(journal.id, MOST_ENTRIES) : [],
  );
  const [sheet, setSheet] = useState<'entry' | 'journal' | null>(null);
  const [draft, set] = useDraft(EMPTY_ENTRY);
  const close = () => setSheet(null);
  // An entry needs a journal to go into, so without one the same button starts by creating it.
  const begin = () => setSheet(journal ? 'entry' : 'journal');

  // Pulling down on the entries refreshes the journals and the streak as well. The result is true
  // only if all three reloads worked; with two successes and one failure it is false.
  const refresh = () =>
    Promise.all([entries, journals, streak].map(({ reload }) => reload())).then((worked) =>
      worked.every(Boolean),
    );

  // The new id is chosen before the list is reloaded. Until the reload brings that journal in, the
  // lookup above finds no match and stays on the first one; then it switches over by itself.
  async function create(title: string, id: string) {
    setChosenId((await createJournal(title, id)).id);
    await journals.reload();
  }

  // Puts the prompt and a blank line into the body, so that writing starts below it. Without a
  // journal, begin opens the journal sheet instead, and the prompt waits in the draft until an
  // entry is started.
  function tryPrompt(prompt: string) {
    set({ body: `${prompt}\n\n` });
    begin();
  }

  // Spread into the empty state below. Its button calls begin in both cases, so each label has to
  // match the sheet that begin would open.
  const nothing = journal
    ? { title: 'No entries yet', action: 'Write an entry' }
    : {
        title: 'Start journaling',
        body: 'Capture moods, reflections, and daily thoughts. Build a streak.',
        action: 'Create a journal',
      };

  return (
    <Screen>
      <ToolHeader
        action={
          journals.data && { icon: 'add', label: journal ? 'New entry' : 'New journal', onPress: begin }
        }
      />
      <Loaded load={journals} failure="Could not load your journal">
        {() => (
          <>
            <Streak streak={streak.data} />
            {all.length > 1 && (
              <ChipRow scroll>
                {all.map(({ id, title }) => (
                  <Chip key={id} label={title} chosen={id === journal?.id} onPress={() => setChosenId(id)} />
                ))}
                <Chip icon="add" label="New" onPress={() => setSheet('journal')} />
              </ChipRow>
            )}
            <LoadedList
              load={{ ...entries, reload: refresh }}
              failure="Could not load your entries"
              spaced
              row={(entry) => <Entry entry={entry} />}
              empty={
                <>
                  <EmptyState icon="book-outline" {...nothing} onAction={begin} />
                  <Prompts onPick={tryPrompt} />
                </>
              }
              // The switcher, which offers further journals, comes only with the second.
              footer={
                all.length === 1 ? (
                  <Button kind="link" label="Start another journal" onPress={() => setSheet('journal')} />
                ) : null
              }
            />
          </>
        )}
      </Loaded>
      {journal && (
        <EntrySheet visible={sheet === 'entry'} journal={journal} draft={draft} set={set} onClose={close} />
      )}
      <TitleSheet
        visible={sheet === 'journal'}
        title="New journal"
        placeholder="Title (e.g. Morning pages)"
        maxLength={80}
        action="Create journal"
        onCreate={create}
        onClose={close}
      />
    </Screen>
  );
}

/**
 * Hidden while the streak is loading, when it couldn't be read, and when both numbers are zero. A
 * broken streak still shows: a current value of 0 with a longest of 5 gives both tiles.
 */
function Streak({ streak }: { streak?: Awaited<ReturnType<typeof getStreak>> }) {
  if (!streak?.current_streak && !streak?.longest_streak) return null;
  const stats = [
    { label: 'day streak 🔥', value: streak.current_streak },
    { label: 'longest', value: streak.longest_streak },
  ];
  return <StatTiles stats={stats} columns={2} style={styles.streak} />;
}

function Entry({ entry }: { entry: JournalEntryRow }) {
  // The heading is the day the entry is for, while the time at the other end comes from when it
  // was created, so the two can differ. The undefined locale means the device's own. If the day
  // key can't be parsed, the label is left blank.
  const day = parseDayKey(entry.entry_for)?.toLocaleDateString(undefined, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
  });
  return (
    <Card>
      <Line>
        <Words kind="caption" tone="accent" style={styles.day}>
          {day}
        </Words>
        <Words style={styles.mood}>{JOURNAL_MOODS.find(({ key }) => key === entry.mood)?.emoji}</Words>
        <Words kind="caption">{formatInboxTime(entry.created_at)}</Words>
      </Line>
      {!!entry.title && <Words kind="title">{entry.title}</Words>}
      <Words selectable>{entry.body}</Words>
    </Card>
  );
}

/**
 * Mounted as part of the empty state and loads its own data. Prompts are an extra, so while they
 * load, or if they fail or there are none, nothing is shown and no error appears.
 */
function Prompts({ onPick }: { onPick: (prompt: string) => void }) {
  const { data: prompts } = useLoad(['journal-prompts'], () => listPrompts(MOST_PROMPTS));
  if (!prompts?.length) return null;
  return (
    <>
      <SectionLabel style={styles.prompts}>Try a prompt</SectionLabel>
      <Card padded={false}>
        {prompts.map(({ id, prompt }) => (
          <Row
            key={id}
            icon="sparkles-outline"
            title={prompt}
            titleLines={2}
            accessory={null}
            onPress={() => onPick(prompt)}
          />
        ))}
      </Card>
    </>
  );
}

/**
 * The mood takes the free width of its line, which pushes the time to the far end.
 */
const styles = StyleSheet.create({
  streak: { marginHorizontal: space.l, marginTop: space.l, marginBottom: space.xs },
  day: { fontWeight: '700', textTransform: 'uppercase' },
  mood: { flex: 1 },
  prompts: { marginTop: 0 },
});
