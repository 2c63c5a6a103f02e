/*
 * Lets the user choose people and adds them to the group named by the route's id. The present
 * members are loaded on the side and passed to the chooser, while the choice itself is held here.
 * Adding either fails, skips some people or takes them all, and the screen goes back unless there
 * was an error or nobody could be added.
 */
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { PeopleChooser } from '@/components/inbox/newchat/PeopleChooser';
import { Button } from '@/components/ui/Button';
import { Screen } from '@/components/ui/Screen';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { getCurrentUser } from '@/lib/user/session';
import { addMembers, getGroupMembers } from '@/queries/groups/members';
import type { UserBrief } from '@/queries/people/people';

/** Adds people to a group. Those who don't want that stay out, and I hear of it. */
export function AddMembersScreen() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  const router = useRouter();
  // Stays empty until the members have loaded, and also if loading them fails; choosing people
  // works meanwhile.
  const [members, setMembers] = useState<ReadonlySet<string>>(new Set());
  const [chosen, setChosen] = useState<UserBrief[]>([]);
  const [busy, run] = useBusy();

  useEffect(() => {
    // Keeps a late answer for an earlier id, or after unmounting, from replacing the members.
    let gone = false;
    getGroupMembers(id).then(({ data }) => {
      if (data && !gone) setMembers(new Set(data.map((member) => member.user_id)));
    });
    return () => {
      gone = true;
    };
  }, [id]);

  const handleAdd = () =>
    run(async () => {
      const { data } = await getCurrentUser();
      const { error, skipped } = await addMembers(
        id,
        chosen.map((person) => person.id),
        data.user?.id,
      );
      if (error) return showAlert('Error', error.message);
      // The button shows only with somebody chosen, so 0 === 0 can't bring up this alert.
      // Returning here keeps the screen and the choice.
      if (skipped.length === chosen.length)
        return showAlert('Cannot add', 'The selected people don’t allow being added to groups.');
      // With 3 chosen and 1 skipped, the other 2 are in, so this only informs and the screen still
      // closes.
      if (skipped.length) {
        const people = skipped.length === 1 ? 'person doesn’t' : 'people don’t';
        showAlert('Some not added', `${skipped.length} ${people} allow being added to groups by you.`);
      }
      router.back();
    });

  return (
    <Screen>
      <Stack.Screen options={{ title: `Add to ${title || 'group'}` }} />
      <PeopleChooser
        chosen={chosen}
        onChange={setChosen}
        placeholder="Search people…"
        members={members}
        autoFocus
      />
      {chosen.length > 0 && (
        <Button
          label={busy ? 'Adding…' : `Add ${chosen.length}`}
          disabled={busy}
          onPress={handleAdd}
          style={styles.add}
        />
      )}
    </Screen>
  );
}

const styles = StyleSheet.create({ add: { margin: space.l } });
