/*
 * Offers the parts of a group as grids of tiles: one for everybody, and one with settings for
 * admins. A tile leads either to a sheet, by setting `category` in the store, or to a page of its
 * own, and the notifications open a menu. The status under a label is worked out from the store at
 * each render, so it follows a change made in a sheet. `CATEGORIES` is shared with the sheets,
 * which gives a tile and the sheet behind it the same icon and colour.
 */
import { StyleSheet, Text, View } from 'react-native';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { disappearingLabel } from '@/lib/chat/disappearing';
import type { IconName } from '@/lib/look/icons';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { DEFAULT_CONV_FEATURES } from '@/queries/chat/convFeatures';
import type { GroupChat } from '@/queries/groups/groupInfo';
import { CategoryGrid, type GridTile } from './CategoryGrid';
import { type GroupPage, openMuteMenu, openPage } from './groupActions';
import { groupRights } from './groupRights';
import { type GroupCategory, isMuted, useGroup, useGroupStore } from './groupStore';
import { slowModeLabel } from './PermissionSettings';

/**
 * Has an entry for every category, which the `Record` type enforces. The titles are those of a
 * group; for channels, go through `titleOf`.
 */
export const CATEGORIES: Record<GroupCategory, { title: string; icon: IconName; color: string }> = {
  members: { title: 'Members', icon: 'people', color: '#2563EB' },
  invites: { title: 'Invites', icon: 'link', color: '#0D9488' },
  permissions: { title: 'Permissions', icon: 'key', color: '#EA580C' },
  moderation: { title: 'Moderation', icon: 'shield-half', color: '#DC2626' },
  messages: { title: 'Messages', icon: 'chatbubbles', color: '#7C3AED' },
  look: { title: 'Look', icon: 'color-palette', color: '#DB2777' },
};

/**
 * Only the members are called something else in a channel. The chat's `type` is renamed to `kind`,
 * as `type` is the imported text style here.
 */
export const titleOf = (category: GroupCategory, { type: kind }: GroupChat): string =>
  category === 'members' && kind === 'channel' ? 'Subscribers' : CATEGORIES[category].title;

/**
 * Picks the one limit worth a tile's single line of status, the strictest first.
 */
function permissionStatus(chat: GroupChat): string | null {
  // `admins_only_post` counts in groups only, while `announce_only` counts everywhere. With either
  // in force, slow mode isn't mentioned: an `announce_only` chat with 30 seconds of slow mode says
  // "Admins post".
  if (chat.announce_only || (chat.type === 'group' && chat.admins_only_post)) return 'Admins post';
  // 0 seconds means that slow mode is off, and null leaves the status out.
  return chat.slow_mode_seconds > 0 ? `Slow ${slowModeLabel(chat.slow_mode_seconds)}` : null;
}

/**
 * One of the three is enough. Colour and picture count as soon as they are set, but the radius has
 * to be compared with its default, as having a value says nothing yet.
 */
const hasOwnLook = ({ theme_color, background_image_url, bubble_radius }: GroupChat) =>
  !!theme_color || !!background_image_url || bubble_radius !== DEFAULT_CONV_FEATURES.bubble_radius;

/** The ways to what is in a group, and for its admins to its settings. */
export function GroupTiles() {
  const { show } = useActionSheet();
  const store = useGroupStore();
  const group = useGroup((state) => state);
  const { chat } = group;
  const { isAdmin } = groupRights(group);
  const isChannel = chat.type === 'channel';

  // Makes a tile that opens a sheet. The spread brings icon and colour; the label is taken from
  // `titleOf` instead of the spread's title, so that channels get their own word.
  const sheet = (category: GroupCategory, status: string | null, hint: string): GridTile => ({
    ...CATEGORIES[category],
    id: category,
    label: titleOf(category, chat),
    status,
    hint,
    // Opens the sheet by naming its category; `GroupSheets` reads the same field and does the
    // rest.
    onPress: () => store.setState({ category }),
  });
  // Makes a tile that leads to a page. The route doubles as the tile's id, so a route may appear
  // only once in a grid. Such tiles have no status.
  const page = (route: GroupPage, label: string, icon: IconName, color: string, hint: string): GridTile => ({
    id: route,
    label,
    icon,
    color,
    hint,
    onPress: () => openPage(store, route),
  });
  // The larger of the two, as in the header, so both show the same number. It is withheld below
  // when `countHidden` is set.
  const count = Math.max(group.memberCount, group.members.length);

  return (
    <>
      <Part title={isChannel ? 'In this channel' : 'In this group'}>
        {[
          sheet(
            'members',
            groupRights(group).countHidden ? null : count.toLocaleString(),
            isChannel ? 'Shows the subscribers' : 'Shows the members and their roles',
          ),
          page('pinned-messages', 'Pinned messages', 'pin', '#F59E0B', 'Opens the pinned messages'),
          page('wiki/group', 'Wiki', 'book', '#16A34A', 'Opens the shared wiki pages'),
          {
            id: 'notifications',
            label: 'Notifications',
            icon: 'notifications',
            color: '#EF4444',
            status: isMuted(group) ? 'Muted' : 'On',
            hint: 'Mute or unmute this chat',
            // Opens the menu whether the chat is muted or not, unlike the quick action in the
            // header, which unmutes directly.
            onPress: () => openMuteMenu({ group: store, show }),
          },
        ]}
      </Part>
      {isAdmin && (
        <Part title="Settings">
          {[
            sheet(
              'invites',
              group.inviteToken ? 'Link on' : 'No link',
              'Invite link, QR code and who can join',
            ),
            sheet(
              'permissions',
              permissionStatus(chat),
              isChannel ? 'Who can post' : 'Who can post, add members and pin',
            ),
            sheet('moderation', chat.restrict_saving ? 'On' : 'Off', 'Protect content'),
            sheet(
              'messages',
              chat.disappearing_after_seconds ? disappearingLabel(chat.disappearing_after_seconds) : null,
              'Timer, welcome message and rules',
            ),
            sheet('look', hasOwnLook(chat) ? 'Custom' : 'Default', 'Theme colour, background and bubbles'),
            page('group-stats', 'Statistics', 'stats-chart', '#0EA5E9', 'Opens the statistics'),
            page(
              'audit-log',
              'Recent actions',
              'time',
              '#475569',
              'Shows who joined, left, was removed and what admins changed',
            ),
          ]}
        </Part>
      )}
    </>
  );
}

/**
 * Its children are plain tile objects in an array, not elements. They are passed on as data and
 * become elements in `CategoryGrid`.
 */
function Part({ title, children }: { title: string; children: GridTile[] }) {
  const colors = useSurfaceColors();
  return (
    <View style={styles.part}>
      <Text accessibilityRole="header" style={[styles.title, { color: colors.muted }]}>
        {title}
      </Text>
      <CategoryGrid tiles={children} />
    </View>
  );
}

/**
 * `title` has a side margin of its own, while the grid below it uses the full width.
 */
const styles = StyleSheet.create({
  part: { marginTop: space.xl, gap: space.m },
  title: { ...type.label, marginHorizontal: space.l },
});
