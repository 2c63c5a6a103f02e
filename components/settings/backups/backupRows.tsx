/*
 * Rows for making a backup and for sharing the latest one, each with its own write, so other
 * screens only supply texts and callbacks.
 */
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { useMyUserId } from '@/lib/user/session';
import { runBackup, shareLatestBackup } from '@/services/settings/backups';

/** `onEnd` follows a failure too, which is part of the history. */
export function BackUpNowRow({ onDone, onEnd }: { onDone: (bytes: number) => void; onEnd?: () => unknown }) {
  const me = useMyUserId() ?? '';
  const { write, busy } = useWrite();
  const backUp = async () => {
    // The result is falsy after a failure, so onDone gets a size only from a backup that was made.
    const made = await write('Backup failed', () => runBackup(me));
    if (made) onDone(made.value.bytes);
    onEnd?.();
  };
  return (
    <Row icon="save-outline" title={busy ? 'Backing up…' : 'Back up now'} disabled={busy} onPress={backUp} />
  );
}

export function ShareBackupRow({ title, subtitle }: { title: string; subtitle?: string }) {
  const me = useMyUserId() ?? '';
  const { write } = useWrite();
  const share = async () => {
    // Two outcomes differ here: a failed write gives nothing at all, while a share that ran but
    // found no file gives a falsy value. Only the second leads to the alert.
    const shared = await write('Could not share', () => shareLatestBackup(me));
    // The last backup may be another phone's.
    if (shared && !shared.value) showAlert('Nothing to share', 'Back up first, then share the file.');
  };
  return <Row icon="share-outline" title={title} subtitle={subtitle} onPress={share} />;
}
