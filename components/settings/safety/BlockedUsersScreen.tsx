import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { FlatList } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { LoadView } from '@/components/ui/LoadView';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { useLatest } from '@/lib/async/latest';
import { showAlert } from '@/lib/feedback/alerts';
import { myUserId } from '@/lib/user/session';
import { type BlockedUser, getBlockedUsers, unblockUser } from '@/queries/settings/safety';

const nameOf = ({ users }: BlockedUser) => users?.display_name || users?.username;

export function BlockedUsersScreen() {
  const [people, setPeople] = useState<BlockedUser[] | null>();
  const loads = useLatest();

  const load = useCallback(async () => {
    const isLatest = loads.start();
    const me = await myUserId();
    const rows = me && (await getBlockedUsers(me));
    if (isLatest()) setPeople(rows || null);
  }, [loads]);
  useFocusEffect(useCallback(() => void load(), [load]));

  const unblock = async (person: BlockedUser) => {
    const me = await myUserId();
    if (!me) return;
    const { error } = await unblockUser(me, person.blocked_id);
    if (error) showAlert('Could not unblock', error.message);
    await load();
  };
  const askUnblock = (person: BlockedUser) =>
    showAlert(
      'Unblock',
      `Unblock ${nameOf(person) ?? 'this user'}? They will be able to message you again.`,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Unblock', onPress: () => unblock(person) },
      ],
    );

  return (
    <Screen>
      <LoadView value={people} failure="Could not load who you blocked" onRetry={load}>
        {(rows) => (
          <FlatList
            data={rows}
            keyExtractor={(person) => person.blocked_id}
            contentContainerStyle={{ flexGrow: 1 }}
            ListEmptyComponent={
              <EmptyState
                icon="ban-outline"
                title="No blocked users"
                body="People you block will appear here"
              />
            }
            renderItem={({ item }) => (
              <Row
                leading={<Avatar url={item.users?.avatar_url} name={nameOf(item)} size={44} />}
                title={nameOf(item) ?? 'Unknown'}
                subtitle={
                  item.users?.display_name && item.users.username ? `@${item.users.username}` : undefined
                }
                accessory={
                  <Button
                    kind="secondary"
                    label="Unblock"
                    accessibilityLabel={`Unblock ${nameOf(item) ?? ''}`.trim()}
                    onPress={() => askUnblock(item)}
                  />
                }
              />
            )}
          />
        )}
      </LoadView>
    </Screen>
  );
}
