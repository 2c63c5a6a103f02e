/*
 * Shows the user's close friends and lets them add or remove people. One load holds the list; it
 * fills the rows, the count in the header and the ids that the picker leaves out. Adding and
 * removing both go through write, which is given that load to reload, so the rows follow the
 * stored list instead of being edited here. The switch for new stories is separate: it reads and
 * saves a preference and doesn't touch the list.
 */
import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PersonLink } from '@/components/people/profile/personLinks';
import { CLOSE_FRIENDS_GREEN, CornerBadge } from '@/components/people/profile/tiles';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Notice } from '@/components/ui/display/Notice';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { HeaderIcon } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { COMPANY_WORDS, PeoplePicker } from '@/components/ui/pickers/PeoplePicker';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { countOf } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import {
  addCloseFriends,
  type CloseFriendRow,
  listCloseFriends,
  removeCloseFriend,
} from '@/queries/people/closeFriends';
import type { UserBrief } from '@/queries/people/people';
import { savePrefs } from '@/services/settings/prefsSync';

/** Who sees the stories that aren't for everybody. */
export function CloseFriendsScreen() {
  // The id falls back to an empty string while no user is known, and it is part of the load's key,
  // so another user's list gets a key of its own.
  const me = useMyUserId() ?? '';
  const friends = useLoad(['close-friends', me], () => listCloseFriends(me));
  const { write } = useWrite();
  const [picking, setPicking] = useState(false);
  // Shared by the header button and the button of the empty list, so both open the same picker.
  const pick = () => setPicking(true);

  // Takes everybody picked in one write, with their ids only.
  async function add(people: UserBrief[]) {
    const ids = people.map(({ id }) => id);
    // The picker closes only after the write has succeeded. After a failure it stays open, so the
    // user can try again from there.
    if (await write('Could not add', () => addCloseFriends(me, ids), { reload: friends })) setPicking(false);
  }

  // Asks first and does nothing unless the user agrees. The person may come without user data, in
  // which case the question says "this person".
  async function remove({ friend_id, user }: CloseFriendRow) {
    const sure = await confirmDestructive(
      `Remove ${personName(user, 'this person')}?`,
      'They won’t see your close-friends stories any more. They aren’t told.',
      'Remove',
    );
    // The write is keyed by the friend's id, which tells the removal of one row from that of
    // another.
    if (sure)
      await write('Could not remove', () => removeCloseFriend(me, friend_id), {
        key: friend_id,
        reload: friends,
      });
  }

  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Close friends',
          headerRight: () => (
            <HeaderIcon icon="person-add-outline" label="Add close friends" onPress={pick} />
          ),
        }}
      />
      <LoadedList
        load={friends}
        failure="Could not load your close friends"
        keyOf={(friend) => friend.friend_id}
        header={<Introduction count={friends.data?.length ?? 0} />}
        empty={{
          icon: 'star-outline',
          color: CLOSE_FRIENDS_GREEN,
          title: 'Your list is empty',
          body: 'Add the people you want to share more personal stories with.',
          action: 'Add people',
          onAction: pick,
        }}
        row={(friend) => <FriendRow friend={friend} onRemove={() => remove(friend)} />}
      />
      <PeoplePicker
        words={COMPANY_WORDS}
        visible={picking}
        title="Add close friends"
        confirmLabel="Add"
        excludeIds={friends.data?.map(({ friend_id }) => friend_id)}
        onConfirm={add}
        onClose={() => setPicking(false)}
      />
    </Screen>
  );
}

/**
 * Turning the switch off stores "everyone", whatever audience was stored before. The alert needs
 * both signs of trouble: not synced, and an error to show. Not being synced without an error stays
 * silent.
 */
async function setCloseByDefault(on: boolean) {
  const { synced, error } = await savePrefs({ story_audience: on ? 'close_friends' : 'everyone' });
  if (!synced && error) showAlert('Saved on this phone', `It will sync later: ${error}`);
}

/**
 * Stands above the rows as the list's header. The count is 0 until the list has loaded, and then
 * as for an empty list its label is left out. The switch is on for "close_friends" alone; any
 * other stored audience shows it as off.
 */
function Introduction({ count }: { count: number }) {
  return (
    <View style={styles.introduction}>
      <Notice
        icon="star"
        tone="success"
        text="When you post a story to “Close friends”, only the people here can see it. Nobody is told when you add or remove them."
      />
      <Section>
        <Row
          title="Close friends by default"
          subtitle="New stories start as close friends only. You can still switch when posting."
          on={usePrefs().story_audience === 'close_friends'}
          onChange={setCloseByDefault}
        />
        <Row
          icon="add-circle-outline"
          title="Post a story"
          onPress={() => router.push('/(app)/story-create')}
        />
      </Section>
      {count > 0 && <SectionLabel>{countOf(count, 'close friend')}</SectionLabel>}
    </View>
  );
}

/**
 * One friend with a starred picture and a button to remove them. The row doesn't ask or write
 * anything itself; onRemove starts the question in the screen.
 */
function FriendRow({
  friend: { friend_id, user },
  onRemove,
}: {
  friend: CloseFriendRow;
  onRemove: () => unknown;
}) {
  // Used for the picture and for the spoken label of the button, so that "Remove" says whom it is
  // about. Without user data both say "Member".
  const name = personName(user, 'Member');
  return (
    <PersonLink
      id={friend_id}
      person={user}
      otherwise="Member"
      leading={
        <View>
          <Avatar url={user?.avatar_url} name={name} size={44} />
          <CornerBadge icon="star" color={CLOSE_FRIENDS_GREEN} style={styles.star} />
        </View>
      }
      actions={
        <Button small kind="cancel" label="Remove" accessibilityLabel={`Remove ${name}`} onPress={onRemove} />
      }
    />
  );
}

/**
 * The negative offsets let the star hang 4 points over the corner of the picture.
 */
const styles = StyleSheet.create({
  introduction: { paddingHorizontal: space.l, paddingTop: space.l },
  star: { right: -4, bottom: -4 },
});
