/*
 * Lists the user's trips in sections and starts new ones. The loaded trips are grouped by
 * `tripSections` and flattened into one list, in which a string is a section's title and an object
 * is a trip; `row` chooses what to draw by that difference. Invitations can be answered in place,
 * which reloads the list, and a newly created trip is opened at once.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { Screen } from '@/components/ui/Screen';
import { useDraft } from '@/components/ui/useDraft';
import { space } from '@/lib/look/theme';
import { dotted } from '@/lib/text/words';
import { dayKey } from '@/lib/time/days';
import { useMyUserId } from '@/lib/user/session';
import { createTrip, listMyTrips, type MyTrip, setRsvp, type TripRsvp } from '@/queries/everyday/trips';
import { ANSWERS, answerLabel } from './answers';
import { TripInputs, tripDraft, tripFields } from './TripInputs';
import { tripBadge, tripDays, tripSections } from './trips';

export function TripsScreen() {
  const me = useMyUserId() ?? '';
  const router = useRouter();
  const trips = useLoad(['trips', me], () => listMyTrips(me), { enabled: !!me });
  const { write, busy } = useWrite();
  const [creating, setCreating] = useState(false);
  // Worked out once per render and given to both the sections and the badges, so that the two
  // can't disagree about the day around midnight.
  const today = dayKey();
  const open = (id: string) => router.push(`/trips/${id}`);
  // The list has to be read again after an answer, because any of the three moves the trip out of
  // Invitations and into Upcoming or Past trips.
  const answer = (trip: MyTrip, rsvp: TripRsvp) =>
    write('Could not save your answer', () => setRsvp(trip.id, me, rsvp), { key: trip.id, reload: trips });

  // Gets the items one by one, e.g. 'Invitations', a trip, 'Upcoming', a trip, a trip. The check
  // for a string must come first, since the rest reads fields of a trip.
  function row(item: MyTrip | string) {
    if (typeof item === 'string') return <SectionLabel style={styles.label}>{item}</SectionLabel>;
    // The same `busy` goes to every invitation, so while an answer is being saved the buttons of
    // the others are disabled too.
    if (item.my_rsvp === 'invited')
      return (
        <Invitation
          trip={item}
          disabled={busy}
          onOpen={() => open(item.id)}
          onAnswer={(rsvp) => answer(item, rsvp)}
        />
      );
    return (
      <TripCard
        trip={item}
        badge={tripBadge(item, today)}
        isMine={item.organizer_id === me}
        onOpen={() => open(item.id)}
      />
    );
  }

  // Titles serve as keys next to the trips' ids, which works because each section has a title of
  // its own. `getItemType` tells the list which rows are titles and which are trips, as the two
  // are laid out differently.
  return (
    <Screen>
      <ToolHeader action={{ icon: 'add', label: 'Plan a trip', onPress: () => setCreating(true) }} />
      <LoadedList
        load={trips}
        failure="Could not load trips"
        spaced
        rows={(all) => tripSections(all, today).flatMap((section) => [section.title, ...section.trips])}
        keyOf={(item) => (typeof item === 'string' ? item : item.id)}
        getItemType={(item) => typeof item}
        row={row}
        empty={{
          icon: 'airplane-outline',
          title: 'No trips yet',
          body: 'Plan a trip, invite friends, and keep the route, packing list, costs and photos in one place.',
          action: 'Plan a trip',
          onAction: () => setCreating(true),
        }}
      />
      <NewTripSheet me={me} visible={creating} onClose={() => setCreating(false)} onCreated={open} />
    </Screen>
  );
}

/**
 * Pressing the card opens the trip, while the buttons in its footer answer without leaving the
 * list. They are built from `ANSWERS`, so a change there reaches both this card and the chips on
 * the trip's own screen.
 */
function Invitation(props: {
  trip: MyTrip;
  disabled: boolean;
  onOpen: () => void;
  /**
   * `unknown` lets the parent return the promise of its write, which nobody waits for here.
   */
  onAnswer: (rsvp: TripRsvp) => unknown;
}) {
  const { trip, disabled, onOpen, onAnswer } = props;
  return (
    <Card
      onPress={onOpen}
      footer={ANSWERS.map(({ value, label }) => (
        <Button
          key={value}
          small
          label={label}
          kind={value === 'yes' ? 'primary' : 'secondary'}
          disabled={disabled}
          onPress={() => onAnswer(value)}
          style={styles.answer}
        />
      ))}
    >
      <Words kind="title">{trip.title}</Words>
      <Words kind="muted" numberOfLines={1}>
        {dotted(trip.destination, tripDays(trip))}
      </Words>
    </Card>
  );
}

function TripCard({
  trip,
  badge,
  isMine,
  onOpen,
}: {
  trip: MyTrip;
  /**
   * Null shows no pill. The tone depends on the exact text 'Now', so rewording it in `tripBadge`
   * would turn that pill from the success tone to the accent.
   */
  badge: string | null;
  isMine: boolean;
  onOpen: () => void;
}) {
  // `answerLabel` would give "Can't go" for a no, so the status is worded separately here. An open
  // invitation doesn't reach this card, as `row` draws it differently. For the organizer the
  // status is replaced by 'Organizer'.
  const status = trip.my_rsvp === 'no' ? 'Not going' : answerLabel(trip.my_rsvp);
  return (
    <Card row label={`${trip.title}, ${tripDays(trip)}`} onPress={onOpen}>
      <Cover icon="airplane" size={44} />
      <Column gap="xs" grow>
        <Words kind="title" numberOfLines={1}>
          {trip.title}
        </Words>
        {!!trip.destination && (
          <Words kind="muted" numberOfLines={1}>
            {trip.destination}
          </Words>
        )}
        <Words kind="muted">{tripDays(trip)}</Words>
      </Column>
      <Column gap="xs" style={styles.end}>
        {!!badge && <Pill label={badge} tone={badge === 'Now' ? 'success' : 'accent'} />}
        <Words kind="caption">{isMine ? 'Organizer' : status}</Words>
      </Column>
    </Card>
  );
}

function NewTripSheet(props: {
  me: string;
  visible: boolean;
  onClose: () => void;
  onCreated: (id: string) => void;
}) {
  const { me, visible, onClose, onCreated } = props;
  const [draft, set] = useDraft(tripDraft());
  const { write, busy } = useWrite();
  const withId = useNewId();

  // A failed write gives nothing back, and the function ends there with the sheet still open and
  // the draft intact. After a success `made` wraps the result, and its `value` is the id of the
  // trip to open.
  async function create() {
    const made = await write('Could not create the trip', () =>
      withId(draft, (id) => createTrip(me, tripFields(draft), id)),
    );
    if (!made) return;
    // Closing comes before opening the trip, so that coming back finds the list and not the form.
    onClose();
    // This component stays mounted while its sheet is hidden, so without this the next new trip
    // would begin with the fields of the last one.
    set(tripDraft());
    onCreated(made.value);
  }

  return (
    <FormSheet
      visible={visible}
      title="Plan a trip"
      onClose={onClose}
      onSave={create}
      saveLabel="Create trip"
      canSave={!!draft.title.trim()}
      busy={busy}
    >
      <TripInputs draft={draft} set={set} isNew />
      <Words kind="muted">You can invite friends once the trip is created.</Words>
    </FormSheet>
  );
}

const styles = StyleSheet.create({
  label: { marginTop: space.xs, marginBottom: 0 },
  answer: { flex: 1 },
  end: { alignItems: 'flex-end' },
});
