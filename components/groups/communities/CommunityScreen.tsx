/*
 * Shows one community, chosen by the id in the route: a head with its picture, name and Join or
 * Leave button, then its parts. The community is loaded once here and passed down, so the parts
 * share one view of who the user is in it. Each load is keyed under the community, and pulling to
 * refresh, joining and leaving a public one ask for a reload by that key. Leaving a private one
 * closes the page instead.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { VerifiedBadge } from '@/components/ui/Badges';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { Screen } from '@/components/ui/Screen';
import { light } from '@/lib/feedback/haptics';
import { radius, space, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { countOf } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { joinCommunity, leaveCommunity } from '@/queries/groups/communities';
import { ProposalsPart } from '../proposals/ProposalsPart';
import { Announcements } from './Announcements';
import { CommunityMembers } from './CommunityMembers';
import { type Community, communityKey, readCommunity } from './community';
import { LinkedChats } from './LinkedChats';

/** One community: its chats, announcements, proposals and members. */
export function CommunityScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const me = useMyUserId() ?? '';
  // Waits for a user id, because what is read also depends on who is looking: the result says
  // whether they are a member, an admin or the owner.
  const load = useLoad(communityKey(id), () => readCommunity(id, me), { enabled: !!me });
  // Goes by the community's key rather than reloading just this load, as the parts below keep
  // loads of their own.
  const refresh = useRefresh(() => reloadAll(communityKey(id)));
  // The title stays blank while the first load runs, so the general word does not flash up before
  // the name. "Community" is for when loading failed or found nothing.
  return (
    <Screen>
      <Stack.Screen
        options={{ title: load.data === undefined && !load.error ? '' : (load.data?.name ?? 'Community') }}
      />
      <Loaded
        load={load}
        failure="Could not load this community"
        missing={{ icon: 'people-outline', title: 'Not found', body: 'This community no longer exists.' }}
      >
        {(community) => (
          <ScrollView refreshControl={refresh} keyboardShouldPersistTaps="handled">
            <Head community={community} />
            <Column style={styles.parts}>
              <LinkedChats community={community} />
              <Announcements community={community} />
              <ProposalsPart community={community} />
              <CommunityMembers community={community} />
            </Column>
          </ScrollView>
        )}
      </Loaded>
    </Screen>
  );
}

/**
 * The top of the page. An owner gets a pill in place of the button, so there is no way to leave
 * one's own community from here.
 */
function Head({ community }: { community: Community }) {
  const { id, me, name, description, isMember } = community;
  const colors = useSurfaceColors();
  const { surface } = useTheme();
  const { write, busy } = useWrite();
  // Joining or leaving changes the member count and what the parts may show, so more than the head
  // has to be read again.
  const reload = { reload: () => reloadAll(communityKey(id)) };
  const quit = async () => {
    // A public community can still be seen after leaving, so the page stays and the reload turns
    // the button back into "Join community".
    if (community.is_public) return write('Could not leave', () => leaveCommunity(id, me), { reload });
    // Of a private one nothing is left to show.
    if (await write('Could not leave', () => leaveCommunity(id, me))) leave('/communities');
  };
  const join = async () => {
    // The light haptic confirms a join that succeeded; a failed one gives none.
    if (await write('Could not join', () => joinCommunity(id, me), { reload })) light();
  };
  // The tinted box keeps the banner's height even without a picture, so the avatar below, which is
  // pulled up over it, sits the same in both cases.
  return (
    <>
      <View style={[styles.banner, { backgroundColor: colors.tint }]}>
        {!!community.banner_url && <Picture url={community.banner_url} alt="" style={styles.banner} />}
      </View>
      <Column gap="s" style={styles.head}>
        <View style={[styles.ring, { backgroundColor: surface }]}>
          <Avatar url={community.avatar_url} name={name} size={72} />
        </View>
        <Line gap="xs" style={styles.nameLine}>
          <Words kind="large" center accessibilityRole="header" style={styles.name}>
            {name}
          </Words>
          {(community.is_verified || community.is_official) && <VerifiedBadge size={16} />}
        </Line>
        <Words kind="muted">{countOf(community.memberCount, 'member')}</Words>
        {!!description && <Words center>{description}</Words>}
        {community.isOwner ? (
          <Pill icon="key" label="You run this community" style={styles.membership} />
        ) : (
          <Button
            label={isMember ? 'Leave community' : 'Join community'}
            kind={isMember ? 'cancel' : 'primary'}
            disabled={busy}
            onPress={isMember ? quit : join}
            style={styles.membership}
          />
        )}
      </Column>
    </>
  );
}

/**
 * The negative margin is half the height of the ringed avatar: 72 plus 4 of padding on either side
 * is 80, so 40 puts its middle on the banner's lower edge. Change the avatar size, the padding and
 * the margin together.
 */
const styles = StyleSheet.create({
  banner: { width: '100%', height: 120 },
  head: { alignItems: 'center', marginTop: -40, paddingHorizontal: space.xl },
  ring: { padding: 4, borderRadius: radius.full },
  nameLine: { maxWidth: '100%' },
  name: { flexShrink: 1, minWidth: 0 },
  membership: { marginTop: space.xs },
  parts: { padding: space.l, paddingBottom: space.xl },
});
