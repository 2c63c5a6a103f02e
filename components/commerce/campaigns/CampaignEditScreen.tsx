/*
 * Holds the form that starts a campaign or changes one. With an id, the campaign is first read and
 * checked to be the user's own, then its values fill the form; without one, the form starts empty.
 * Both ways share the same fields and limits and part only on saving, where a change is written to
 * the existing row and a new campaign is created under an id that is tied to what was typed.
 */
import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { CAMPAIGN_CATEGORIES, DAY_MS } from '@/components/commerce/campaigns/campaignFacts';
import { EditorOf } from '@/components/commerce/EditorOf';
import { digitsOnly, trimmedOrNull } from '@/components/commerce/formText';
import { layout } from '@/components/commerce/layout';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Column } from '@/components/ui/display/layout';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { CoverPicker } from '@/components/ui/pictures/CoverPicker';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { leave } from '@/lib/navigation/leave';
import { coins } from '@/lib/text/amounts';
import { formatCalendarDate } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { type CampaignRow, createCampaign, getCampaign, updateCampaign } from '@/queries/commerce/campaigns';

/**
 * `as const` keeps each entry a pair of number and text; without it the elements would widen to a
 * mix of both and no longer fit `Duration`.
 */
const DURATIONS = [
  [7, '1 week'],
  [14, '2 weeks'],
  [30, '30 days'],
  [60, '60 days'],
] as const;

/** So many days from the moment of saving, without an end, or the end that it has. */
type Duration = number | 'open' | 'keep';

/**
 * "Keep" is offered only for an existing campaign and comes first, as it is also the preselected
 * choice there. The other labels then say "from now", because choosing 7 days counts from the time
 * of saving and not from the campaign's start.
 */
function durationsFor(campaign?: CampaignRow): { value: Duration; label: string }[] {
  const days = DURATIONS.map(([value, label]) => ({ value, label: campaign ? `${label} from now` : label }));
  const choices = [{ value: 'open', label: 'No end date' } as const, ...days];
  if (!campaign) return choices;
  const kept = campaign.ends_at
    ? `Keep (ends ${formatCalendarDate(new Date(campaign.ends_at))})`
    : 'Keep (no end date)';
  return [{ value: 'keep', label: kept }, ...choices];
}

/** Starts a campaign, or with an `id` changes one. */
export function CampaignEditScreen({ id }: { id?: string }) {
  const me = useMyUserId() ?? '';
  // Somebody else's campaign is turned into null, the same answer as for one that isn't found, so
  // the form is never filled with it.
  const readMine = (id: string) =>
    getCampaign(id).then((campaign) => (campaign?.organizer_id === me ? campaign : null));
  return (
    <>
      <Stack.Screen options={{ title: id ? 'Edit campaign' : 'Start a campaign' }} />
      {id ? (
        <EditorOf what="campaign" read={() => readMine(id)} home="/campaigns">
          {(campaign) => <CampaignForm me={me} campaign={campaign} />}
        </EditorOf>
      ) : (
        <Screen scroll>
          <CampaignForm me={me} />
        </Screen>
      )}
    </>
  );
}

/**
 * The state takes its first values from `campaign` on mounting, and a later change of that prop
 * doesn't overwrite what is being typed. This is why the edit form is rendered only with a
 * campaign already read.
 */
