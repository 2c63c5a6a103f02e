import { showAlert } from '@/lib/feedback/alerts';
import { fileIcon } from '@/lib/media/fileIcon';
import { ownMedia } from '@/lib/media/ownMedia';
import { openOutside } from '@/lib/navigation/links';
import { isWebLink } from '@/lib/navigation/webLinks';
import { BadgeIcon, CardRow } from './CardRow';

/** A file, opened outside the app unless the chat keeps its media to itself. */
export function FileBubble(props: { url: string; name?: string | null; isMine: boolean; locked?: boolean }) {
  const { isMine, locked = false } = props;
  const url = ownMedia(props.url);
  const name = props.name || 'File';
  const open = () => {
    if (locked) {
      return showAlert(
        'Protected file',
        'Admins turned off saving in this chat. Files open outside the app and would be saved to your phone, so they stay closed here.',
      );
    }
    // The sender wrote the address: other schemes would reach into the phone.
    if (isWebLink(url)) openOutside(url);
  };
  return (
    <CardRow
      picture={<BadgeIcon icon={fileIcon(name)} isMine={isMine} />}
      title={name}
      titleLines={2}
      subtitle={locked ? 'Protected · can’t be saved' : 'Tap to open'}
      icon={locked ? 'lock-closed-outline' : 'open-outline'}
      isMine={isMine}
      label={locked ? `${name}, protected file` : `Open ${name}`}
      onPress={open}
    />
  );
}
