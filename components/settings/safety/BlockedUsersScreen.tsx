/*
 * Lists the people the user has blocked and lets each one be unblocked after a confirmation. A
 * single load feeds the list, and the unblocking write is handed that same load to reload, so
 * nothing here removes a row by hand.
 */
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmAction } from '@/lib/feedback/dialogs';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { type BlockedUser, getBlockedUsers, unblockUser } from '@/queries/settings/safety';

export function BlockedUsersScreen() {
  const me = useMyUserId() ?? '';
  // Waits for the user id, so the query is not made with the empty fallback.
  const blocked = useLoad(['blocked-users'], () => getBlockedUsers(me), { enabled: !!me });
  const { write } = useWrite();

  // `blocked_id` identifies the block throughout: it is the list key, the key of the write and the
  // id sent to unblockUser.
  const unblock = async ({ blocked_id, users }: BlockedUser) => {
    const message = `Unblock ${personName(users, 'this user')}? They will be able to message you again.`;
    // Declining the dialog ends here, with nothing written.
    if (await confirmAction({ title: 'Unblock', message, action: 'Unblock' }))
      await write('Could not unblock', () => unblockUser(me, blocked_id), {
        key: blocked_id,
        reload: blocked,
      });
  };

  return (
    <Screen>
      <LoadedList
        load={blocked}
        keyOf={(block: BlockedUser) => block.blocked_id}
        failure="Could not load who you blocked"
        empty={{ icon: 'ban-outline', title: 'No blocked users', body: 'People you block will appear here' }}
        row={(block) => {
          const name = personName(block.users, 'Unknown');
          // A block can come without its user. The `?? {}` keeps the destructuring from throwing
          // then, and all three fields are undefined.
          const { avatar_url, display_name, username } = block.users ?? {};
          return (
            <Row
              leading={<Avatar url={avatar_url} name={name} size={44} />}
              title={name}
              titleLines={1}
              subtitle={display_name && username ? `@${username}` : undefined}
              actions={
                <Button
                  small
                  kind="secondary"
                  label="Unblock"
                  accessibilityLabel={`Unblock ${name}`}
                  onPress={() => unblock(block)}
                />
              }
            />
          );
        }}
      />
    </Screen>
  );
}
