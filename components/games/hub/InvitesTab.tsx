import { router } from 'expo-router';
import { openPerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { IconButton } from '@/components/ui/IconButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction, errText } from '@/lib/feedback/dialogs';
import { dotted } from '@/lib/text/words';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { getOrCreateDM } from '@/queries/chat/conversations';
import { cancelInvite, type GameInvite, respondToInvite } from '@/queries/games/invites';
import type { HubProps } from './useHub';

/**
 * Both lists are read from the hub and not copied into state, so a change to the hub redraws them.
 */
export function InvitesTab({ hub: { incoming, sent }, load }: HubProps) {
  const { write } = useWrite();

  /** Ends an invite. The other side may have done so first: then the lists are read again. */
  async function end(id: string, failure: string, work: () => PromiseLike<unknown>) {
    // `work` is a function, so the request starts inside `write` and not before it.
    const ended = await write(failure, work, { key: id, reload: load });
    const without = (invites: GameInvite[]) => invites.filter((invite) => invite.id !== id);
    // Filters both lists, so the caller need not say which one holds the invite; a list without
    // that id keeps its contents. The updater builds a new hub object from the current one and
    // leaves the rest of it as it was.
    if (ended) load.change((hub) => ({ ...hub, incoming: without(hub.incoming), sent: without(hub.sent) }));
    // Passed on so that `answer` can tell whether to go on to the chat.
    return ended;
  }

  // The invite is answered first and the chat comes after. If the answer fails, no chat is made; a
  // decline ends once the invite is gone.
  async function answer({ id, from_user, sender }: GameInvite, accept: boolean) {
    if (!(await end(id, 'Could not answer', () => respondToInvite(id, accept)))) return;
    if (!accept) return;
    // The card for this invite may have left the screen by now, so the rest works from the values
    // taken out of the invite at the start.
    const chat = await getOrCreateDM(from_user);
    // The invite is already accepted at this point and is not rolled back. That is why the alert
    // is titled “Accepted” even though no chat could be opened.
    if (!chat.id) return showAlert('Accepted', errText(chat.error, 'Message them to set up the game.'));
    const params = { id: chat.id, title: personName(sender, 'Chat'), otherUserId: from_user };
    router.push({ pathname: '/(app)/chat/[id]', params });
  }

  async function cancel(id: string) {
    // The button that backs out says “Keep”, because “Cancel” would be unclear in a question about
    // cancelling.
    const question = {
      title: 'Cancel this invite?',
      action: 'Cancel invite',
      cancel: 'Keep',
      destructive: true,
    };
    if (await confirmAction(question)) await end(id, 'Could not cancel', () => cancelInvite(id));
  }

  // Shown only when both lists are empty; with one of them filled, the other just leaves out its
  // heading.
  if (!incoming.length && !sent.length) {
    return (
      <EmptyState
        icon="mail-open-outline"
        title="No invites"
        body="Open one of your games and invite a friend to play. They get a message too."
      />
    );
  }
  // The first heading drops its top margin because it opens the page. If only sent invites exist,
  // their heading keeps the normal margin.
  return (
    <>
      {incoming.length > 0 && <SectionLabel style={{ marginTop: 0 }}>FOR YOU</SectionLabel>}
      {incoming.map((invite) => (
        <Incoming key={invite.id} invite={invite} onAnswer={(accept) => answer(invite, accept)} />
      ))}
      {sent.length > 0 && <SectionLabel>SENT BY YOU</SectionLabel>}
      {sent.map(({ id, recipient, game, created_at }) => (
        <Card key={id} padded={false}>
          <Row
            title={personName(recipient)}
            subtitle={dotted(game?.name, 'waiting', formatInboxTime(created_at))}
            oneLine
            leading={<Avatar url={recipient?.avatar_url} name={personName(recipient)} size={42} />}
            actions={
              <IconButton icon="close-circle-outline" label="Cancel invite" onPress={() => cancel(id)} />
            }
          />
        </Card>
      ))}
    </>
  );
}

/**
 * One received invite as a card. Pressing the card opens the sender, while the two footer buttons
 * report true or false through `onAnswer`; the write itself is left to the parent.
 */
function Incoming({ invite, onAnswer }: { invite: GameInvite; onAnswer: (accept: boolean) => unknown }) {
  // The name is used for the avatar and the sentence. If the game is missing, the sentence becomes
  // “Ana wants to play ” and `trim` removes the space left at its end.
  const name = personName(invite.sender);
  return (
    <Card
      row
      onPress={() => openPerson(invite.from_user)}
      footer={
        <>
          <Button label="Decline" kind="cancel" onPress={() => onAnswer(false)} />
          <Button label="Accept and message" onPress={() => onAnswer(true)} style={{ flex: 1 }} />
        </>
      }
    >
      <Avatar url={invite.sender?.avatar_url} name={name} size={42} />
      <Column gap="xs" grow>
        <Words kind="title">{`${name} wants to play ${invite.game?.name ?? ''}`.trim()}</Words>
        <Words kind="caption">{formatInboxTime(invite.created_at)}</Words>
        {!!invite.message && <Words>{invite.message}</Words>}
      </Column>
    </Card>
  );
}
