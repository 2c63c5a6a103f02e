/*
 * Shows the top of the group page from the store: picture, name, size, a note on privacy and a row
 * of quick actions. `groupRights` decides what is offered, so admins get a picture that can be
 * changed and a pencil by the name, where others see the plain picture and name. What depends on
 * loaded data waits for `loaded`, while name and picture are drawn at once. Nothing here talks to
 * the backend itself: presses go to the functions of `groupActions` or set a flag in the store.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { ChatAvatar } from '@/components/ui/Avatar';
import { IconButton } from '@/components/ui/IconButton';
import { type QuickAction, QuickActions } from '@/components/ui/QuickActions';
import { radius, space, theme, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { applyMute, changePhoto, openInviteLink, openMuteMenu, openPage, rename } from './groupActions';
import { countLabel, groupRights } from './groupRights';
import { isMuted, nameOfGroup, useGroup, useGroupStore } from './groupStore';

/**
 * The edge of the picture, in points.
 */
const PICTURE = 88;

/** Picture, name and size of the group, and what members do most. */
export function GroupHeader() {
  const colors = useSurfaceColors();
  const store = useGroupStore();
  const group = useGroup((state) => state);
  // The size shown is the larger of `memberCount` and the length of `members`: with a count of 250
  // and 100 people listed it says 250, and with a count of 0 and 5 listed it says 5. Until
  // `loaded` is true it is left out, so that no starting value passes for the real size.
  const { chat, members, memberCount, loaded } = group;
  // Two separate limits: `listHidden` adds the note on privacy, `countHidden` takes away the size.
  // Either may hold without the other as far as this header is concerned.
  const { isAdmin, listHidden, countHidden } = groupRights(group);
  const name = nameOfGroup(group);
  const isChannel = chat.type === 'channel';
  return (
    <View style={styles.header}>
      <Picture isAdmin={isAdmin} />
      <View style={styles.line}>
        <Text accessibilityRole="header" style={[styles.name, { color: colors.text }]}>
          {name}
        </Text>
        {isAdmin && (
          <IconButton
            icon="pencil"
            size={18}
            label={isChannel ? 'Rename channel' : 'Rename group'}
            onPress={() => rename(store)}
          />
        )}
      </View>
      {loaded && !countHidden && (
        <Text style={[type.body, { color: colors.muted }]}>
          {countLabel(Math.max(memberCount, members.length), chat.type)}
        </Text>
      )}
      {listHidden && (
        <Text style={[styles.note, { color: colors.muted }]}>
          {chat.member_list_visibility === 'admins_only'
            ? 'For privacy, only the admins are listed'
            : 'For privacy, the admins have hidden the member list'}
        </Text>
      )}
      {loaded && <Actions />}
    </View>
  );
}

/**
 * The same avatar in two wrappings, depending on who looks at it.
 */
function Picture({ isAdmin }: { isAdmin: boolean }) {
  const { surface } = useTheme();
  const store = useGroupStore();
  const group = useGroup((state) => state);
  const name = nameOfGroup(group);
  const picture = <ChatAvatar type={group.chat.type ?? 'group'} url={group.chat.avatar_url} size={PICTURE} />;
  // An image with a label and no press, so that a screen reader doesn't announce a button that
  // does nothing.
  if (!isAdmin) {
    return (
      <View accessible accessibilityRole="image" accessibilityLabel={`${name} photo`}>
        {picture}
      </View>
    );
  }
  // Disabled during an upload, so a second picture can't be chosen before the first is through.
  // The hourglass in the badge stands for the same flag.
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Change photo"
      disabled={group.uploading}
      onPress={() => changePhoto(store)}
    >
      {picture}
      <View style={[styles.badge, { borderColor: surface }]}>
        <Ionicons name={group.uploading ? 'hourglass' : 'camera'} size={14} color={theme.white} />
      </View>
    </Pressable>
  );
}

/**
 * Builds the row of shortcuts from the rights and the mute state. It is rendered after loading, as
 * both come from the store.
 */
function Actions() {
  const { show } = useActionSheet();
  const store = useGroupStore();
  const group = useGroup((state) => state);
  const { isAdmin, addsMembers } = groupRights(group);
  // The store and the opener of the action sheet, bundled for those actions that show a menu. The
  // others get along with the store alone.
  const tools = { group: store, show };
  const muted = isMuted(group);

  // A missing right leaves `false` in the list, which keeps the order of the others readable in
  // one place. Adding goes by `addsMembers` and not by `isAdmin`, so it may be there without
  // "Invite".
  const actions: (QuickAction | false)[] = [
    addsMembers && {
      key: 'add',
      label: 'Add',
      icon: 'person-add-outline',
      accessibilityLabel: 'Add members',
      onPress: () => openPage(store, 'add-members'),
    },
    isAdmin && {
      key: 'invite',
      label: 'Invite',
      icon: 'link',
      accessibilityLabel: 'Invite link and QR code',
      onPress: () => openInviteLink(tools),
    },
    {
      key: 'mute',
      label: muted ? 'Unmute' : 'Mute',
      icon: muted ? 'notifications-off-outline' : 'notifications-outline',
      accessibilityLabel: muted ? 'Unmute notifications' : 'Mute notifications',
      // Unmuting needs no choice and is applied directly, with null for the time. Muting opens the
      // menu first.
      onPress: () => (muted ? applyMute(store, null) : openMuteMenu(tools)),
    },
    {
      key: 'search',
      label: 'Search',
      icon: 'search',
      accessibilityLabel: `Search this ${group.chat.type}`,
      // Only sets the flag. The sheet itself is rendered beside the page by `GroupSheets`, which
      // reads the same store.
      onPress: () => store.setState({ searching: true }),
    },
    {
      key: 'media',
      label: 'Media',
      icon: 'images-outline',
      accessibilityLabel: 'Shared media',
      onPress: () => openPage(store, 'shared-media'),
    },
  ];
  // The filter has to come last: `QuickActions` gets actions only, without the `false` of those
  // left out.
  return (
    <View style={styles.actions}>
      <QuickActions actions={actions.filter((action) => action !== false)} />
    </View>
  );
}

/**
 * `flexShrink` with `minWidth: 0` lets a long name wrap within its line instead of pushing the
 * pencil out. The badge sticks out of the picture by 2 on two sides.
 */
const styles = StyleSheet.create({
  header: { alignItems: 'center', gap: space.xs, paddingTop: space.s },
  badge: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 30,
    height: 30,
    borderRadius: radius.full,
    borderWidth: 2,
    backgroundColor: theme.purple,
    alignItems: 'center',
    justifyContent: 'center',
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s, marginTop: space.s, maxWidth: '100%' },
  name: { ...type.large, fontWeight: '700', textAlign: 'center', flexShrink: 1, minWidth: 0 },
  note: { ...type.small, textAlign: 'center' },
  actions: { width: '100%', marginTop: space.l },
});
