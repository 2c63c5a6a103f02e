/*
 * Shows the user's invitations and organisations as one flat list and lets them create a new one.
 * readEntries sorts the organisations by status and puts headings between them, and row draws each
 * entry by its kind. Answering an invitation reloads the list, and accepting it or creating an
 * organisation opens that organisation's page. The text of the create form is kept here, not in
 * the form.
 */
import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { createOrg, listMyOrgs, type MyOrgItem } from '@/queries/groups/organizations';
import { getUsersByIds } from '@/queries/people/people';
import { asRole } from './activitySentence';
import { OrgForm } from './OrgForm';
import { AnswerButtons, OrgLogo, ROLE_WORDS } from './orgParts';

/**
 * Headings are entries like the rest, so a single list can draw everything. A heading's key is
 * also the text it shows; the others use the organisation's id, which can't occur twice because
 * status puts an organisation in one group only.
 */
type Entry =
  | { kind: 'heading'; key: string }
  | { kind: 'invitation'; key: string; org: MyOrgItem; inviter: string }
  | { kind: 'org'; key: string; org: MyOrgItem };

const BLANK = { name: '', description: '' };

const openOrg = (id: string) => router.push({ pathname: '/orgs/[id]', params: { id } });

/**
 * Reads the organisations first, as the people who invited me are known only from those rows. All
 * their names are then fetched in one call instead of one per card.
 */
async function readEntries(): Promise<Entry[]> {
  const all = await listMyOrgs();
  const waiting = all.filter((org) => org.status === 'invited');
  // An invitation without an inviter gives an empty array, which flatMap drops, so no null gets
  // into the ids.
  const inviters = await getUsersByIds(waiting.flatMap((org) => org.invited_by ?? []));
  // A group with nothing in it loses its heading too. With neither invitations nor organisations
  // the result is therefore an empty array, not two bare headings.
  const under = (key: string, entries: Entry[]): Entry[] =>
    entries.length ? [{ kind: 'heading', key }, ...entries] : [];
  return [
    ...under(
      'Invitations',
      waiting.map((org) => ({
        kind: 'invitation',
        key: org.id,
        org,
        inviter: personName(inviters[org.invited_by ?? '']),
      })),
    ),
    ...under(
      'Your organisations',
      all.filter((org) => org.status === 'active').map((org) => ({ kind: 'org', key: org.id, org })),
    ),
  ];
}

/** My invitations, and the organisations that I belong to. */
export function OrgsScreen() {
  const me = useMyUserId() ?? '';
  const entries = useLoad(['orgs'], readEntries);
  const [creating, setCreating] = useState(false);
  // Closing the sheet only hides it, so a half-typed organisation is still there when it is opened
  // again. Only a successful creation clears it.
  const [fields, setFields] = useState(BLANK);
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Shared by the plus in the header and the button of the empty list.
  const begin = () => setCreating(true);

  // After a failure this stops early and leaves the sheet open with its text. After success the
  // sheet is closed and emptied before the new page opens, so coming back shows the list and a
  // blank form.
  const create = async () => {
    const made = await write('Could not create the organisation', () =>
      withId(fields, (id) => createOrg(me, fields, id)),
    );
    if (!made) return;
    setCreating(false);
    setFields(BLANK);
    openOrg(made.value.id);
  };

  // The order of the checks matters to the types: a heading has no org, so it must be dealt with
  // before org is read, and inviter exists only on an invitation.
  const row = (entry: Entry) => {
    if (entry.kind === 'heading') return <SectionLabel style={styles.heading}>{entry.key}</SectionLabel>;
    const { org } = entry;
    if (entry.kind === 'invitation')
      return <Invitation key={org.id} org={org} inviter={entry.inviter} reload={entries.reload} />;
    return (
      <Card padded={false}>
        <Row
          title={org.name}
          subtitle={`${countOf(org.memberCount, 'member')} · ${ROLE_WORDS[org.role]}`}
          oneLine
          leading={<OrgLogo org={org} size={46} />}
          onPress={() => openOrg(org.id)}
        />
      </Card>
    );
  };

  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Organisations',
          headerRight: () => <HeaderIcon icon="add" label="New organisation" onPress={begin} />,
        }}
      />
      <LoadedList
        load={entries}
        failure="Could not load organisations"
        empty={{
          icon: 'business-outline',
          title: 'No organisations yet',
          body: 'Make a space for your team, club or workplace and invite the people you work with.',
          action: 'Create an organisation',
          onAction: begin,
        }}
        spaced
        getItemType={(entry) => entry.kind}
        row={row}
      />
      <OrgForm
        isNew
        visible={creating}
        fields={fields}
        busy={busy}
        onChange={setFields}
        onSave={create}
        onClose={() => setCreating(false)}
      />
    </Screen>
  );
}

/**
 * A card for one waiting invitation. Declining asks first, since the card is all the user has of
 * that organisation here; accepting goes straight on to its page.
 */
function Invitation({
  org,
  inviter,
  reload,
}: {
  org: MyOrgItem;
  inviter: string;
  /**
   * Handed on to the answer buttons, so that an answered invitation can leave the list or move to
   * the other group.
   */
  reload: () => Promise<unknown>;
}) {
  return (
    <Card
      footer={
        <AnswerButtons
          orgId={org.id}
          reload={reload}
          confirmDecline={() =>
            confirmDestructive('Decline invitation?', `You won't join ${org.name}.`, 'Decline')
          }
          onAnswered={(accepted) => accepted && openOrg(org.id)}
        />
      }
    >
      <Line gap="m">
        <OrgLogo org={org} size={44} />
        <Column grow gap="xs">
          <Words kind="title">{org.name}</Words>
          <Words kind="muted" numberOfLines={2}>
            {inviter} invited you to join as {asRole(org.role)}
          </Words>
        </Column>
      </Line>
      {!!org.description && <Words numberOfLines={3}>{org.description}</Words>}
    </Card>
  );
}

const styles = StyleSheet.create({ heading: { marginTop: space.xs, marginBottom: 0 } });
