/*
 * Creates a group from a name and a list of chosen people, then puts its chat in place of this
 * screen. `PeopleChooser` edits the list, while this component owns it together with the name.
 * `handleCreate` checks both before it asks the backend, and reports people who were skipped
 * before it navigates.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { tellNotAdded } from '@/components/groups/tellNotAdded';
import { PeopleChooser } from '@/components/inbox/newChat/PeopleChooser';
import { Button } from '@/components/ui/Button';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { useBusy } from '@/components/ui/useBusy';
import { useLatest } from '@/lib/async/latest';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { getCurrentUser } from '@/lib/user/session';
import { createGroup } from '@/queries/chat/conversations';
import type { UserBrief } from '@/queries/people/people';

/** The creator counts too. */
const MOST_MEMBERS = 1000;
const LONGEST_NAME = 200;

export function NewGroupScreen() {
  const router = useRouter();
  const [name, setName] = useState('');
  // Whole people rather than ids, because the chooser needs their names for its chips. The creator
  // isn't put in here.
  const [members, setMembers] = useState<UserBrief[]>([]);
  const [creating, run] = useBusy();
  const visit = useLatest();

  const handleCreate = async () => {
    const isHere = visit.start();
    const title = name.trim();
    if (!title) return showAlert('Name required', 'Give your group a name.');
    if (!members.length) return showAlert('Add members', 'Add at least one person to the group.');
    // The added one is the creator: 999 chosen people make 1000 and pass, 1000 make 1001 and are
    // refused.
    if (members.length + 1 > MOST_MEMBERS)
      return showAlert('Group too large', `A group can have up to ${MOST_MEMBERS} members.`);
    const { data: current } = await getCurrentUser();
    if (!current.user) return;
    // The creator goes in as the first argument and not among the member ids.
    const { data, error } = await createGroup(
      current.user.id,
      title,
      members.map(({ id }) => id),
    );
    if (error || !data) return showAlert('Error', error?.message || 'Could not create group');
    // Stands before the `isHere` test, so the outcome for skipped people is passed on even when
    // the user has left the screen.
    tellNotAdded(data.skipped);
    if (!isHere()) return;
    // Replacing drops the form from the history, so going back can't return to it and make the
    // group twice.
    router.replace({
      pathname: '/(app)/chat/[id]',
      params: { id: data.id, title, convType: 'group' },
    });
  };

  // Counts the chosen people without the creator, unlike the limit above: "0 members", "1 member",
  // "2 members".
  const count = `${members.length} member${members.length === 1 ? '' : 's'}`;
  return (
    <Screen>
      <PeopleChooser chosen={members} onChange={setMembers} placeholder="Search people to add…">
        <TextField
          value={name}
          onChangeText={setName}
          placeholder="Group name"
          maxLength={LONGEST_NAME}
          autoFocus
        />
      </PeopleChooser>
      <Button
        label={creating ? 'Creating…' : `Create group · ${count}`}
        disabled={creating || !name.trim() || !members.length}
        onPress={() => run(handleCreate)}
        style={styles.create}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({ create: { margin: space.l } });
