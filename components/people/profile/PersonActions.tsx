import { useNavigation, useRouter } from 'expo-router';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { ReportModal } from '@/components/settings/safety/ReportModal';
import { Button } from '@/components/ui/Button';
import { QuickActions } from '@/components/ui/QuickActions';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { hasRoute } from '@/lib/navigation/routeTable';
import { getOrCreateDM } from '@/queries/chat/conversations';
import { addFavourite, removeFavourite } from '@/queries/inbox/favourites';
import {
  type FollowList,
  follow,
  likeProfile,
  type ProfileSocial,
  unfollow,
  unlikeProfile,
} from '@/queries/people/follows';
import { blockUser, unblockUser } from '@/queries/settings/safety';
import { isAboveChat } from '@/services/start/navigation';
import { nameOfPerson, type Person } from './loadPerson';
import type { ChangePerson } from './UserProfileScreen';

interface Props {
  person: Person;
  change: ChangePerson;
}

type Written = PromiseLike<{ error: { message: string } | null }>;

/** Writing to somebody, following them, and keeping them close or away. */
export function PersonActions({ person, change }: Props) {
  const router = useRouter();
  const navigation = useNavigation();
  const [busy, run] = useBusy();
  const [reporting, setReporting] = useState(false);
  const { me, isMe, profile, social, favourite, blocked } = person;
  const { id } = profile;
  const name = nameOfPerson(person);

  /** Shows the change at once, and takes it back when it was refused. */
  async function set(patch: Partial<Person>, write: () => Written, refusal?: string) {
    const before = Object.fromEntries(Object.keys(patch).map((key) => [key, person[key as keyof Person]]));
    change(patch);
    const { error } = await write();
    if (!error) return;
    change(before);
    showAlert('Could not update', refusal ?? error.message);
  }

  const handleMessage = () =>
    run(async () => {
      const { id: chatId, error } = await getOrCreateDM(id);
      if (!chatId) return showAlert('Could not open the chat', error?.message);
      if (isAboveChat(navigation, chatId)) return router.back();
      router.replace({
        pathname: '/(app)/chat/[id]',
        params: { id: chatId, title: name, otherUserId: id },
      } as never);
    });

  const handleFollow = () => {
    const on = !social.i_follow;
    const followers = Math.max(0, social.followers + (on ? 1 : -1));
    return set(
      { social: { ...social, i_follow: on, followers } },
      () => (on ? follow(me, id) : unfollow(me, id)),
      on ? 'You can’t follow this person right now.' : undefined,
    );
  };

  const handleLike = () => {
    const on = !social.i_like;
    const likes = Math.max(0, social.likes + (on ? 1 : -1));
    return set({ social: { ...social, i_like: on, likes } }, () =>
      on ? likeProfile(me, id) : unlikeProfile(me, id),
    );
  };

  const handleBlock = () => {
    if (blocked) return set({ blocked: false }, () => unblockUser(me, id));
    showAlert('Block user', 'They can no longer message you.', [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Block',
        style: 'destructive',
        onPress: () => set({ blocked: true }, () => blockUser(me, id)),
      },
    ]);
  };

  if (isMe) return <Counters social={social} id={id} name={name} />;
  return (
    <>
      <View style={styles.buttons}>
        <Button icon="chatbubble" label="Message" busy={busy} onPress={handleMessage} style={styles.half} />
        <Button
          kind="secondary"
          icon={social.i_follow ? 'checkmark' : 'person-add-outline'}
          label={social.i_follow ? 'Following' : social.follows_me ? 'Follow back' : 'Follow'}
          onPress={handleFollow}
          style={styles.half}
        />
      </View>
      <View style={styles.actions}>
        <QuickActions
          actions={[
            {
              key: 'favourite',
              label: 'Favourite',
              icon: favourite ? 'star' : 'star-outline',
              color: favourite ? '#F59E0B' : undefined,
              accessibilityLabel: favourite ? 'Remove favourite' : 'Add favourite',
              onPress: () =>
                set({ favourite: !favourite }, () =>
                  favourite ? removeFavourite(me, id) : addFavourite(me, id),
                ),
            },
            {
              key: 'like',
              label: 'Like',
              icon: social.i_like ? 'heart' : 'heart-outline',
              color: social.i_like ? theme.like : undefined,
              accessibilityLabel: social.i_like ? 'Unlike profile' : 'Like profile',
              onPress: handleLike,
            },
            {
              key: 'block',
              label: blocked ? 'Unblock' : 'Block',
              icon: blocked ? 'lock-open-outline' : 'ban-outline',
              color: blocked ? undefined : theme.danger,
              onPress: handleBlock,
            },
            {
              key: 'report',
              label: 'Report',
              icon: 'flag-outline',
              color: theme.danger,
              onPress: () => setReporting(true),
            },
          ]}
        />
      </View>
      <Counters social={social} id={id} name={name} />
      <ReportModal
        visible={reporting}
        onClose={() => setReporting(false)}
        reporterId={me}
        target={{ userId: id }}
        targetLabel={name}
      />
    </>
  );
}

const COUNTERS: [list: FollowList, label: string][] = [
  ['followers', 'Followers'],
  ['following', 'Following'],
  ['likes', 'Likes'],
];

/** How many follow and like a profile; each number leads to the people behind it. */
function Counters({ social, id, name }: { social: ProfileSocial; id: string; name: string }) {
  const router = useRouter();
  const colors = useSurfaceColors();
  const canOpen = hasRoute('(app)/follows/[id]');
  return (
    <View style={styles.counters}>
      {COUNTERS.map(([list, label]) => (
        <Pressable
          key={list}
          accessibilityRole={canOpen ? 'button' : undefined}
          accessibilityLabel={`${social[list].toLocaleString()} ${label}`}
          disabled={!canOpen}
          onPress={() =>
            router.push({ pathname: '/(app)/follows/[id]', params: { id, tab: list, name } } as never)
          }
          style={({ pressed }) => [styles.counter, pressed && styles.pressed]}
        >
          <Text style={[styles.number, { color: colors.text }]}>{social[list].toLocaleString()}</Text>
          <Text style={[type.small, { color: colors.muted }]}>{label}</Text>
        </Pressable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: space.s, paddingHorizontal: space.l, paddingTop: space.l },
  half: { flex: 1 },
  actions: { paddingHorizontal: space.l, paddingTop: space.s },
  counters: { flexDirection: 'row', paddingHorizontal: space.l, paddingTop: space.l },
  counter: { flex: 1, alignItems: 'center' },
  pressed: { opacity: 0.6 },
  number: { ...type.title, fontWeight: '700' },
});
