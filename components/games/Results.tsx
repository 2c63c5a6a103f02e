/*
 * Records the outcome of a match in one game and lists the results already recorded, with a way to
 * delete them. The form keeps its input in a draft and sends it through `write`; the list asks for
 * confirmation before it deletes through the same kind of call. Both hand the caller's `reload` to
 * `write`, since neither holds the results itself.
 */
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { dotted } from '@/lib/text/words';
import { formatInboxTime } from '@/lib/time/time';
import { deleteMatch, type MatchRow, type Outcome, recordMatch } from '@/queries/games/matches';
import { Panel } from './Panel';

/**
 * The one part of a load used here, so a load of whatever data type can be passed in.
 */
type Reload = Pick<Load<unknown>, 'reload'>;

/**
 * The array order is the order of the chips. `as const` keeps each `value` a literal, which lets
 * the array serve as options for `ChipChoice<Outcome>`.
 */
const OUTCOMES = [
  { value: 'win', label: 'Win', tone: 'success', icon: 'trophy-outline' },
  { value: 'loss', label: 'Loss', tone: 'danger', icon: 'trending-down-outline' },
  { value: 'draw', label: 'Draw', tone: 'warning', icon: 'reorder-two-outline' },
] as const;

/**
 * Serves as the starting draft and as what the form returns to after a save. The score is kept as
 * text so that an untouched field differs from a typed 0.
 */
const BLANK = { outcome: null as Outcome | null, score: '', opponent: '' };

export function ResultForm({ me, gameId, reload }: { me: string; gameId: string; reload: Reload }) {
  const [{ outcome, score, opponent }, set] = useDraft(BLANK);
  const { write, busy } = useWrite();
  const withId = useNewId();

  // Clears the form only when `write` gives a truthy answer; after a failure the typed values stay
  // for another try.
  async function save() {
    if (!outcome) return;
    // The test is on the text, not the number: '' becomes null, while '0' is a non-empty string
    // and becomes 0. The field strips non-digits and stops at nine characters, so the largest
    // value is 999999999 and `Number` cannot give NaN.
    const result = { outcome, score: score ? Number(score) : null, opponent };
    if (
      await write(
        'Could not save the result',
        () => withId(result, (id) => recordMatch(me, gameId, result, id)),
        { reload },
      )
    )
      set(BLANK);
  }

  // The save button stays disabled until an outcome is chosen; `save` checks again, which also
  // narrows the type from `Outcome | null`.
  return (
    <Card>
      <Column>
        <Words kind="title" accessibilityRole="header">
          Record a result
        </Words>
        <ChipChoice<Outcome> options={OUTCOMES} value={outcome} onChange={(outcome) => set({ outcome })} />
        <Line>
          <TextField
            placeholder="Score"
            keyboardType="number-pad"
            maxLength={9}
            style={{ flex: 1 }}
            value={score}
            onChangeText={(typed) => set({ score: typed.replace(/\D/g, '') })}
          />
          <TextField
            placeholder="Against (optional)"
            maxLength={60}
            style={{ flex: 2 }}
            value={opponent}
            onChangeText={(opponent) => set({ opponent })}
          />
        </Line>
        <Button label="Save result" busy={busy} busyLabel="Saving…" disabled={!outcome} onPress={save} />
      </Column>
    </Card>
  );
}

export function MyResults({ results, reload }: { results: MatchRow[]; reload: Reload }) {
  const { write } = useWrite();

  // The id is also passed as the `key` of the write, which tells the rows' deletions apart, as one
  // `write` serves the whole list.
  async function remove(id: string) {
    if (await confirmDestructive('Delete this result?', 'It comes off the leaderboard too.'))
      await write('Could not delete', () => deleteMatch(id), { key: id, reload });
  }

  return (
    <Panel title="My results" empty="Nothing recorded yet.">
      {results.map(({ id, outcome, score, opponent, played_at }) => {
        const { label, tone } = OUTCOMES.find(({ value }) => value === outcome) ?? OUTCOMES[0];
        // A score of 12 against Ana gives `dotted` the parts “Score 12” and “vs Ana”. A score of 0
        // still counts, as only null is left out. With neither part the title falls back to the
        // outcome's label, so the row is not left without one.
        return (
          <Row
            key={id}
            leading={
              <Column style={{ minWidth: 48 }}>
                <Pill label={label} tone={tone} />
              </Column>
            }
            title={dotted(score !== null && `Score ${score}`, opponent && `vs ${opponent}`) || label}
            subtitle={formatInboxTime(played_at)}
            actions={
              <IconButton icon="trash-outline" label="Delete result" size={20} onPress={() => remove(id)} />
            }
          />
        );
      })}
    </Panel>
  );
}
