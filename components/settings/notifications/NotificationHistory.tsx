/*
 * Lists the logged notifications page by page, with a clear button in the header once there are
 * rows. `NotificationHistory` owns the paged load and the clearing; `Entry` draws one row and
 * works out where a tap on it leads. Clearing asks first, then deletes the log for this user and
 * reloads the same paged list.
 */
import { Stack, useRouter } from 'expo-router';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { usePages } from '@/components/ui/load/usePages';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import type { IconName } from '@/lib/look/icons';
import { space } from '@/lib/look/theme';
import { lookUp } from '@/lib/text/lookUp';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import {
  clearNotificationLog,
  listNotificationLog,
  NOTIFICATION_LOG_PAGE_SIZE,
  type NotificationLogRow,
  parseNotificationKind,
} from '@/queries/settings/notificationLog';

/**
 * Kinds not named here fall back to the bell icon in `Entry`.
 */
const ICONS: Record<string, IconName> = {
  follow: 'person-add-outline',
  profile_like: 'heart-outline',
  reaction: 'happy-outline',
};

export function NotificationHistory() {
  const me = useMyUserId() ?? '';
  // The creation time of the last row loaded is the cursor for the next page; the first page is
  // asked for without one. Nothing is fetched until the user id is known.
  const log = usePages(
    ['notification-log'],
    (last?: NotificationLogRow) => listNotificationLog(me, last?.created_at),
    NOTIFICATION_LOG_PAGE_SIZE,
    { enabled: !!me },
  );
  const { write } = useWrite();
  // Governs both the clear button and the explanation above the list, so neither shows while the
  // first page loads or when the log is empty.
  const hasRows = !!log.data?.length;

  const confirmClear = async () => {
    const effect = 'This only clears the list here. Notifications on your phone stay.';
    if (await confirmDestructive('Clear notification history?', effect, 'Clear'))
      await write('Could not clear', () => clearNotificationLog(me), { reload: log });
  };

  return (
    <Screen>
      <Stack.Screen
        options={{
          headerRight: () =>
            hasRows && <HeaderIcon icon="trash-outline" label="Clear" onPress={confirmClear} />,
        }}
      />
      <LoadedList
        load={log}
        failure="Could not load your notifications"
        header={
          hasRows ? (
            <Words kind="muted" style={{ padding: space.l }}>
              Alerts we sent you about follows, likes and reactions. New-message alerts aren’t listed: your
              chats have those.
            </Words>
          ) : null
        }
        empty={{
          icon: 'notifications-outline',
          title: 'No notifications yet',
          body: 'When someone follows you, likes your profile or reacts to your message, it shows up here.',
        }}
        row={(entry: NotificationLogRow) => <Entry entry={entry} />}
      />
    </Screen>
  );
}

function Entry({ entry }: { entry: NotificationLogRow }) {
  const router = useRouter();
  // The stored `kind` can carry the id of the person who acted as well, so it is split before it
  // is compared or used to find an icon.
  const { kind, actorId } = parseNotificationKind(entry.kind);
  // A follow or a profile like is about a person, so a conversation id on such a row is ignored
  // and the tap opens the profile. Other kinds prefer the chat and fall back to the person when
  // there is none.
  const chatId = kind === 'follow' || kind === 'profile_like' ? null : entry.conversation_id;
  const open = () => {
    if (chatId)
      router.push({ pathname: '/(app)/chat/[id]', params: { id: chatId, title: entry.title || 'Chat' } });
    else if (actorId) router.push({ pathname: '/(app)/user/[id]', params: { id: actorId } });
  };
  // With neither a chat nor a person to open, `onPress` stays undefined. The delivery note needs
  // an explicit `false`; a missing value adds nothing.
  return (
    <Row
      icon={lookUp(ICONS, kind) ?? 'notifications-outline'}
      title={entry.title || 'Notification'}
      titleLines={1}
      subtitle={entry.body}
      subtitleLines={3}
      onPress={chatId || actorId ? open : undefined}
    >
      <Words kind="caption">
        {formatInboxTime(entry.created_at)}
        {entry.delivered === false && ' · Not delivered to your phone'}
      </Words>
    </Row>
  );
}
