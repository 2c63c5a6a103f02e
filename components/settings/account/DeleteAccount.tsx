import { withMoneyWarning } from '@/components/commerce/wallet/money';
import { Button } from '@/components/ui/Button';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { getWallet } from '@/queries/commerce/wallet';
import { deleteAccount } from '@/services/account/account';

/** Asks twice. Afterwards the sign-in screens say enough. */
export function DeleteAccount() {
  const me = useMyUserId() ?? '';
  const wallet = useLoad(['money wallet', me], () => getWallet(me));
  const { write, busy } = useWrite();
  const askAgain = () =>
    showAlert('Are you absolutely sure?', 'Your account will be gone forever.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Confirm delete', style: 'destructive', onPress: () => write('Error', deleteAccount) },
    ]);
  const handleDelete = () =>
    showAlert(
      'Delete account',
      withMoneyWarning(
        'This will permanently delete your account, all your messages, and all your data. This cannot be undone.',
        wallet.data,
      ),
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
