/*
 * Lists the extra invite links of a group and lets an admin create, edit, share, revoke or delete
 * them. The list comes from one load that also checks for admin rights, and the writes lead back
 * to it by a reload. Two pieces of state decide what lies on top: `editing` opens the editor sheet
 * and `shownCode` the QR dialog. `inviteLinkState` steers the rest: a falsy answer means the link
 * works, and both the row and its menu follow from that.
 */
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { InviteQrModal } from '@/components/groups/invites/InviteQrModal';
import { LinkEditor } from '@/components/groups/invites/LinkEditor';
import { linkLine } from '@/components/groups/invites/linkLine';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { shareOrCopy } from '@/components/ui/shareOrCopy';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { copyText } from '@/platform/clipboard';
import {
  createInviteLink,
  deleteInviteLink,
  type InviteLinkInput,
  type InviteLinkRow,
  inviteLinkState,
  inviteText,
  inviteUrlForToken,
  listInviteLinks,
  revokeInviteLink,
  updateInviteLink,
} from '@/queries/groups/invites';
import { requireAdmin } from '@/queries/groups/members';
import { RefusedOr } from '../RefusedOr';

/**
 * Both requests start together, and `[0]` keeps the links alone. The admin check is there for its
 * failure: if it rejects, the whole load fails, even when the links arrived.
 */
const readLinks = async (id: string) =>
  (await Promise.all([listInviteLinks(id), requireAdmin(id, 'Only admins see invite links.')]))[0];

