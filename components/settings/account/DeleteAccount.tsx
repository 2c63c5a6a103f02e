/*
 * Deletes the account after two confirmations in a row. The wallet is loaded in advance so that
 * the first dialog can add a warning about money to its text. `handleDelete` leads to `askAgain`,
 * and only a yes there starts the deletion.
 */
import { withMoneyWarning } from '@/components/commerce/wallet/money';
import { Button } from '@/components/ui/Button';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { getWallet } from '@/queries/commerce/wallet';
import { deleteAccount } from '@/services/account/account';

/** Asks twice. Afterwards the sign-in screens say enough. */
export function DeleteAccount() {
  const me = useMyUserId() ?? '';
  // The dialog doesn't wait for this load: tapped early, the button passes undefined to
  // `withMoneyWarning`.
  const wallet = useLoad(['money wallet', me], () => getWallet(me));
  const { write, busy } = useWrite();
  const askAgain = async () => {
    const isSure = await confirmDestructive(
      'Are you absolutely sure?',
      'Your account will be gone forever.',
      'Confirm delete',
    );
    // Not awaited, since nothing follows it here; `busy` changes the label and disables the button
    // during the write.
    if (isSure) write('Error', deleteAccount);
  };
  const handleDelete = async () => {
    const isSure = await confirmDestructive(
      'Delete account',
      withMoneyWarning(
        'This will permanently delete your account, all your messages, and all your data. This cannot be undone.',
        wallet.data,
      ),
      'Delete my account',
    );
    // A refusal in either dialog ends the chain with nothing changed.
    if (isSure) askAgain();
  };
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
