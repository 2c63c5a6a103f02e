/*
 * Searches for people and opens a direct chat with the one who is pressed. `choose` reads that
 * person's message setting first and then opens an existing chat, gets or creates one, or explains
 * the refusal. Both successful ways end in `open`, which replaces this screen.
 */
import { useRouter } from 'expo-router';
import { FlatList } from 'react-native';
import { PersonRow } from '@/components/ui/pickers/PersonRow';
import { usePeopleSearch } from '@/components/ui/pickers/usePeopleSearch';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { useBusy } from '@/components/ui/useBusy';
import { useLatest } from '@/lib/async/latest';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { getCurrentUser } from '@/lib/user/session';
import { findExistingDM, getOrCreateDM } from '@/queries/chat/conversations';
import { getUserById, type UserBrief } from '@/queries/people/people';
import { NoPeople } from './NoPeople';

const PAUSE_MS = 250;
/**
 * Used when the person can't be loaded, and when no chat id comes back and the error has no
 * message of its own.
 */
const FAILED = 'Could not open chat';
const REFUSED = 'Cannot send message';

/** Opens a direct chat with somebody who is found by name. */
export function NewDMScreen() {
  const router = useRouter();
  const finding = usePeopleSearch(PAUSE_MS, null, { bots: true });
  const { text, search, people } = finding;
  const [, run] = useBusy();
  const visit = useLatest();

  async function choose(person: UserBrief) {
    const isHere = visit.start();
    // Shared by the found chat and the created one. It tests `isHere` at the last moment, so a
    // slow answer doesn't move a user who has already left.
    const open = (id: string) => {
      const title = personName(person, 'Chat');
      const params = { id, title, otherUserId: person.id };
      if (isHere()) router.replace({ pathname: '/(app)/chat/[id]', params });
    };
    const { data } = await getCurrentUser();
    const me = data.user?.id;
    if (!me) return;
    // The user's own row can turn up and be pressed, so it is stopped before a chat is looked up
    // or made.
    if (person.id === me) return showAlert('', "That's you!");
    // The setting is fetched at the press, since the choice between opening and refusing below
    // depends on `who_can_message` in this row.
    const { data: row } = await getUserById(person.id);
    if (!row) return showAlert('Error', FAILED);
    // Comes before any search for a chat, so "nobody" refuses even when the two already have one.
    if (row.who_can_message === 'nobody')
      return showAlert(REFUSED, `${personName(person, 'Member')} isn't accepting new messages.`);
    // An existing chat is what counts as being a contact here, and this branch never creates one.
    // If `findExistingDM` gives 'c7', chat 'c7' opens; if it gives nothing, the refusal is shown.
    if (row.who_can_message === 'contacts_only') {
      const existing = await findExistingDM(me, person.id);
      return existing
        ? open(existing)
        : showAlert(REFUSED, `${personName(person, 'Member')} only accepts messages from existing contacts.`);
    }
    // Reached with any other setting. An id that comes together with an error is treated as a
    // failure too.
    const { id, error } = await getOrCreateDM(person.id);
    if (!id || error) return showAlert('Error', error?.message || FAILED);
    open(id);
  }

  // Just the runner of `useBusy` is used; its flag is dropped, so the rows don't change while a
  // chat is being opened.
  const handleSelectUser = (person: UserBrief) => run(() => choose(person));

  return (
    <Screen>
      <Row
        icon="people-outline"
        title="Find contacts on Vantiro"
        onPress={() => router.push('/(app)/discover')}
      />
      <TextField
        icon="search"
        value={text}
        onChangeText={search}
        placeholder="Search by name or username…"
        autoCapitalize="none"
        autoCorrect={false}
        autoFocus
        clearable
        style={{ margin: space.l }}
      />
      <FlatList
        data={people}
        keyExtractor={(person) => person.id}
        keyboardShouldPersistTaps="handled"
        renderItem={({ item }) => <PersonRow person={item} onPress={() => handleSelectUser(item)} />}
        ListEmptyComponent={<NoPeople of={finding} nobody={`No users found for "${text}"`} />}
      />
    </Screen>
  );
}
