/*
 * Draws the rows about membership: who makes admins, who sees the list, how many may join, and the
 * screens for adding people and for join requests. groupRights decides what appears: somebody who
 * is no admin gets at most the explanation of who makes admins, and an admin gets the rows that
 * fit a group or a channel. Rows read the state through useGroup, while every write goes through
 * the store with change or patchFeature, which brings the new value back into the same rows.
 */
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { type ConvFeatures, setMaxMembers } from '@/queries/chat/convFeatures';
import { setSelfTagsAllowed } from '@/queries/groups/memberTags';
import { change, closePrompt, openPage, patchFeature } from './groupActions';
import { groupRights } from './groupRights';
import { type GroupStore, useGroup, useGroupStore } from './groupStore';

type ListVisibility = ConvFeatures['member_list_visibility'];

/**
 * The short text is for the row and the long one for the sheet. The first entry is also the
 * fallback for a value that isn't listed here.
 */
const LISTS: [value: ListVisibility, short: string, label: string][] = [
  ['everyone', 'Everyone', 'Everyone'],
  ['admins_only', 'Admins only', 'Only the admins are shown'],
  ['hidden', 'Hidden', 'Hide the member list'],
];

function editCap(group: GroupStore) {
  const { max_members: cap } = group.getState().chat;
  const save = async (most: number | null) => {
    // Both a number and "No limit" (null) end here. The prompt stays open when the backend refuses
    // the new limit.
    if (await change(group, { max_members: most }, (id) => setMaxMembers(id, most))) closePrompt(group);
  };
  group.setState({
    prompt: {
      title: 'Maximum members',
      message: 'New members can’t join once the group has this many.',
      initialValue: cap?.toString(),
      placeholder: 'e.g. 200',
      maxLength: 6,
      onSubmit: (text) => {
        // Everything but digits is dropped, so "1,000" gives 1000. Text without digits becomes an
        // empty string, which parses to NaN.
        const most = Number.parseInt(text.replace(/[^0-9]/g, ''), 10);
        // NaN >= 1 is false, so a missing number and 0 both fall through to the alert.
        if (most >= 1) return save(most);
        showAlert('Enter a number', 'Type how many members the group can have.');
      },
      clearLabel: cap ? 'No limit' : undefined,
      // Null stands for no limit. The label for this choice is set only while there is a cap to
      // clear.
      onClear: () => save(null),
    },
  });
}

/** Who comes in, who is listed, and who decides about that. */
export function MemberSettings() {
  const { show } = useActionSheet();
  const store = useGroupStore();
  // The whole state is needed because groupRights takes it, not just chat. The store beside it
  // serves the handlers, which read and write it when they run.
  const group = useGroup((state) => state);
  const { chat } = group;
  const rights = groupRights(group);
  const isGroup = chat.type === 'group';

  const roles = (
    <Row
      icon="shield-checkmark-outline"
      title="Who makes admins"
      subtitle={
        rights.isOwner
          ? 'Only you can make or remove admins: use the ⋯ next to a member.'
          : rights.ownerPresent
            ? 'Only the owner can make or remove admins.'
            : 'The owner has left, so the admins look after this.'
      }
      value={rights.isOwner || rights.ownerPresent ? 'Owner only' : 'Admins'}
    />
  );
  // Whoever sees no list can't know whether the owner is still there.
  if (!rights.isAdmin) return rights.listHidden && !rights.ownerPresent ? null : <Section>{roles}</Section>;

  // The fallback affects the row alone: the sheet compares with the stored value itself, so for an
  // unlisted value the row says "Everyone" while no entry is marked.
  const list = LISTS.find(([value]) => value === chat.member_list_visibility) ?? LISTS[0]!;
  const chooseList = () =>
    show({
      title: 'Who sees the member list',
      message: 'Admins always see everyone.',
      actions: LISTS.map(([value, , label]) => ({
        label,
        icon: value === chat.member_list_visibility ? 'checkmark-circle' : 'ellipse-outline',
        onPress: () => patchFeature(store, { member_list_visibility: value }),
      })),
    });
  return (
    <Section>
      {isGroup && (
        <Row icon="person-add-outline" title="Add members" onPress={() => openPage(store, 'add-members')} />
      )}
      {roles}
      {chat.join_requires_approval && (
        <Row
          icon="hourglass-outline"
          title="Pending join requests"
          onPress={() => openPage(store, 'join-requests')}
        />
      )}
      {isGroup && (
        <Row
          icon="pricetag-outline"
          title="Members can set their own tag"
          subtitle="Hold a member to give them a tag"
          on={!!chat.member_tags_self}
          onChange={(on) => change(store, { member_tags_self: on }, (id) => setSelfTagsAllowed(id, on))}
        />
      )}
      {isGroup && <Row icon="eye-outline" title="Member list" value={list[1]} onPress={chooseList} />}
      {isGroup && (
        <Row
          icon="people-outline"
          title="Maximum members"
          value={chat.max_members?.toLocaleString() ?? 'No limit'}
          onPress={() => editCap(store)}
        />
      )}
      {!isGroup && (
        <Row
          icon="eye-outline"
          title="Subscriber count visible"
          on={chat.subscribers_visible}
          onChange={(on) => patchFeature(store, { subscribers_visible: on })}
        />
      )}
    </Section>
  );
}
