/*
 * Shows one trip: its facts, the viewer's answer, a menu of actions and a choice of tabs. One load
 * reads the trip with its participants and turns them into a view, from which the header, the
 * facts and the tabs take their data. Saving an answer or an edit hands that load to `write` to be
 * read again, whereas deleting or leaving the trip goes back to the list.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { ChipChoice } from '@/components/ui/Chip';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { reloadAll } from '@/components/ui/load/loads';
import { ToolHeader, ToolPage } from '@/components/ui/load/ToolPage';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { ShareToChatSheet } from '@/components/ui/pickers/ChatPicker';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { useDraft } from '@/components/ui/useDraft';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import type { IconName } from '@/lib/look/icons';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { dotted } from '@/lib/text/words';
import { useMyUserId } from '@/lib/user/session';
import { sendText } from '@/queries/chat/messageUser';
import {
  deleteTrip,
  getTrip,
  listParticipants,
  removeParticipant,
  setRsvp,
  type TripRsvp,
  updateTrip,
} from '@/queries/everyday/trips';
import { ANSWERS } from './answers';
import { CostsTab } from './CostsTab';
import { PackingTab } from './PackingTab';
import { PeopleTab } from './PeopleTab';
import { PhotosTab } from './PhotosTab';
import { PlanTab } from './PlanTab';
import { TripInputs, tripDraft, tripFields } from './TripInputs';
import { type TripView, tripDays, tripShareText, viewOf } from './trips';

/**
 * Both queries start at once, and if either rejects the whole read fails. A trip that wasn't found
 * is passed on as it is, without building a view, because `viewOf` needs the organizer's id from
 * it.
 */
async function readTrip(id: string, me: string) {
  const [trip, participants] = await Promise.all([getTrip(id), listParticipants(id)]);
  return trip && viewOf(trip, participants, me);
}

/**
 * `as const` keeps each value a literal, and the type of the `tab` state is derived from these. A
 * tab added here can be chosen at once but stays blank until the screen also renders something for
 * it.
 */
const TABS = [
  { value: 'plan', label: 'Plan', icon: 'map-outline' },
  { value: 'packing', label: 'Packing', icon: 'briefcase-outline' },
  { value: 'costs', label: 'Costs', icon: 'wallet-outline' },
  { value: 'photos', label: 'Photos', icon: 'images-outline' },
  { value: 'people', label: 'People', icon: 'people-outline' },
] as const;

const MISSING = {
  icon: 'lock-closed-outline',
  title: 'Trip not available',
  body: "This trip was deleted, or you haven't been invited to it.",
} as const;

export function TripScreen({ id }: { id: string }) {
  const me = useMyUserId() ?? '';
  // Without a user id the view couldn't tell the organizer or find the viewer's answer, so the
  // load is off until there is one. The id is also part of the key, because the same trip gives a
  // different view to each person.
  const load = useLoad(['trip', id, 'facts', me], () => readTrip(id, me), { enabled: !!me });
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('plan');
  // The tabs load under the same beginning of a key.
  const refresh = () => Promise.all([reloadAll(['trip', id]), load.reload()]).then(([, worked]) => worked);

  function showTab(next: typeof tab) {
    setTab(next);
    // A tab's rows are read now, and must meet the people of now: a cost is split between those who go.
    load.reload();
  }

  // The plain header stands in while there is no view. Once there is one, `TripMenu` brings its
  // own header with the trip's title and the options button, so the two must not show together.
  return (
    <Screen>
      {!load.data && <ToolHeader title="Trip" />}
      <ToolPage load={load} onRefresh={refresh} failure="Could not load the trip" missing={MISSING}>
        {(view) => (
          <>
            <TripMenu view={view} reload={load} />
            <Facts view={view} reload={load} />
            <ChipChoice scroll options={TABS} value={tab} onChange={showTab} style={styles.tabs} />
            {tab === 'plan' && <PlanTab {...view} />}
            {tab === 'packing' && <PackingTab {...view} />}
            {tab === 'costs' && <CostsTab {...view} />}
            {tab === 'photos' && <PhotosTab {...view} />}
            {tab === 'people' && <PeopleTab {...view} reload={load} />}
          </>
        )}
      </ToolPage>
    </Screen>
  );
}

interface PartProps {
  view: TripView;
  /**
   * An object with a `reload` method, not the function itself, since `write` takes it in that
   * form. What the load holds doesn't matter here, hence `unknown`.
   */
  reload: Pick<Load<unknown>, 'reload'>;
}

/**
 * The chips show the answer from the view and keep no copy of their own, so a new answer appears
 * through the reload. The organizer gets no chips, because `viewOf` counts them as going whatever
 * is stored. The hint at the end follows `canEdit` and goes away with a yes or a maybe.
 */
