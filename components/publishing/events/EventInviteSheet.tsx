/*
 * Lets somebody pick people from their chats and invite them to an event. Picking is local until
 * the button is pressed; then the invitations are recorded and the messages sent in one write. A
 * failed try leaves the sheet and the choice in place and remembers who was in it, so that a later
 * try can still message people whose invitation had already been recorded.
 */
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { SheetBody } from '@/components/ui/FormSheet';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { PersonRow } from '@/components/ui/pickers/PersonRow';
import { Sheet } from '@/components/ui/Sheet';
import { showAlert } from '@/lib/feedback/alerts';
import { success, tap } from '@/lib/feedback/haptics';
import { useMyUserId } from '@/lib/user/session';
import { sendMessage } from '@/queries/chat/messages';
import {
  type EventInviteCandidate,
  type EventRow,
  inviteToEvent,
  listInviteCandidates,
} from '@/queries/publishing/events';
import { inviteSummary, inviteText } from './eventWords';

/**
 * A status that isn't listed here gives undefined, and so no note on the person's row.
 */
const INVITE_STATUS_LABELS: Record<string, string> = {
  pending: 'Invited',
  accepted: 'Going',
  declined: "Can't go",
  responded: 'Already answered',
};

/** Why somebody can't be picked. */
const noteOf = ({ status, can_invite }: EventInviteCandidate) =>
  status ? INVITE_STATUS_LABELS[status] : can_invite ? undefined : "Doesn't take invites from you";

/**
 * The backend records the invitations, and each person is then told in a message from the inviter.
 * `unanswered` are the people of earlier tries, which may have arrived without anybody being told.
 */
async function invite(event: EventRow, me: string, userIds: string[], unanswered: string[]) {
  // Say a try records Ann's invitation but its answer is lost. The next try reports her as
  // "already", which would skip her message, so for people of failed tries that result is turned
  // back into "invited".
  const outcomes = (await inviteToEvent(event.id, userIds)).map((outcome) =>
    outcome.result === 'already' && unanswered.includes(outcome.user_id)
      ? { ...outcome, result: 'invited' }
      : outcome,
  );
  const text = inviteText(event);
  // Keeps the chats of newly invited people; an empty array vanishes in flatMap, which drops the
  // other results and those without a conversation.
  const chats = outcomes.flatMap(
    ({ result, conversation_id }) => (result === 'invited' && conversation_id) || [],
  );
  // A message that fails takes nothing back: the invitation stands on their events screen.
  await Promise.allSettled(chats.map((chat) => sendMessage(chat, me, text)));
  // These are the adjusted outcomes, so the summary also counts people from earlier tries as
  // invited.
  return outcomes;
}

interface Props {
  event: EventRow;
  onClose: () => void;
}

export function EventInviteSheet({ visible, ...picker }: Props & { visible: boolean }) {
  return (
    <Sheet visible={visible} onClose={picker.onClose}>
      <InvitePicker {...picker} />
    </Sheet>
  );
}

function InvitePicker({ event, onClose }: Props) {
  const me = useMyUserId()!;
  const { write, busy } = useWrite();
  const [picked, setPicked] = useState<string[]>([]);
  // Grows with each failed send and is not cleared by a change of choice, since a person taken off
  // the list may be picked again.
  const [unanswered, setUnanswered] = useState<string[]>([]);
  const candidates = useLoadOnce(['event-candidates', event.id], () => listInviteCandidates(event.id));

  // Adds a person or takes them out again, always as a new array so the rows are redrawn.
  function toggle(id: string) {
    tap();
    setPicked((all) => (all.includes(id) ? all.filter((other) => other !== id) : [...all, id]));
  }

  // Success closes the sheet before the summary is shown, and an empty summary shows no alert.
  async function send() {
    // The outcomes come wrapped in an object with a value, so a falsy result here means the write
    // failed and not that the list was empty.
    const sent = await write("Couldn't send invites", () => invite(event, me, picked, unanswered));
    if (!sent) return setUnanswered([...unanswered, ...picked]);
    success();
    onClose();
    const summary = inviteSummary(sent.value);
    if (summary) showAlert('Invites', summary);
  }

  // Disabled until somebody is picked, so send never starts with an empty list.
  const button = (
    <Button
      label={picked.length ? `Invite ${picked.length}` : 'Invite'}
      busyLabel="Sending…"
      busy={busy}
      disabled={!picked.length}
      onPress={send}
    />
  );
  return (
    <SheetBody
      title="Invite to event"
      subtitle="People you chat with one-to-one"
      padded={false}
      footer={button}
      onClose={onClose}
    >
      <Loaded load={candidates} failure="Could not load your chats">
        {(people) =>
          people.length ? (
            people.map((person) => (
              <PersonRow
                key={person.id}
                person={person}
                note={noteOf(person)}
                picked={picked.includes(person.id)}
                onPress={() => toggle(person.id)}
              />
            ))
          ) : (
            <EmptyState
              icon="chatbubbles-outline"
              title="Start a one-to-one chat with someone to invite them."
            />
          )
        }
      </Loaded>
    </SheetBody>
  );
}
