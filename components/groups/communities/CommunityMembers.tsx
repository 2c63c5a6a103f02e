/*
 * Lists the members of a community, a few at first and the rest on request, and lets its owner and
 * admins act on them. A tap on a row opens either the person's profile or a sheet of actions,
 * depending on who taps and on whom. Changes are not applied to the list locally: they are written
 * and then the community's loads are read again.
 */
import { useState } from 'react';
import { openPerson } from '@/components/people/profile/personLinks';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Pill } from '@/components/ui/display/Pill';
import { Loaded } from '@/components/ui/load/Loaded';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import {
  type CommunityMember,
  listMembersWithProfiles,
  removeCommunityMember,
  setCommunityMemberRole,
} from '@/queries/groups/communities';
import { PagePart, PartNote } from '../PagePart';
import { type Community, communityKey } from './community';

/**
 * With 8 members loaded there is no button; with 9, eight rows and the button appear.
 */
const MEMBER_PREVIEW_COUNT = 8;
/**
 * A plain member has null, so the row shows no pill and its spoken label is just the name. The
 * action sheet puts "Member" in its place.
 */
const ROLE_LABELS = { owner: 'Owner', admin: 'Admin', mod: 'Mod', member: null };

/** Who is in a community, with what its owner and admins may do about them. */
export function CommunityMembers({ community }: { community: Community }) {
  const { id, isOwner, memberCount } = community;
  const members = useLoad(communityKey(id, 'members'), () => listMembersWithProfiles(id));
  const [expanded, setExpanded] = useState(false);
  // The loaded list can be shorter than the community's own count. With 100 loaded of 250 the
  // button says "Show the first 100 members"; with 20 of 20 it says "Show all 20 members".
  const more = (listed: number) =>
    listed < memberCount ? `Show the first ${listed} members` : `Show all ${listed} members`;
  return (
    <PagePart title="Members">
      <Loaded load={members} failure="Could not load the members">
        {(all) => (
          <>
            {(expanded ? all : all.slice(0, MEMBER_PREVIEW_COUNT)).map((member) => (
              <MemberRow key={member.user_id} member={member} community={community} />
            ))}
            {all.length > MEMBER_PREVIEW_COUNT && (
              <Button
                kind="link"
                label={expanded ? 'Show fewer' : more(all.length)}
                onPress={() => setExpanded(!expanded)}
              />
            )}
            {isOwner && all.length > 1 && (
              <PartNote text="Tap someone to make them an admin. Admins post announcements and close proposals." />
            )}
          </>
        )}
      </Loaded>
    </PagePart>
  );
}

/**
 * A single member, with the rights worked out from the viewer's standing in the community and the
 * member's role.
 */
function MemberRow({ member, community }: { member: CommunityMember; community: Community }) {
  const { user_id: userId, role } = member;
  const { id, me, isOwner, isAdmin } = community;
  const { show } = useActionSheet();
  const { write } = useWrite();
  const name = personName(member.users, 'Member');
  const badge = ROLE_LABELS[role];
  // Uses the community's key without a part name, since the member count comes from the community
  // itself and not from this list.
  const reload = { reload: () => reloadAll(communityKey(id)) };

  // Switches between two roles: an admin becomes a member, and anyone else, a mod included,
  // becomes an admin.
  const changeRole = () =>
    write(
      'Could not change the role',
      () => setCommunityMemberRole(id, userId, role === 'admin' ? 'member' : 'admin'),
      {
        reload,
      },
    );
  // Nothing is written unless the question is confirmed.
  const remove = async () => {
    if (
      await confirmDestructive(`Remove ${name}?`, 'They can join again if the community is public.', 'Remove')
    )
      write('Could not remove', () => removeCommunityMember(id, userId), { reload });
  };
  const press = () => {
    // Nobody can act on themselves or on an owner. Beyond that, the owner may act on everyone,
    // while an admin may act on mods and members but not on another admin. When there is nothing
    // to do, the tap goes straight to the profile.
    const removable = userId !== me && role !== 'owner' && (isOwner || (isAdmin && role !== 'admin'));
    if (!removable) return openPerson(userId);
    // Changing roles is for the owner alone. For an admin that entry is false and is filtered out
    // before the sheet is shown.
    const actions: (ActionSheetAction | false)[] = [
      { label: 'View profile', icon: 'person-outline', onPress: () => openPerson(userId) },
      isOwner && {
        label: role === 'admin' ? 'Make member' : 'Make admin',
        icon: 'shield-outline',
        onPress: changeRole,
      },
      { label: 'Remove from community', icon: 'person-remove-outline', destructive: true, onPress: remove },
    ];
    show({ title: name, message: badge ?? 'Member', actions: actions.filter((action) => action !== false) });
  };

  return (
    <Row
      title={userId === me ? `${name} (you)` : name}
      subtitle={`Joined ${formatInboxTime(member.joined_at)}`}
      oneLine
      accessibilityLabel={[name, badge].filter(Boolean).join(', ')}
      leading={<Avatar url={member.users?.avatar_url} name={name} size={36} />}
      accessory={badge && <Pill label={badge} />}
      onPress={press}
    />
  );
}