function Facts({ view, reload }: PartProps) {
  const { trip, me, people, travellers, answer, isOrganizer, canEdit } = view;
  const { write } = useWrite();
  // Those who are invited or said no. With 5 people of whom 3 travel, the line counts 3 going and
  // 2 others; at 0 the second part is passed as `false` in place of a text.
  const others = people.length - travellers.length;
  return (
    <Card>
      {!!trip.destination && <Fact icon="location-outline" text={trip.destination} />}
      <Fact icon="calendar-outline" text={tripDays(trip)} />
      <Fact
        icon="people-outline"
        text={dotted(`${travellers.length} going`, others > 0 && `${others} invited or not going`)}
      />
      {!!trip.notes && <Words tone="muted">{trip.notes}</Words>}
      {!isOrganizer && (
        <ChipChoice<TripRsvp>
          label={answer === 'invited' ? 'You were invited. Are you going?' : 'Your answer'}
          options={ANSWERS}
          value={answer}
          onChange={(rsvp) =>
            write('Could not save your answer', () => setRsvp(trip.id, me, rsvp), { reload })
          }
          style={styles.answer}
        />
      )}
      {!canEdit && <Words kind="muted">Say you're going (or maybe) to add to the plan.</Words>}
    </Card>
  );
}

function Fact({ icon, text }: { icon: IconName; text: string }) {
  const colors = useSurfaceColors();
  return (
    <Line>
      <Ionicons name={icon} size={18} color={colors.accent} />
      <Words style={styles.fact}>{text}</Words>
    </Line>
  );
}

/** The header's button, and the sheets that it leads to. */
function TripMenu({ view, reload }: PartProps) {
  const { trip, me, isOrganizer } = view;
  const menu = useActionSheet();
  const { write } = useWrite();
  // One state serves both sheets, so they can't be open at the same time; null closes whichever is
  // showing.
  const [sheet, setSheet] = useState<'edit' | 'share' | null>(null);
  const close = () => setSheet(null);

  async function remove() {
    const sure = await confirmDestructive(
      'Delete this trip?',
      'The plan, packing list, costs and photos are removed for everyone.',
    );
    // The screen is left only after a confirmed delete that succeeded, so a failure keeps the user
    // on the trip. No load is handed to `write`, as there would be no trip left to read.
    if (sure && (await write('Could not delete', () => deleteTrip(trip.id)))) leave('/trips');
  }

  // Takes the viewer off the trip altogether, unlike answering "Can't go", which keeps them among
  // its people. As with deleting, the way back to the list is taken only once the write has
  // succeeded.
  async function quit() {
    const sure = await confirmDestructive(
      'Leave this trip?',
      'You will no longer see it. The organizer can invite you again.',
      'Leave',
    );
    if (sure && (await write('Could not leave', () => removeParticipant(trip.id, me)))) leave('/trips');
  }

  function showMenu() {
    // Entries that don't apply are `false` and are filtered out before the menu opens: the
    // organizer gets share, edit and delete, anybody else share and leave. Leaving would make no
    // sense for the organizer, whom `viewOf` lists as going even without a participant row.
    const actions: (ActionSheetAction | false)[] = [
      { label: 'Share to a chat', icon: 'share-outline', onPress: () => setSheet('share') },
      isOrganizer && { label: 'Edit trip', icon: 'create-outline', onPress: () => setSheet('edit') },
      isOrganizer && { label: 'Delete trip', icon: 'trash-outline', destructive: true, onPress: remove },
      !isOrganizer && { label: 'Leave trip', icon: 'exit-outline', destructive: true, onPress: quit },
    ];
    menu.show({ title: trip.title, actions: actions.filter((action) => action !== false) });
  }

  return (
    <>
      <ToolHeader
        title={trip.title}
        action={{ icon: 'ellipsis-vertical', label: 'Trip options', onPress: showMenu }}
      />
      <Sheet visible={sheet === 'edit'} onClose={close}>
        <TripForm view={view} reload={reload} onClose={close} />
      </Sheet>
      <ShareToChatSheet
        visible={sheet === 'share'}
        onClose={close}
        title="Share trip"
        preview={
          isOrganizer
            ? 'Only people on the trip can open it. Invite them from People.'
            : 'Only people on the trip can open it.'
        }
        subject={tripShareText(trip)}
        onSend={(chat, id) => sendText(chat, me, tripShareText(trip), id)}
      />
    </>
  );
}

function TripForm({ view: { trip }, reload, onClose }: PartProps & { onClose: () => void }) {
  const [draft, set] = useDraft(tripDraft(trip));
  const { write, busy } = useWrite();

  async function save() {
    // The sheet closes only after a successful write, so a failed save leaves the typed changes
    // open for another try. Reloading brings the new title and days to the header and the facts,
    // which read from the view and not from this draft.
    if (await write('Could not save', () => updateTrip(trip.id, tripFields(draft)), { reload })) onClose();
  }

  return (
    <SheetBody title="Edit trip" onClose={onClose} onSave={save} canSave={!!draft.title.trim()} busy={busy}>
      <TripInputs draft={draft} set={set} />
    </SheetBody>
  );
}

/**
 * The negative margin makes the row of tabs wider than its parent by `space.l` on either side, and
 * `flex` lets a long fact wrap in the room beside its icon.
 */
const styles = StyleSheet.create({
  tabs: { marginHorizontal: -space.l },
  fact: { flex: 1 },
  answer: { marginTop: space.s },
});
