/*
 * Lists the people on a trip with their answers, and lets the organizer invite more or remove
 * some. The people come in as a prop, so this tab changes nothing locally: after an invitation or
 * a removal it asks for a new read through the reload it was given. Inviting runs from the picker
 * to the write, and then to an optional chat message for those just invited.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { IconButton } from '@/components/ui/IconButton';
import type { Load } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { PeoplePicker } from '@/components/ui/pickers/PeoplePicker';
import { Row } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction, confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import { messageUser } from '@/queries/chat/messageUser';
import {
  inviteToTrip,
  removeParticipant,
  type TripParticipantRow,
  type TripRow,
  type TripRsvp,
} from '@/queries/everyday/trips';
import type { UserBrief } from '@/queries/people/people';
import { answerLabel } from './answers';
import { invitationText, type TripView } from './trips';

/**
 * Sort rank of each answer, lowest first. The Record type demands a rank for every TripRsvp,
 * because a missing one would turn the subtraction in the sort into NaN.
 */
const RSVP_ORDER: Record<TripRsvp, number> = { yes: 0, maybe: 1, invited: 2, no: 3 };

/**
 * Runs after the invitation is stored, so declining the message, or failing to send it, leaves the
 * invitation in place.
 */
async function offerToTell(trip: TripRow, me: string, invited: UserBrief[]) {
  const wanted = await confirmAction({
    title:
      invited.length === 1
        ? `${personName(invited[0], 'someone')} is invited`
        : `${invited.length} people invited`,
    message: 'They can see the trip in their Trips list. Send them a message about it too?',
    action: 'Send message',
    cancel: 'Not now',
  });
  if (!wanted) return;
  let hasFailed = false;
  // Messages go out one after another, and an error returned for one does not stop the rest.
  // Failures are only remembered, so three failed messages still give a single alert.
  for (const { id } of invited) if ((await messageUser(me, id, invitationText(trip))).error) hasFailed = true;
  if (hasFailed)
    showAlert('Some messages were not sent', 'They can still find the trip in their Trips list.');
}

export function PeopleTab({
  trip,
  me,
  people,
  isOrganizer,
  reload,
}: TripView & { reload: Pick<Load<unknown>, 'reload'> }) {
  const router = useRouter();
  const colors = useSurfaceColors();
  const { write } = useWrite();
  const [picking, setPicking] = useState(false);
  // The organizer comes first and goes, so stays first.
  const ordered = [...people].sort((a, b) => RSVP_ORDER[a.rsvp] - RSVP_ORDER[b.rsvp]);

  async function invite(picked: UserBrief[]) {
    const ids = picked.map(({ id }) => id);
    // A failed write ends here with the picker still open, and no message is offered for an
    // invitation that was not stored.
    if (!(await write('Could not invite', () => inviteToTrip(trip.id, me, ids), { reload }))) return;
    setPicking(false);
    // Not awaited, so invite finishes without waiting for the question or the messages.
    offerToTell(trip, me, picked);
  }

  async function remove({ user_id, user }: TripParticipantRow) {
    const title = `Remove ${personName(user, 'this person')} from the trip?`;
    if (!(await confirmDestructive(title, 'They will no longer see it.', 'Remove'))) return;
    await write('Could not remove', () => removeParticipant(trip.id, user_id), { key: user_id });
    // The result of the write is not looked at, so the list is read again after a failed removal
    // too and shows who is really on the trip.
    reload.reload();
  }

  function row(person: TripParticipantRow) {
    const { user_id: id, user, rsvp } = person;
    const organizes = id === trip.organizer_id;
    const name = id === me ? 'You' : personName(user, 'Member');
    return (
      <Row
        key={id}
        oneLine
        leading={<Avatar url={user?.avatar_url} name={personName(user, '')} size={40} />}
        title={name}
        subtitle={organizes ? 'Organizer' : answerLabel(rsvp)}
        subtitleColor={organizes ? colors.accent : undefined}
        accessibilityLabel={`${name}, ${organizes ? 'organizer' : answerLabel(rsvp)}`}
        accessory={null}
        onPress={id === me ? undefined : () => router.push(`/user/${id}`)}
        actions={
          isOrganizer &&
          !organizes && (
            <IconButton
              icon="person-remove-outline"
              size={20}
              label={`Remove ${name}`}
              onPress={() => remove(person)}
            />
          )
        }
      />
    );
  }

  // The picker leaves out everyone in people whatever their answer, so somebody who said no is not
  // offered again while still listed.
  return (
    <>
      {isOrganizer && (
        <Button icon="person-add-outline" label="Invite friends" onPress={() => setPicking(true)} />
      )}
      <SectionLabel style={{ marginBottom: 0 }}>{countOf(people.length, 'person', 'people')}</SectionLabel>
      <Card padded={false}>{ordered.map(row)}</Card>
      <PeoplePicker
        visible={picking}
        onClose={() => setPicking(false)}
        title="Invite friends"
        confirmLabel="Invite"
        hint="Search for someone to invite."
        excludeIds={people.map(({ user_id }) => user_id)}
        onConfirm={invite}
      />
    </>
  );
}