function CampaignForm({ me, campaign }: { me: string; campaign?: CampaignRow }) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [cover, setCover] = useState(campaign?.cover_url ?? null);
  const [isUploading, setUploading] = useState(false);
  const [title, setTitle] = useState(campaign?.title ?? '');
  const [goalText, setGoalText] = useState(String(campaign?.goal_amount ?? ''));
  const [category, setCategory] = useState(campaign?.category ?? null);
  // A change defaults to "keep", so that correcting a typo in the title doesn't move the end. A
  // new campaign starts with 30 days.
  const [duration, setDuration] = useState<Duration>(campaign ? 'keep' : 30);
  const [story, setStory] = useState(campaign?.description ?? '');
  const goal = Number(goalText);
  // Both limits can be reached by typing: an empty field counts as 0, and the nine digits that the
  // field allows go up to 999,999,999.
  const hasGoal = goal >= 10 && goal <= 100_000_000;
  const hasTitle = title.trim().length >= 3;
  const goalProblem =
    goal < 10 ? 'Set a goal of at least 10 coins.' : `Set a goal of at most ${coins(100_000_000)}.`;

  // Called on saving, so the days count from that moment and not from when the form was opened. A
  // choice of 7 saved on March 1 at noon UTC ends on March 8 at noon UTC; "keep" passes the stored
  // end on unchanged, even if it is null.
  function endsAt() {
    if (duration === 'keep') return campaign?.ends_at ?? null;
    return duration === 'open' ? null : new Date(Date.now() + duration * DAY_MS).toISOString();
  }

  async function save() {
    const fields = {
      title: title.trim(),
      description: trimmedOrNull(story),
      goal_amount: goal,
      cover_url: cover,
      category,
      ends_at: endsAt(),
    };
    if (campaign) {
      // A failed save returns before leaving, so the form stays with its edits.
      if (!(await write('Could not save', () => updateCampaign(campaign.id, fields)))) return;
      toast('Campaign updated', 'success');
      return leave(`/campaigns/${campaign.id}`);
    }
    // Its end is another moment at every try.
    const typed = { ...fields, ends_at: duration };
    // With 30 days chosen, a second try a minute later has a later `ends_at` in `fields`, but
    // `typed` still holds 30. Keying the id by `fields` would make the two tries look like
    // different campaigns.
    const started = await write('Could not start the campaign', () =>
      withId(typed, (id) => createCampaign(me, fields, id)),
    );
    if (!started) return;
    toast('Your campaign is live', 'success');
    // Replaces the form in the history, so that going back from the new campaign doesn't return to
    // a filled form that could start it again.
    router.replace(`/campaigns/${started.value.id}`);
  }

  // Saving also waits for the cover's upload to finish, since `cover` is sent as it stands at the
  // press. A title counts without its outer spaces, so three blanks don't pass.
  return (
    <Column gap="l" style={layout.form}>
      <CoverPicker onUploading={setUploading} value={cover} onChange={setCover} icon="heart-outline" />
      <TextField
        label="Title"
        placeholder="What are you raising coins for?"
        hint={title && !hasTitle ? 'Give your campaign a title (at least 3 characters).' : undefined}
        maxLength={100}
        value={title}
        onChangeText={setTitle}
      />
      <TextField
        label="Goal (coins)"
        placeholder="e.g. 5000"
        hint={
          goalText && !hasGoal
            ? goalProblem
            : 'Coins people give go straight to your wallet, even if you don’t reach the goal.'
        }
        keyboardType="number-pad"
        maxLength={9}
        value={goalText}
        onChangeText={(typed) => setGoalText(digitsOnly(typed))}
      />
      <ChipChoice
        label="Category"
        options={CAMPAIGN_CATEGORIES.map((value) => ({ value, label: value }))}
        value={category}
        onChange={(chosen) => setCategory(chosen === category ? null : chosen)}
      />
      <ChipChoice label="Runs for" options={durationsFor(campaign)} value={duration} onChange={setDuration} />
      <TextField
        multiline
        label="Story"
        placeholder="Tell people who it’s for, why it matters and how the coins will be used."
        maxLength={5000}
        value={story}
        onChangeText={setStory}
      />
      <Button
        icon={campaign ? 'checkmark' : 'flag-outline'}
        label={campaign ? 'Save changes' : 'Start campaign'}
        disabled={!hasTitle || !hasGoal || isUploading}
        busy={busy}
        onPress={save}
      />
    </Column>
  );
}
