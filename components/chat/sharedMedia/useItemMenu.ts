/*
 * Gathers the actions for a shared item: finding it in the chat, opening it, and the long-press
 * menu that offers these. The menu's entries call the same functions that are returned for direct
 * presses, so both ways behave alike. One check, `isLocked`, decides about protection, and its
 * result shapes both the menu and what opening does. Nothing is stored here; each call works from
 * the item it gets.
 */
import { useRouter } from 'expo-router';
import { shortDate } from '@/components/chat/sharedMedia/sharedMediaRows';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { showAlert } from '@/lib/feedback/alerts';
import { ownMedia } from '@/lib/media/ownMedia';
import { viewerRoute } from '@/lib/media/viewerRoute';
import { openLink, openOutside } from '@/lib/navigation/links';
import { isWebLink } from '@/lib/navigation/webLinks';
import { copyText } from '@/platform/clipboard';
import type { SharedAccess, SharedKind, SharedMediaItem } from '@/queries/chat/sharedMedia';

const PROTECTED =
  'Admins turned off saving in this chat. Files open outside the app and would be saved to your phone, so they stay closed here.';
const PROTECTED_DIRECT = 'Content protection is on in this chat.';

/** What can be done with something that was shared. */
export function useItemMenu(chat: {
  id: string;
  title?: string;
  kind: SharedKind;
  access: SharedAccess;
  me: string;
}) {
  const { id, title, kind, access, me } = chat;
  const router = useRouter();
  const sheet = useActionSheet();
  // Protection covers what others sent. The person's own items stay open to them even in a locked
  // chat.
  const isLocked = (item: SharedMediaItem) => access.locked && item.sender_id !== me;

  // `msg` tells the chat which message is meant. The optional params are spread in only when they
  // have a value, so no empty ones reach the route.
  const showInChat = (item: SharedMediaItem) =>
    router.push({
      pathname: '/chat/[id]',
      params: {
        id,
        msg: item.id,
        ...(title && { title }),
        ...(access.otherUserId && { otherUserId: access.otherUserId }),
        ...(access.type && { convType: access.type }),
      },
    });

  const openMedia = (item: SharedMediaItem) => {
    if (!item.media_url) return;
    const media = {
      chat: id,
      uri: item.media_url,
      type: item.media_type === 'video' ? 'video' : 'image',
      title: title || 'Media',
    };
    // Protected media still opens, unlike a protected file: the lock is handed on to the viewer's
    // route.
    router.push(viewerRoute(media, isLocked(item)));
  };

  const openFile = (item: SharedMediaItem) => {
    if (!item.media_url) return;
    // A protected file stops here with an explanation, worded differently for a direct chat,
    // before anything leaves the app.
    if (isLocked(item))
      return showAlert('Protected file', access.type === 'dm' ? PROTECTED_DIRECT : PROTECTED);
    const address = ownMedia(item.media_url);
    // An address that isn't a web link is not opened, and the press then does nothing.
    if (isWebLink(address)) openOutside(address);
  };

  const openUrl = (url: string) => openLink(url, router);

  // Entries depend on the tab, the lock and the link. A voice message, or a protected file, offers
  // only "Show in chat"; a protected link can be opened but not copied.
  const show = (item: SharedMediaItem, url?: string) => {
    // Gives a list of one action or none, so that spreading it leaves out what doesn't apply.
    // Entries using `url!` are shown only when there is a url.
    const entry = (
      shown: boolean,
      icon: ActionSheetAction['icon'],
      label: string,
      onPress: () => unknown,
    ): ActionSheetAction[] => (shown ? [{ icon, label, onPress }] : []);
    sheet.show({
      title: shortDate(item.created_at),
      actions: [
        ...entry(true, 'chatbubble-outline', 'Show in chat', () => showInChat(item)),
        ...entry(kind === 'media', 'expand-outline', 'Open', () => openMedia(item)),
        ...entry(kind === 'file' && !isLocked(item), 'open-outline', 'Open', () => openFile(item)),
        ...entry(!!url, 'open-outline', 'Open link', () => openUrl(url!)),
        ...entry(!!url && !isLocked(item), 'copy-outline', 'Copy link', () => copyText(url!)),
      ],
    });
  };

  return { isLocked, show, showInChat, openMedia, openFile, openUrl };
}
