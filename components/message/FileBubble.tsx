/*
 * Shows a sent file as a card with an icon chosen by its extension, and opens its address through
 * the system on a tap. In a locked chat the tap only explains why the file stays closed.
 */
import { Linking } from 'react-native';
import { showAlert } from '@/lib/alerts';
import type { IconName } from '@/lib/icons';
import { isWebLink } from '@/lib/webLinks';
import { BadgeIcon, CardRow } from './CardRow';

/**
 * Extensions are separated by spaces and must be lower case, because `fileIcon` lowers the name
 * before it compares.
 */
const ICONS: [IconName, string][] = [
  ['document-text', 'pdf'],
  ['document-text-outline', 'doc docx odt rtf txt md'],
  ['grid', 'xls xlsx csv numbers'],
  ['easel', 'ppt pptx key'],
  ['archive', 'zip tar gz 7z rar'],
];

/**
 * "Report.PDF" becomes "pdf" and gives `document-text`. Without a dot `lastIndexOf` is -1, so the
 * whole name is compared. Splitting the list makes only whole extensions match; unknown ones get
 * `document`.
 */
export function fileIcon(name: string): IconName {
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  return ICONS.find(([, extensions]) => extensions.split(' ').includes(extension))?.[0] ?? 'document';
}

/** A file, opened outside the app unless the chat keeps its media to itself. */
export function FileBubble(props: { url: string; name?: string | null; isMine: boolean; locked?: boolean }) {
  const { url, isMine, locked = false } = props;
  const name = props.name || 'File';
  // The handler is set even when locked, so that the tap can still give its reason.
  const open = () => {
    if (locked) {
      return showAlert(
        'Protected file',
        'Admins turned off saving in this chat. Files open outside the app and would be saved to your phone, so they stay closed here.',
      );
    }
    // The sender wrote the address: other schemes would reach into the phone.
    if (isWebLink(url)) Linking.openURL(url).catch(() => {});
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