/** The further invite links of a group or channel, one for each place where they are shared. */
export function InviteLinksScreen() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  const router = useRouter();
  const colors = useSurfaceColors();
  const { show } = useActionSheet();
  const me = useMyUserId() ?? '';
  // The group id is part of the key, so the lists of two groups are kept apart.
  const links = useLoad(['invite-links', id], () => readLinks(id));
  const refresh = useRefresh(links.reload);
  const { write, isBusy } = useWrite();
  const withId = useNewId();
  // Three cases in one value: null is closed, 'new' is an empty editor, and a row is that link
  // being edited.
  const [editing, setEditing] = useState<InviteLinkRow | 'new' | null>(null);
  const [shownCode, setShownCode] = useState<InviteLinkRow | null>(null);
  const groupName = title || 'this group';

  const save = async (input: InviteLinkInput) => {
    if (!editing) return;
    // The end is worked out anew at each try.
    const typed = { ...input, expires_at: !!input.expires_at };
    // For a new link, `withId` gets `typed`, where the end is reduced to whether there is one,
    // while `createInviteLink` gets the full input. Two tries with different end times but
    // otherwise the same entries therefore hand over equal `typed` values. An existing link
    // already has its id and needs none of this.
    const store = async () =>
      editing === 'new'
        ? withId(typed, (linkId) => createInviteLink(id, me, input, linkId))
        : updateInviteLink(editing.id, input);
    // The sheet closes only after a successful write; otherwise it stays open with what was
    // entered.
    if (await write('Could not save the link', store, { key: 'save', reload: links })) setEditing(null);
  };
  // After a refusal too the list shows what the backend holds.
  const remove = (link: InviteLinkRow) =>
    write('Could not delete', () => deleteInviteLink(link.id).finally(links.reload), { key: link.id });
  // Asks first, unlike `remove`, which the menu offers only for a link that is already revoked.
  // `finally` reloads the list whether the request succeeds or rejects.
  const askRevoke = async (link: InviteLinkRow) => {
    if (await confirmDestructive('Revoke this link?', 'It stops working for everyone who has it.', 'Revoke'))
      write('Could not revoke', () => revokeInviteLink(link.id).finally(links.reload), { key: link.id });
  };

  // Puts the menu together from the link's state. A working link can be shown, copied and shared;
  // one that stopped for a reason other than revocation loses those entries but can still be
  // edited; a revoked one can no longer be edited.
  const openMenu = (link: InviteLinkRow) => {
    const url = inviteUrlForToken(link.token);
    const state = inviteLinkState(link);
    const copy = async () => {
      // The confirmation depends on the result of `copyText`, so a copy that did not happen is not
      // announced.
      if (await copyText(url)) showAlert('Copied', 'Invite link copied.');
    };
    const actions: ActionSheetAction[] = [];
    if (!state) {
      actions.push(
        { label: 'Show QR code', icon: 'qr-code-outline', onPress: () => setShownCode(link) },
        { label: 'Copy link', icon: 'copy-outline', onPress: copy },
        {
          label: 'Share',
          icon: 'share-social-outline',
          onPress: () => shareOrCopy(inviteText(groupName, link.token)),
        },
      );
    }
    if (state !== 'revoked')
      actions.push({ label: 'Edit', icon: 'create-outline', onPress: () => setEditing(link) });
    // Left out when nobody is waiting; with three requests it reads 'Join requests (3)'. It does
    // not depend on the state, so requests made through a dead link can still be reached.
    if (link.pending) {
      actions.push({
        label: `Join requests (${link.pending})`,
        icon: 'hourglass-outline',
        onPress: () =>
          router.push({ pathname: '/(app)/join-requests/[id]', params: { id, title: groupName } }),
      });
    }
    // Exactly one destructive entry: a link is revoked first, and only then can it be deleted.
    actions.push(
      state === 'revoked'
        ? { label: 'Delete', icon: 'trash-outline', destructive: true, onPress: () => remove(link) }
        : { label: 'Revoke link', icon: 'close-circle', destructive: true, onPress: () => askRevoke(link) },
    );
    show({ title: link.name ?? 'Invite link', message: url, actions });
  };

  // Without a name the row shows the address minus its scheme, as the pattern cuts the leading
  // word and '://'. The spoken label says 'Invite link' instead of reading an address aloud.
  const rowOf = (link: InviteLinkRow) => {
    const works = !inviteLinkState(link);
    const line = linkLine(link);
    return (
      <Row
        key={link.id}
        icon={link.requires_approval ? 'shield-checkmark' : 'link'}
        iconColor={works ? theme.online : colors.faint}
        title={link.name ?? inviteUrlForToken(link.token).replace(/^\w+:\/\//, '')}
        subtitle={line}
        titleLines={1}
        subtitleLines={2}
        subtitleColor={works ? undefined : colors.danger}
        accessibilityLabel={`${link.name ?? 'Invite link'}. ${line}`}
        accessory={null}
        actions={
          works ? (
            <IconButton
              icon="qr-code-outline"
              color={colors.accent}
              label="Show QR code"
              onPress={() => setShownCode(link)}
            />
          ) : null
        }
        onPress={() => openMenu(link)}
        style={!works && styles.dead}
      />
    );
  };

  // `LinkEditor` is mounted only while `editing` is set, so closing the sheet discards its local
  // state and the next link starts fresh. The QR dialog stays mounted and draws nothing while its
  // token is null.
  return (
    <Screen>
      <Stack.Screen options={{ title: 'Invite links' }} />
      <RefusedOr error={links.error}>
        <ScrollView refreshControl={refresh} contentContainerStyle={styles.page}>
          <Text style={[type.body, { color: colors.muted }]}>
            Make links for different places you share them. Each can expire, stop after a number of uses, or
            ask you to approve new members. The main link is in group info.
          </Text>
          <Section>
            <Row icon="add" title="Create a new link" onPress={() => setEditing('new')} />
          </Section>
          <Loaded load={links} failure="Could not load the links">
            {(found) => {
              // The same test, once negated, splits the list, so the order within each section
              // stays as loaded. A section without links is left out along with its title.
              const working = found.filter((link) => !inviteLinkState(link));
              const dead = found.filter((link) => inviteLinkState(link));
              return (
                <>
                  {working.length > 0 && <Section>{working.map(rowOf)}</Section>}
                  {dead.length > 0 && <Section title="Not working">{dead.map(rowOf)}</Section>}
                  {!found.length && (
                    <Text style={[styles.none, { color: colors.muted }]}>No extra links yet.</Text>
                  )}
                </>
              );
            }}
          </Loaded>
        </ScrollView>
      </RefusedOr>
      <Sheet visible={!!editing} onClose={() => setEditing(null)}>
        {editing && (
          <LinkEditor
            link={editing === 'new' ? null : editing}
            busy={isBusy('save')}
            onSave={save}
            onClose={() => setEditing(null)}
          />
        )}
      </Sheet>
      <InviteQrModal
        visible={!!shownCode}
        onClose={() => setShownCode(null)}
        token={shownCode?.token ?? null}
        groupName={groupName}
        linkName={shownCode?.name}
      />
    </Screen>
  );
}

/**
 * `dead` dims the whole row, on top of the changed icon and subtitle colours.
 */
const styles = StyleSheet.create({
  page: { padding: space.l, paddingBottom: space.xxl },
  dead: { opacity: 0.7 },
  none: { ...type.body, textAlign: 'center', padding: space.xl },
});
