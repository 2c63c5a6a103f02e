/*
 * Finds out which contacts are members already and who could be invited. A tap on the button runs
 * matchContacts, which asks for access, reads the address book, looks the numbers up and sorts
 * people into two groups. The result is kept in outcome, and that alone, with busy, decides what
 * is on screen: the introduction, the loader, the denied notice or the match list. Messages go to
 * members and a shared invitation text to the rest.
 */
import { FlashList } from '@shopify/flash-list';
import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PersonLink, useMessagePerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { EmptyState } from '@/components/ui/EmptyState';
import { HeaderIcon } from '@/components/ui/IconButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { shareOrCopy } from '@/components/ui/shareOrCopy';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { deviceRegion } from '@/lib/device/deviceRegion';
import { success } from '@/lib/feedback/haptics';
import { space, theme } from '@/lib/look/theme';
import { SITE } from '@/lib/navigation/links';
import { usePageTips } from '@/lib/tips/pageTips';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { allContacts, askForContacts } from '@/platform/contacts';
import { findRegisteredContacts, type RegisteredContact } from '@/queries/people/contacts';
import { getPhones } from '@/queries/people/people';
import { homeCountry, type InviteCandidate, notYetMembers, readAddressBook } from './addressBook';

/**
 * Nobody is in both groups under the same number: invitees are what remains after the members'
 * numbers are taken out.
 */
interface Matches {
  members: RegisteredContact[];
  invitees: InviteCandidate[];
}

/** Only numbers leave the phone; the names stay here. */
async function matchContacts(me: string): Promise<Matches | 'denied'> {
  // Comes before the address book is read. A refusal is an ordinary result and not an error, so
  // the screen can explain it instead of showing a failure.
  if (!(await askForContacts())) return 'denied';
  // My own number is fetched along with the contacts because its country tells how to read numbers
  // saved without one. If it can't be had, the region of the device decides.
  const [entries, mine] = await Promise.all([allContacts(), getPhones([me])]);
  const { numbers, candidates } = readAddressBook(
    entries,
    homeCountry(mine.data?.[me] ?? null, deviceRegion()),
  );
  // Asks about every number that could be read, even those of contacts without a name, who can be
  // members but are never invited.
  const members = await findRegisteredContacts(numbers);
  success();
  return { members, invitees: notYetMembers(candidates, members) };
}

/**
 * The text is the same for everybody, so it isn't addressed to the contact whose button was
 * tapped.
 */
const invite = () => shareOrCopy(`Join me on Vantiro — chat, connect, call. Get it here: ${SITE}`);

/** Who in my address book is here already, and who could be. */
export function DiscoverScreen() {
  const me = useMyUserId() ?? '';
  const { write, busy } = useWrite();
  // Undefined until a search has given something, then "denied" or the matches.
  const [outcome, setOutcome] = useState<Matches | 'denied'>();
  usePageTips('discover');

  // A write that brings no value leaves the outcome undefined, which shows the introduction and
  // its button again.
  const find = async () =>
    setOutcome((await write('Could not match your contacts', () => matchContacts(me)))?.value);

  // Neither undefined nor "denied" is an object, so both stay on this screen. Once there are
  // matches the search button is gone, and the list stays until the screen is opened anew.
  if (typeof outcome === 'object') return <MatchList {...outcome} />;
  return (
    <Screen scroll style={styles.middle}>
      {busy ? (
        <ZelkoLoader label="Matching your contacts…" />
      ) : outcome === 'denied' ? (
        <EmptyState
          icon="lock-closed-outline"
          title="Contacts access denied"
          body="Enable contacts access in your device settings to find friends, or add people manually by username."
        />
      ) : (
        <>
          <EmptyState
            icon="people-outline"
            title="Find friends on Vantiro"
            body="Vantiro will check which of your contacts are already here. Your address book isn't stored or shared: we only remember which members you have, so people who show their profile only to people with their number can see you."
            style={styles.introduction}
          />
          <Button icon="sync" label="Find my contacts" onPress={find} />
          <Button
            kind="link"
            icon="qr-code-outline"
            label="Scan a friend's QR code"
            onPress={() => router.push('/(app)/scan-qr')}
          />
        </>
      )}
    </Screen>
  );
}

/**
 * Headings and people share one flat list. The kinds have no tag; they are told apart by which
 * property is there, so a new kind needs a property name of its own.
 */
type Line = { key: string } & (
  | { heading: string }
  | { member: RegisteredContact }
  | { invitee: InviteCandidate }
);

/**
 * Puts a counted heading over a group, such as "Friends · 3" for three lines. An empty group gives
 * no lines at all, not even its heading, so with two empty groups the list is empty and shows its
 * invitation.
 */
const under = (title: string, lines: Line[]): Line[] =>
  lines.length ? [{ key: title, heading: `${title} · ${lines.length}` }, ...lines] : [];

function MatchList({ members, invitees }: Matches) {
  const { message } = useMessagePerson();
  // Keys come from three sources: the title for headings, the user id for members and the number
  // for invitees. Numbers are unique because candidates are collected by number.
  const lines = [
    ...under(
      'On Vantiro',
      members.map((member) => ({ key: member.id, member })),
    ),
    ...under(
      'Invite to Vantiro',
      invitees.map((invitee) => ({ key: invitee.phone, invitee })),
    ),
  ];

  // The order of the checks narrows the type: after heading and member, what is left must be an
  // invitee.
  function draw(line: Line) {
    if ('heading' in line) return <SectionLabel style={styles.heading}>{line.heading}</SectionLabel>;
    if ('member' in line) {
      const { member } = line;
      const label = `Message ${personName(member, 'Unknown')}`;
      return (
        <PersonLink
          id={member.id}
          person={member}
          otherwise="Unknown"
          actions={
            <Button small label="Message" accessibilityLabel={label} onPress={() => message(member)} />
          }
        />
      );
    }
    // An invitee has no profile to open, so this is a plain row with the name and number from the
    // address book.
    const { name, phone } = line.invitee;
    return (
      <Row
        title={name}
        subtitle={phone}
        oneLine
        leading={<Avatar name={name} size={46} color={theme.textMuted} />}
        actions={
          <Button
            small
            kind="secondary"
            label="Invite"
            accessibilityLabel={`Invite ${name}`}
            onPress={invite}
          />
        }
      />
    );
  }

  return (
    <Screen>
      <Stack.Screen
        options={{
          headerRight: () => <HeaderIcon icon="share-outline" label="Share an invitation" onPress={invite} />,
        }}
      />
      <FlashList
        data={lines}
        keyExtractor={(line) => line.key}
        getItemType={(line) => ('heading' in line ? 'heading' : 'person')}
        renderItem={({ item }) => draw(item)}
        ListEmptyComponent={
          <View>
            <EmptyState
              icon="person-add-outline"
              title="No contacts found. Invite friends to Vantiro to get started."
              action="Invite friends"
              onAction={invite}
            />
          </View>
        }
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  middle: { justifyContent: 'center', gap: space.s },
  introduction: { flexGrow: 0 },
  heading: { paddingHorizontal: space.l },
});
