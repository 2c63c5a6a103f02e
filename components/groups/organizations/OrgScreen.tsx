/*
 * Loads one organisation and shows the parts that fit the viewer's standing in it. An invitation
 * brings a card to answer it, active membership the member list, and ownership the edit button and
 * deletion. The loaded organisation is the single source for all of these, and its reload is
 * passed down to the parts that change it. Declining an invitation, leaving and deleting all go to
 * the list of organisations, while accepting stays here with a toast.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { toast } from '@/components/ui/Toast';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { countOf } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { deleteOrg, removeOrgMember, updateOrg } from '@/queries/groups/organizations';
import { PagePart } from '../PagePart';
import { asRole } from './activitySentence';
import { OrgForm } from './OrgForm';
import { OrgMembers } from './OrgMembers';
import { type Organization, readOrganization } from './organization';
import { AnswerButtons, OrgLogo } from './orgParts';

/** One organisation, as its owner, an admin, a member or somebody who is invited sees it. */
export function OrgScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  // Empty while the user isn't known, which holds back the load below: what the viewer may see
  // depends on who it is.
  const me = useMyUserId() ?? '';
  const load = useLoad(['org', id], () => readOrganization(id, me), { enabled: !!me });
  const refresh = useRefresh(load.reload);
  const [editing, setEditing] = useState(false);
  // A copy for the form, so typing doesn't touch the loaded organisation behind the sheet.
  const [fields, setFields] = useState({ name: '', description: '' });
  const { write, busy } = useWrite();
  // Either the organisation itself or something falsy, so one check in the header both hides the
  // button and gives edit its argument.
  const owned = load.data?.isOwner && load.data;

  // Refills the form from the loaded data at each opening, so text abandoned earlier doesn't come
  // back. A missing description becomes an empty string, as the text field needs one.
  const edit = ({ name, description }: Organization) => {
    setFields({ name, description: description ?? '' });
    setEditing(true);
  };
  // The sheet closes only when the write succeeded; otherwise it stays with the typed text for
  // another try.
  const save = async () => {
    if (await write('Could not save', () => updateOrg(id, fields), { reload: load })) setEditing(false);
  };

  return (
    <Screen>
      <Stack.Screen
        options={{
          title: load.data?.name ?? 'Organisation',
          headerRight: () =>
            owned && (
              <HeaderIcon icon="create-outline" label="Edit organisation" onPress={() => edit(owned)} />
            ),
        }}
      />
      <Loaded
        load={load}
        failure="Could not load members"
        missing={{
          icon: 'business-outline',
          title: "This organisation isn't available",
          body: "It may have been deleted, or you're no longer a member.",
        }}
      >
        {(org) => (
          <ScrollView
            refreshControl={refresh}
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={styles.page}
          >
            <OrgCard org={org} />
            {org.invitedAs && (
              <Card
                footer={
                  <AnswerButtons
                    orgId={id}
                    reload={load.reload}
                    onAnswered={(accepted) =>
                      accepted ? toast(`You joined ${org.name}`, 'success') : leave('/orgs')
                    }
                  />
                }
              >
                <Words kind="title">You're invited</Words>
                <Words kind="muted">Join as {asRole(org.invitedAs)} to see who's here.</Words>
              </Card>
            )}
            {org.isActive && <OrgMembers org={org} reload={load.reload} />}
            {org.activity.length > 0 && <Activity org={org} />}
            {(org.isOwner || org.isActive) && <WayOut org={org} />}
          </ScrollView>
        )}
      </Loaded>
      <OrgForm
        visible={editing}
        fields={fields}
        busy={busy}
        onChange={setFields}
        onSave={save}
        onClose={() => setEditing(false)}
      />
    </Screen>
  );
}

/**
 * The head of the page, which somebody merely invited sees as well. The counts are kept for active
 * members.
 */
function OrgCard({ org }: { org: Organization }) {
  // The members array holds invited people too, so they are taken off the count: 12 rows with 3
  // invited are shown as 9 members and "3 invited".
  const invited = org.members.filter((member) => member.status === 'invited').length;
  return (
    <Column gap="s" style={styles.head}>
      <OrgLogo org={org} size={64} />
      <Words kind="large" center accessibilityRole="header">
        {org.name}
      </Words>
      {org.isActive && (
        <Words kind="muted">
          {countOf(org.members.length - invited, 'member')}
          {invited > 0 && ` · ${invited} invited`}
        </Words>
      )}
      {!!org.description && <Words center>{org.description}</Words>}
    </Column>
  );
}

/**
 * The sentences come ready-made with the organisation, so a row only adds the time. The caller
 * leaves this part out when there is no activity.
 */
function Activity({ org }: { org: Organization }) {
  const colors = useSurfaceColors();
  return (
    <PagePart title="Activity">
      {org.activity.map(({ id, sentence, created_at }) => (
        <Row
          key={id}
          title={sentence}
          subtitle={formatInboxTime(created_at)}
          leading={<View style={[styles.dot, { backgroundColor: colors.accent }]} />}
        />
      ))}
    </PagePart>
  );
}

/** The owner deletes; everybody else leaves. */
function WayOut({ org }: { org: Organization }) {
  // Separate from the screen's own write, so saving the form doesn't disable this button, nor the
  // other way round.
  const { write, busy } = useWrite();
  // Leaving is removing oneself, by the same call that an admin uses on others. The page is left
  // only after success, since going first would hide a failure from the user.
  const quit = async () => {
    const message = 'An admin will have to invite you again if you want to come back.';
    if (!(await confirmDestructive(`Leave ${org.name}?`, message, 'Leave'))) return;
    if (await write('Could not leave', () => removeOrgMember(org.id, org.me))) leave('/orgs');
  };
  // Follows the same order as quit: ask, write, and go only if it worked. Staying on the page
  // after a deletion would leave an organisation on show that is gone.
  const remove = async () => {
    const message = 'Everyone loses access and the member list is gone. This can’t be undone.';
    if (!(await confirmDestructive(`Delete ${org.name}?`, message))) return;
    if (await write('Could not delete', () => deleteOrg(org.id))) leave('/orgs');
  };
  // The owner never gets the button for leaving, so from this page an organisation can't lose its
  // owner except by being deleted.
  return org.isOwner ? (
    <Button kind="danger" icon="trash-outline" label="Delete organisation" disabled={busy} onPress={remove} />
  ) : (
    <Button kind="danger" icon="exit-outline" label="Leave organisation" disabled={busy} onPress={quit} />
  );
}

const styles = StyleSheet.create({
  page: { padding: space.l, paddingBottom: space.xl, gap: space.m },
  head: { alignItems: 'center', padding: space.s },
  dot: { width: 8, height: 8, borderRadius: radius.full },
});
