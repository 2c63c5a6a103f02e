import { Stack } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { LinkAccountSheet } from '@/components/account/security/LinkAccountSheet';
import { Avatar } from '@/components/ui/Avatar';
import { EmptyState } from '@/components/ui/EmptyState';
import { HeaderIcon, IconButton } from '@/components/ui/IconButton';
import { LoadView } from '@/components/ui/LoadView';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { useLatest } from '@/lib/async/latest';
import { showAlert } from '@/lib/feedback/alerts';
import { space, theme, useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import {
  type LinkedAccountRow,
  listLinkedAccounts,
  setDefaultLink,
  unlinkAccount,
} from '@/queries/account/linkedAccounts';

const nameOf = ({ linked }: LinkedAccountRow) => linked?.display_name || linked?.username;

/** Other profiles of the same person, as their own note. */
export function LinkedAccountsScreen() {
  const me = useMyUserId() ?? '';
  const [links, setLinks] = useState<LinkedAccountRow[] | null>();
  const [adding, setAdding] = useState(false);
  const loads = useLatest();

  const load = useCallback(async () => {
    if (!me) return;
    const isLatest = loads.start();
    const rows = await listLinkedAccounts(me);
    if (isLatest()) setLinks(rows);
  }, [me, loads]);
  useEffect(() => void load(), [load]);

  const handleUnlink = (link: LinkedAccountRow) => {
    const unlink = async () => {
      const { error } = await unlinkAccount(link.id);
      if (error) showAlert('Could not unlink', error.message);
      await load();
    };
    showAlert('Unlink this account?', 'You can re-link any time.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Unlink', style: 'destructive', onPress: unlink },
    ]);
  };
  const handleSetDefault = async (link: LinkedAccountRow) => {
    const { error } = await setDefaultLink(link.id);
    if (error) showAlert('Could not save', error.message);
    await load();
  };

  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Linked accounts',
          headerRight: () => (
            <HeaderIcon icon="add" label="Link an account" onPress={() => setAdding(true)} />
          ),
        }}
      />
      <LoadView value={links} failure="Could not load your linked accounts" onRetry={load}>
        {(rows) => (
          <FlatList
            data={rows}
            keyExtractor={({ id }) => id}
            contentContainerStyle={{ flexGrow: 1 }}
            ListEmptyComponent={
              <EmptyState
                icon="people-outline"
                title="No linked accounts yet"
                body="Link a second profile to share notifications and switch quickly."
                action="Link an account"
                onAction={() => setAdding(true)}
              />
            }
            renderItem={({ item }) => (
              <LinkRow
                link={item}
                onUnlink={() => handleUnlink(item)}
                onSetDefault={() => handleSetDefault(item)}
              />
            )}
          />
        )}
      </LoadView>
      <LinkAccountSheet
        visible={adding}
        me={me}
        linkedIds={links?.map((link) => link.linked_user_id) ?? []}
        onClose={() => setAdding(false)}
        onLinked={() => {
          setAdding(false);
          load();
        }}
      />
    </Screen>
  );
}

function LinkRow(props: { link: LinkedAccountRow; onUnlink: () => void; onSetDefault: () => void }) {
  const { link, onUnlink, onSetDefault } = props;
  const colors = useSurfaceColors();
  const name = nameOf(link) ?? '—';
  const note = link.label || `@${link.linked?.username ?? ''}`;
  return (
    <Row
      leading={<Avatar url={link.linked?.avatar_url} name={nameOf(link) ?? '?'} size={46} />}
      title={name}
      subtitle={link.is_default ? `Default · ${note}` : note}
      accessory={
        <View style={styles.buttons}>
          {!link.is_default && (
            <IconButton
              size={24}
              icon="star-outline"
              label={`Make ${name} the default`}
              color={colors.accent}
              onPress={onSetDefault}
            />
          )}
          <IconButton
            size={24}
            icon="unlink-outline"
            label={`Unlink ${name}`}
            color={theme.danger}
            onPress={onUnlink}
          />
        </View>
      }
    />
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: space.l },
});
