/*
 * Lists an organisation's members and invited people, and lets those who manage it invite,
 * promote, demote and remove. The rows come straight from the org prop and no copy is kept, so a
 * change shows up only through reload, which the parent supplies. Each change goes through write,
 * whose result decides whether the success steps follow. Every row has its own menu and its own
 * write.
 */
import { useState } from 'react';
import { openPerson } from '@/components/people/profile/personLinks';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Pill } from '@/components/ui/display/Pill';
import { useWrite } from '@/components/ui/load/useWrite';
import { COMPANY_WORDS, PeoplePicker } from '@/components/ui/pickers/PeoplePicker';
import { Row } from '@/components/ui/Row';
import { toast } from '@/components/ui/Toast';
import { confirmAction } from '@/lib/feedback/dialogs';
import { appLink } from '@/lib/navigation/links';
import { personName } from '@/lib/user/personName';
import { messageUser } from '@/queries/chat/messageUser';
import {
  inviteToOrg,
  type OrgMemberRow,
  removeOrgMember,
  setOrgMemberRole,
} from '@/queries/groups/organizations';
import type { UserBrief } from '@/queries/people/people';
import { PagePart } from '../PagePart';
import { asRole } from './activitySentence';
import type { Organization } from './organization';
import { ROLE_WORDS } from './orgParts';

/** A page draws all its rows, so a large organisation shows them a part at a time. */
const AT_A_TIME = 50;

interface Props {
  org: Organization;
  reload: () => Promise<unknown>;
}

/** Who is in an organisation or invited to it, with what its admins may do about them. */
export function OrgMembers({ org, reload }: Props) {
  const [picking, setPicking] = useState(false);
  // Grows by 50 with each tap: of 120 members it shows 50, then 100, then all, and the button goes
  // away.
  const [shown, setShown] = useState(AT_A_TIME);
  const { write } = useWrite();

  // The picker closes only after the invitations are stored, so a failure leaves it open. People
  // already invited are among org.members and so in excludeIds too, like the active ones.
  const invite = async (people: UserBrief[]) => {
    const ids = people.map(({ id }) => id);
    if (!(await write('Could not send the invitations', () => inviteToOrg(org.id, org.me, ids)))) return;
    setPicking(false);
    toast(
      `Invited ${ids.length === 1 ? personName(people[0], 'Member') : `${ids.length} people`}`,
      'success',
    );
    // Not awaited, as the messages below don't depend on the fresh list.
    reload();
    // The invitations stand also for who takes no messages from me.
    const text = `I've invited you to join ${org.name} on Vantiro. Open your invitations here: ${appLink('/orgs')}`;
    // One message per person, sent in the background. With allSettled a refused message neither
    // stops the others nor ends as an unhandled rejection.
    Promise.allSettled(ids.map((id) => messageUser(org.me, id, text)));
  };

  return (
    <PagePart
      title="Members"
      right={
        org.canManage && (
          <Button
            small
            kind="secondary"
            icon="person-add"
            label="Invite people"
            onPress={() => setPicking(true)}
          />
        )
      }
    >
      {org.members.slice(0, shown).map((member) => (
        <MemberRow key={member.user_id} member={member} org={org} reload={reload} />
      ))}
      {org.members.length > shown && (
        <Button kind="link" label="Show more" onPress={() => setShown(shown + AT_A_TIME)} />
      )}
      <PeoplePicker
        words={COMPANY_WORDS}
        visible={picking}
        title="Invite people"
        confirmLabel="Invite"
        excludeIds={org.members.map((member) => member.user_id)}
        onConfirm={invite}
        onClose={() => setPicking(false)}
      />
    </PagePart>
  );
}

function MemberRow({ member, org, reload }: Props & { member: OrgMemberRow }) {
  const { user_id: id, user, role } = member;
  const { show } = useActionSheet();
  const { write } = useWrite();
  const name = personName(user, 'Member');
  const isInvited = member.status === 'invited';
  // A pending invitation hides the role it was made for, and a plain member gets no badge at all,
  // as the expression is then false.
  const badge = isInvited ? 'Invited' : role !== 'member' && ROLE_WORDS[role];

  // Switches between admin and member; openMenu never offers it for the owner or for somebody
  // still invited. The finally reloads after a failure too, so the row shows what is really
  // stored, and the toast waits for that reload because finally waits for the promise it returns.
  const changeRole = async () => {
    const next = role === 'admin' ? 'member' : 'admin';
    if (await write('Could not change the role', () => setOrgMemberRole(org.id, id, next).finally(reload)))
      toast(`${name} is now ${asRole(next)}`, 'success');
  };
  // Cancelling an invitation and removing a member are the same removal underneath; only the
  // question differs.
  const remove = async () => {
    const question = isInvited
      ? {
          title: 'Cancel invitation?',
          message: `${name} won't be able to join unless you invite them again.`,
          action: 'Cancel invitation',
        }
      : { title: `Remove ${name}?`, message: `${name} will lose access to ${org.name}.`, action: 'Remove' };
    if (await confirmAction({ ...question, cancel: 'Keep', destructive: true }))
      write('Could not remove', () => removeOrgMember(org.id, id).finally(reload));
  };
  const openMenu = () => {
    // The owner's row offers nothing but the profile, even to somebody who manages the
    // organisation. My own row doesn't open this menu at all.
    const manages = org.canManage && role !== 'owner';
    // Entries that don't apply stand here as false, which keeps the order of the menu fixed. An
    // admin looking at an invited person gets the profile and "Cancel invitation", but no change
    // of role.
    const actions: (ActionSheetAction | false)[] = [
      { label: 'View profile', icon: 'person-outline', onPress: () => openPerson(id) },
      manages &&
        !isInvited && {
          label: role === 'admin' ? 'Make member' : 'Make admin',
          icon: 'shield-outline',
          onPress: changeRole,
        },
      manages && {
        label: isInvited ? 'Cancel invitation' : 'Remove from organisation',
        icon: 'person-remove-outline',
        destructive: true,
        onPress: remove,
      },
    ];
    // Takes out the false entries, as the sheet expects real actions.
    show({ title: name, actions: actions.filter((action) => action !== false) });
  };

  return (
    <Row
      title={id === org.me ? `${name} (you)` : name}
      subtitle={user?.username && `@${user.username}`}
      oneLine
      dimmed={isInvited}
      accessibilityLabel={[name, badge].filter(Boolean).join(', ')}
      leading={<Avatar url={user?.avatar_url} name={name} size={40} />}
      accessory={badge && <Pill label={badge} tone={isInvited ? 'muted' : 'accent'} />}
      onPress={id === org.me ? undefined : openMenu}
    />
  );
}
