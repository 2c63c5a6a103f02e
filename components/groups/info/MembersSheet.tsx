/*
 * Shows the members of a group as a virtualised list, with the settings and a count above and a
 * note below when only part of the members is loaded. inOrder sorts the members with the owner's
 * id, and each row asks memberRights what the viewer may do with that person. Header, footer and
 * rows each subscribe to the group store themselves, so a change to the state reaches them without
 * props handed down from the sheet. The rows' actions all lead to openMemberActions, and a plain
 * press opens the person.
 */
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { openPerson } from '@/components/people/profile/personLinks';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Avatar } from '@/components/ui/Avatar';
import { IconButton } from '@/components/ui/IconButton';
import { MemberTag } from '@/components/ui/MemberTag';
import { Row } from '@/components/ui/Row';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import type { GroupMember } from '@/queries/groups/members';
import { countLabel, groupRights, inOrder, memberRights } from './groupRights';
import { useGroup, useGroupStore } from './groupStore';
import { MemberSettings } from './MemberSettings';
import { openMemberActions } from './memberActions';

/** Everybody in the group, with what I may do about them; above them who may come in and who sees the list. */
export function MembersSheet() {
  // The bottom inset is added to the list's padding so that the last row can scroll clear of the
  // system bar.
  const insets = useSafeAreaInsets();
  const members = useGroup((group) => group.members);
  const owner = useGroup((group) => group.chat.created_by);
  return (
    <FlatList
      data={inOrder(members, owner)}
      keyExtractor={(member) => member.user_id}
      ListHeaderComponent={<ListHeader />}
      ListFooterComponent={<ListFooter />}
      renderItem={({ item }) => <MemberRow member={item} />}
      contentContainerStyle={{ paddingBottom: insets.bottom + space.l }}
    />
  );
}

function ListHeader() {
  const colors = useSurfaceColors();
  const group = useGroup((state) => state);
  const { listHidden, countHidden } = groupRights(group);
  // The stored count can be lower than the number of members already loaded; taking the larger
  // keeps the heading from contradicting the rows. With a count of 3 and 5 loaded members it uses
  // 5.
  const count = Math.max(group.memberCount, group.members.length);
  return (
    <View style={styles.header}>
      <MemberSettings />
      {listHidden && (
        <Text style={[type.small, { color: colors.muted }]}>
          {group.chat.member_list_visibility === 'admins_only'
            ? 'For privacy, only the admins are listed.'
            : 'For privacy, the admins have hidden the member list.'}
        </Text>
      )}
      <Text accessibilityRole="header" style={[styles.count, { color: colors.muted }]}>
        {countHidden ? 'Subscribers' : countLabel(count, group.chat.type)}
      </Text>
    </View>
  );
}

/** Of very many people the backend hands out the first thousand. */
function ListFooter() {
  const colors = useSurfaceColors();
  const group = useGroup((state) => state);
  const shown = group.members.length;
  // The note makes sense only for an open list that is cut short: 1,000 loaded of 2,500 shows it,
  // 40 of 40 doesn't. With a hidden list the header already explains why people are absent.
  if (groupRights(group).listHidden || shown >= group.memberCount) return null;
  return (
    <Text style={[styles.more, { color: colors.muted }]}>The first {shown.toLocaleString()} are shown.</Text>
  );
}

function MemberRow({ member }: { member: GroupMember }) {
  const { show } = useActionSheet();
  const colors = useSurfaceColors();
  const store = useGroupStore();
  const group = useGroup((state) => state);
  const { user_id: id, users: person, role } = member;
  const isMe = id === group.me;
  // The second argument is the name to fall back on, as the joined person may have no name to
  // show.
  const name = personName(person, 'Member');
  // Undefined for somebody without a tag; spreading that into MemberTag passes no props, and the
  // button on my own row then says "Set your tag".
  const tag = group.tags[id];
  const rights = memberRights(group, member);
  // Ownership is tested first, so an owner whose role is also admin gets one badge, "Owner".
  const badge = id === group.chat.created_by ? 'Owner' : role === 'admin' ? 'Admin' : null;
  // Shared by the long press and the button at the end of the row. On my own row only the right to
  // tag enables them. On another's row any of the three rights enables the long press, but the
  // button appears only with the right to tag.
  const act = () => openMemberActions({ group: store, show }, member);
  return (
    <Row
      title={isMe ? `${name} (you)` : name}
      subtitle={person?.status_text || (person?.username ? `@${person.username}` : undefined)}
      oneLine
      leading={<Avatar url={person?.avatar_url} name={name} size={44} />}
      accessibilityLabel={[name, isMe && 'you', badge?.toLowerCase()].filter(Boolean).join(', ')}
      onPress={() => openPerson(id)}
      onLongPress={(isMe ? rights.tag : rights.tag || rights.role || rights.remove) ? act : undefined}
      accessory={
        <View style={styles.end}>
          <MemberTag {...tag} />
          {badge && <Text style={[styles.badge, { color: colors.accent }]}>{badge}</Text>}
        </View>
      }
      actions={
        rights.tag &&
        (isMe ? (
          <IconButton
            icon="pricetag-outline"
            size={20}
            label={tag ? 'Edit your tag' : 'Set your tag'}
            onPress={act}
          />
        ) : (
          <IconButton icon="ellipsis-horizontal" label={`Actions for ${name}`} onPress={act} />
        ))
      }
    />
  );
}

/**
 * The width limit on `end` holds tag and badge to half of their container, so a long tag can't
 * take all the room from the name.
 */
const styles = StyleSheet.create({
  header: { paddingHorizontal: space.l, gap: space.m, marginTop: -space.l },
  count: { ...type.label, marginTop: space.m, marginBottom: space.xs },
  more: { ...type.small, textAlign: 'center', padding: space.l },
  end: { flexDirection: 'row', alignItems: 'center', gap: space.s, maxWidth: '50%' },
  badge: { ...type.caption, fontWeight: '700' },
});
