import { Stack, useFocusEffect, useLocalSearchParams, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { InviteQrModal } from '@/components/groups/invites/InviteQrModal';
import { LinkEditor } from '@/components/groups/invites/LinkEditor';
import { linkLine } from '@/components/groups/invites/linkLine';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { IconButton } from '@/components/ui/IconButton';
import { LoadView } from '@/components/ui/LoadView';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { toast } from '@/components/ui/Toast';
import { useLatest } from '@/lib/async/latest';
import { showAlert } from '@/lib/feedback/alerts';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { getCurrentUser } from '@/lib/user/session';
import { copyText } from '@/platform/clipboard';
import { shareText } from '@/platform/share';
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

/** The further invite links of a group or channel, one for each place where they are shared. */
export function InviteLinksScreen() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  const router = useRouter();
  const colors = useSurfaceColors();
  const { show } = useActionSheet();
  const requests = useLatest();
  const [links, setLinks] = useState<InviteLinkRow[] | null | undefined>();
  const [editing, setEditing] = useState<InviteLinkRow | 'new' | null>(null);
  const [shownCode, setShownCode] = useState<InviteLinkRow | null>(null);
  const groupName = title || 'this group';

  const load = useCallback(async () => {
    const isLatest = requests.start();
    const found = await listInviteLinks(id).catch(() => null);
    if (isLatest()) setLinks(found);
  }, [id, requests]);
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  const save = async (input: InviteLinkInput) => {
    const { data } = await getCurrentUser();
    if (!data.user || !editing) return;
    const { error } =
      editing === 'new'
        ? await createInviteLink(id, data.user.id, input)
        : await updateInviteLink(editing.id, input);
    if (error) return showAlert('Could not save the link', error.message);
    setEditing(null);
    load();
  };

  const remove = async (link: InviteLinkRow) => {
    const { error } = await deleteInviteLink(link.id);
    if (error) showAlert('Could not delete', error.message);
    load();
  };
  const askRevoke = (link: InviteLinkRow) =>
    showAlert('Revoke this link?', 'It stops working for everyone who has it.', [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Revoke',
        style: 'destructive',
        onPress: async () => {
          const { error } = await revokeInviteLink(link.id);
          if (error) showAlert('Could not revoke', error.message);
          load();
        },
      },
    ]);

  const openMenu = (link: InviteLinkRow) => {
    const url = inviteUrlForToken(link.token);
    const state = inviteLinkState(link);
    const copy = async () => {
      if (await copyText(url)) toast('Invite link copied', 'success');
    };
    const actions: ActionSheetAction[] = [];
    if (!state) {
      actions.push(
        { label: 'Show QR code', icon: 'qr-code-outline', onPress: () => setShownCode(link) },
        { label: 'Copy link', icon: 'copy-outline', onPress: copy },
        {
          label: 'Share',
          icon: 'share-social-outline',
          onPress: () => shareText(inviteText(groupName, link.token)),
        },
      );
    }
    if (state !== 'revoked')
      actions.push({ label: 'Edit', icon: 'create-outline', onPress: () => setEditing(link) });
    if (link.pending) {
      actions.push({
        label: `Join requests (${link.pending})`,
        icon: 'hourglass-outline',
        onPress: () =>
          router.push({ pathname: '/(app)/join-requests/[id]', params: { id, title: groupName } } as never),
      });
    }
    actions.push(
      state === 'revoked'
        ? { label: 'Delete', icon: 'trash-outline', destructive: true, onPress: () => remove(link) }
        : { label: 'Revoke link', icon: 'close-circle', destructive: true, onPress: () => askRevoke(link) },
    );
    show({ title: link.name ?? 'Invite link', message: url, actions });
  };

  const rowOf = (link: InviteLinkRow) => {
    const works = !inviteLinkState(link);
    const line = linkLine(link);
    return (
      <Row
        key={link.id}
        icon={link.requires_approval ? 'shield-checkmark' : 'link'}
        iconColor={works ? '#10B981' : '#9CA3AF'}
        title={link.name ?? inviteUrlForToken(link.token).replace(/^\w+:\/\//, '')}
        subtitle={line}
        accessibilityLabel={`${link.name ?? 'Invite link'}. ${line}`}
        accessory={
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

  return (
    <Screen>
      <Stack.Screen options={{ title: 'Invite links' }} />
      <ScrollView contentContainerStyle={styles.page}>
        <Text style={[type.body, { color: colors.muted }]}>
          Make links for different places you share them. Each can expire, stop after a number of uses, or ask
          you to approve new members. The main link is in group info.
        </Text>
        <Section>
          <Row icon="add" title="Create a new link" onPress={() => setEditing('new')} />
        </Section>
        <LoadView value={links} failure="Could not load the links" onRetry={load}>
          {(found) => {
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
        </LoadView>
      </ScrollView>
      <Sheet visible={!!editing} onClose={() => setEditing(null)}>
        {editing && (
          <LinkEditor
            link={editing === 'new' ? null : editing}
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

const styles = StyleSheet.create({
  page: { padding: space.l, paddingBottom: space.xxl },
  dead: { opacity: 0.7 },
  none: { ...type.body, textAlign: 'center', padding: space.xl },
});
