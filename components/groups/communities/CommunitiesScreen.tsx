/*
 * Lists the communities of the signed-in user, followed by public ones to join, and offers a sheet
 * to create another. Two queries are merged into one flat array of headings and communities, so a
 * single list can draw both sections. Joining and creating both end by opening the community
 * concerned, and neither does so when its write fails. Cards open the community when pressed,
 * whether or not the user belongs to it.
 */
import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Arrow } from '@/components/ui/Arrow';
import { Avatar } from '@/components/ui/Avatar';
import { VerifiedBadge } from '@/components/ui/Badges';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { HeaderIcon } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { usePageTips } from '@/lib/tips/pageTips';
import { useMyUserId } from '@/lib/user/session';
import {
  type CommunityRow,
  createCommunity,
  joinCommunity,
  listMyCommunities,
  listPublicCommunities,
} from '@/queries/groups/communities';

/**
 * A line of the list, either a heading or a community. There is no tag field: code tells them
 * apart by whether "heading" is present. For a community the key is its id, and the Join button
 * passes that key to join, so it must remain the id.
 */
type Entry = { key: string; heading: string } | { key: string; community: CommunityRow; joined: boolean };

const openCommunity = (id: string) => router.push({ pathname: '/community/[id]', params: { id } });

/**
 * Builds the flat list. With A and B as mine, and B and C public, it gives five entries: a
 * heading, A, B, a second heading, C.
 */
async function readEntries(me: string): Promise<Entry[]> {
  // Neither query needs the other, so they run together. If one fails, the whole load fails.
  const [mine, open] = await Promise.all([listMyCommunities(me), listPublicCommunities()]);
  const others = open.filter(({ id }) => !mine.some((own) => own.id === id));
  // A part without communities adds no heading either. When both are empty the result is an empty
  // array, not two bare headings, so the list's empty text can apply.
  const part = (heading: string, communities: CommunityRow[], joined: boolean): Entry[] =>
    communities.length
      ? [
          { key: heading, heading },
          ...communities.map((community) => ({ key: community.id, community, joined })),
        ]
      : [];
  return [...part('Your communities', mine, true), ...part('Discover', others, false)];
}

/** The communities that I belong to, and public ones to discover. */
export function CommunitiesScreen() {
  usePageTips('communities');
  const me = useMyUserId() ?? '';
  // The user id is an empty string while there is none, and the read waits for a real one. Having
  // it in the key keeps the lists of different users apart.
  const entries = useLoad(['communities', me], () => readEntries(me), { enabled: !!me });
  const [creating, setCreating] = useState(false);
  const { write, busy } = useWrite();
  // Shared by the header icon and the button of the empty list.
  const create = () => setCreating(true);

  const join = async (id: string) => {
    // Opens the community only once the join went through; after a failure the user stays on the
    // list.
    if (await write('Could not join', () => joinCommunity(id, me))) openCommunity(id);
  };

  // The sheet stands beside the list and is toggled by its visible prop rather than mounted on
  // demand. That is what lets its fields outlive a close.
  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Communities',
          headerRight: () => <HeaderIcon icon="add" label="New community" onPress={create} />,
        }}
      />
      <LoadedList
        load={entries}
        failure="Could not load communities"
        empty={{
          icon: 'people-outline',
          title: 'No communities yet',
          body: 'Create one and bring people together.',
          action: 'New community',
          onAction: create,
        }}
        spaced
        getItemType={(entry) => ('heading' in entry ? 'heading' : 'community')}
        row={(entry) =>
          'heading' in entry ? (
            <SectionLabel style={styles.heading}>{entry.heading}</SectionLabel>
          ) : (
            <CommunityCard
              community={entry.community}
              busy={busy}
              onJoin={entry.joined ? undefined : () => join(entry.key)}
            />
          )
        }
      />
      <NewCommunitySheet me={me} visible={creating} onClose={() => setCreating(false)} />
    </Screen>
  );
}

/**
 * Without onJoin the card is for a community the user already belongs to, and shows an arrow in
 * place of the Join button. The busy flag comes from the screen's single write, so one join under
 * way disables the Join button on each card.
 */
function CommunityCard(props: { community: CommunityRow; busy: boolean; onJoin?: () => unknown }) {
  const { community, busy, onJoin } = props;
  const { id, name, description } = community;
  const colors = useSurfaceColors();
  return (
    <Card
      row
      label={name}
      onPress={() => openCommunity(id)}
      actions={onJoin && <Button small label="Join" disabled={busy} onPress={onJoin} />}
    >
      <Avatar url={community.avatar_url} name={name} size={48} />
      <Column grow gap="xs">
        <Line gap="xs">
          <Words kind="title" numberOfLines={1} style={styles.name}>
            {name}
          </Words>
          {(community.is_verified || community.is_official) && <VerifiedBadge size={14} />}
        </Line>
        {!!description && (
          <Words kind="muted" numberOfLines={1}>
            {description}
          </Words>
        )}
      </Column>
      {!onJoin && <Arrow name="chevron-forward" size={18} color={colors.muted} />}
    </Card>
  );
}

/** Keeps what was typed when it is closed. */
function NewCommunitySheet({ me, visible, onClose }: { me: string; visible: boolean; onClose: () => void }) {
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const [isPublic, setPublic] = useState(true);
  const { write, busy } = useWrite();
  const withId = useNewId();

  // Creates the community, then closes the sheet, empties the text fields and opens the new page.
  const create = async () => {
    // One object serves both as what the new id is tied to and as what is sent, so the two cannot
    // differ.
    const fields = { name, description, is_public: isPublic };
    const made = await write('Could not create the community', () =>
      withId(fields, (id) => createCommunity(me, fields, id)),
    );
    // On failure the sheet stays open and keeps its text.
    if (!made) return;
    onClose();
    setName('');
    setDescription('');
    // A successful write wraps the result in value, and the id to open is read from there, not
    // from the one handed to createCommunity.
    openCommunity(made.value.id);
  };

  return (
    <FormSheet
      visible={visible}
      title="New community"
      onClose={onClose}
      footer={
        <Button label="Create" busy={busy} busyLabel="Creating…" disabled={!name.trim()} onPress={create} />
      }
    >
      <TextField value={name} onChangeText={setName} placeholder="Community name" maxLength={60} autoFocus />
      <TextField
        value={description}
        onChangeText={setDescription}
        placeholder="Description (optional)"
        maxLength={200}
        multiline
      />
      <Row title="Public (discoverable)" on={isPublic} onChange={setPublic} style={styles.switch} />
    </FormSheet>
  );
}

/**
 * Shrinking lets a long name be cut off with the badge still visible next to it.
 */
const styles = StyleSheet.create({
  heading: { marginTop: space.xs, marginBottom: 0 },
  name: { flexShrink: 1 },
  switch: { paddingHorizontal: 0 },
});
