import { Button } from '@/components/ui/Button';
import { useWrite } from '@/components/ui/load/useWrite';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { deleteAccount } from '@/services/account/account';
import { pruneBackups } from '@/services/settings/backups';

/** Asks twice. Afterwards the sign-in screens say enough. */
export function DeleteAccount() {
  const me = useMyUserId() ?? '';
  const { write, busy } = useWrite();
  const confirmed = async () => {
    // The screen is gone by then, with nobody left to tell of a failure.
    if (await write('Error', deleteAccount)) await pruneBackups(me, 0).catch(() => {});
  };
  const askAgain = () =>
    showAlert('Are you absolutely sure?', 'Your account will be gone forever.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Confirm delete', style: 'destructive', onPress: confirmed },
    ]);
  const handleDelete = () =>
    showAlert(
      'Delete account',
      'This will permanently delete your account, all your messages, and all your data. This cannot be undone.',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Delete my account', style: 'destructive', onPress: askAgain },
      ],
    );
  return (
    <Button
      kind="destructive"
      icon="trash-outline"
      label={busy ? 'Deleting…' : 'Delete account'}
      disabled={busy}
      onPress={handleDelete}
      style={{ marginTop: space.xl }}
    />
  );
}
