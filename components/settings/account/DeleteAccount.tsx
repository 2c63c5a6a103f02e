import { Button } from '@/components/ui/Button';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { deleteAccount } from '@/services/account/account';

/** Asks twice. Afterwards the sign-in screens say enough. */
export function DeleteAccount() {
  const [busy, run] = useBusy();
  const confirmed = () =>
    run(async () => {
      const { error } = await deleteAccount();
      if (error) showAlert('Error', error.message);
    });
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
