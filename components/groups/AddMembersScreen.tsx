import { Stack, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { PeopleChooser } from '@/components/inbox/newChat/PeopleChooser';
import { Button } from '@/components/ui/Button';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { unwrap } from '@/lib/backend/result';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { useMyUserId } from '@/lib/user/session';
import { addMembers, getGroupMembers } from '@/queries/groups/members';
import type { UserBrief } from '@/queries/people/people';
import { tellNotAdded } from './tellNotAdded';

/** Adds people to a group. Those who don't want that stay out, and I hear of it. */
export function AddMembersScreen() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  const me = useMyUserId();
  // Without this list everybody can be chosen, and the backend tells who is in already.
  const members = useLoad(['member-ids', id], async () =>
    (await unwrap(getGroupMembers(id))).map((row) => row.user_id),
  );
  const [picked, setPicked] = useState<UserBrief[]>([]);
  const chosen = picked.filter((person) => !members.data?.includes(person.id));
  const { write, busy } = useWrite();

  const handleAdd = async () => {
    const ids = chosen.map((person) => person.id);
    const added = await write('Error', () => addMembers(id, ids, me));
    // Some may be in by now: the answer was lost, or somebody else added them.
    if (!added) return members.reload();
    const { skipped } = added.value;
    if (skipped.length === ids.length)
      return showAlert('Cannot add', 'The selected people don’t allow being added to groups.');
    tellNotAdded(skipped.length);
    leave({ pathname: '/group-info/[id]', params: { id } });
  };

  return (
    <Screen>
      <Stack.Screen options={{ title: `Add to ${title || 'group'}` }} />
      <PeopleChooser
        chosen={chosen}
        onChange={setPicked}
        placeholder="Search people…"
        members={new Set(members.data)}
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
