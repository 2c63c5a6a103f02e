/*
 * Subscribes to messages, streams, voice chats and due reminders for one person and turns each
 * into a banner or a phone notification. Every handler first decides whether the event deserves a
 * notice, looking up facts where needed, and then hands an item to deliver, which picks the way by
 * whether the app is active. The subscriptions live as long as the user id stays the same, so
 * handlers read the current path and show callback from a ref.
 */
import { usePathname } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { reloadAll } from '@/components/ui/load/loads';
import { isCallActive } from '@/lib/calls/callState';
import {
  type Arrival,
  describeStream,
  describeVoiceChat,
  isMuted,
  isQuietTime,
} from '@/lib/chat/bannerRules';
import { tap } from '@/lib/feedback/haptics';
import { playNotifySound } from '@/lib/feedback/playNotifySound';
import { getPrefs } from '@/lib/settings/prefs';
import { isActive } from '@/platform/appState';
import { doIFollow, type RoomRow, type StreamRow, subscribeToLiveStarts } from '@/queries/inbox/arrivals';
import { followMyChats } from '@/queries/inbox/chatFeed';
import { type ReminderRow, subscribeToDueReminders } from '@/queries/interactive/reminders';
import { messageAlert } from '@/services/notifications/messageAlert';
import { chatFacts, myFacts, personFacts } from '@/services/notifications/noticeFacts';
import {
  type LocalMessageNotification,
  showLocalMessageNotification,
} from '@/services/notifications/notifications';
import { followSettings } from '@/services/settings/followSettings';
/**
 * What a banner needs to draw itself and to open its target. An empty preview leaves out the
 * second line, a null avatarUrl the picture.
 */
export type BannerItem = {
  title: string;
  preview: string;
  avatarUrl: string | null;
  route: { pathname: string; params: Record<string, string> };
};

/**
 * Gives the id of the chat in view, so "/chat/abc" yields "abc" and "/chat/abc/info" yields null.
 * An app that isn't active has no open chat, whatever its path says.
 */
const openChatOf = (path: string) => (isActive() ? (/^\/chat\/([^/]+)$/.exec(path)?.[1] ?? null) : null);

/** Hears what arrives for the person: a banner while they look at the app, else a notification of the phone. */
export function useAlerts(me: string | null, show: (item: BannerItem) => void) {
  const path = usePathname();
  // Refreshed on each render. As effect dependencies, path and show would tear down and rebuild
  // all subscriptions with every navigation, and show is a new function on each render of the
  // banner.
  const latest = useRef({ path, show });
  latest.current = { path, show };

  // Made once and then changed in place: messageAlert gets this very set with each message, and
  // opening a chat takes its id out.
  const [alerted] = useState(() => new Set<string>());

  // A chat that was opened has a first message again.
  useEffect(() => void alerted.delete(openChatOf(path) ?? ''), [path, alerted]);

  useEffect(() => {
    if (!me) return;
    // Another account must not inherit the chats noted for the one before.
    alerted.clear();

    const deliver = (
      item: BannerItem,
      notification: Omit<LocalMessageNotification, 'title' | 'body' | 'silent'>,
      wasAway = false,
    ) => {
      // Read at each delivery, so a changed setting counts from the next notice on without
      // subscribing again.
      const { notify_in_app_sound, notify_in_app_vibration } = getPrefs();
      // Someone who was away when the message came gets the notification even if they return
      // during the lookups.
      if (wasAway || !isActive()) {
        const { title, preview } = item;
        return showLocalMessageNotification({
          ...notification,
          title,
          body: preview || 'New message',
          silent: !notify_in_app_sound,
        });
      }
      // A message sent silently still shows its banner, only without vibration and sound. Streams,
      // voice chats and reminders don't set sentSilently, so for them the settings alone decide.
      if (notify_in_app_vibration && !notification.sentSilently) tap();
      if (notify_in_app_sound && !notification.sentSilently) playNotifySound();
      latest.current.show(item);
    };

    const onMessage = async (message: Arrival) => {
      // Taken before the await, since the app may become active or inactive while messageAlert
      // works.
      const wasAway = !isActive();
      const openChat = openChatOf(latest.current.path);
      const alert = await messageAlert(message, {
        me,
        prefs: getPrefs(),
        openChat,
        inCall: isCallActive(),
        alerted,
      });
      if (!alert) return;
      const { conversationId, messageId, chatTitle, otherUserId, sentSilently, locked, avatarUrl } = alert;
      // Route params are strings, so a missing other user travels as an empty one.
      const params = { id: conversationId, title: chatTitle, otherUserId: otherUserId ?? '' };
      await deliver(
        { ...alert, route: { pathname: '/(app)/chat/[id]', params } },
        {
          conversationId,
          messageId,
          chatTitle,
          otherUserId,
          sentSilently,
          locked,
          icon: avatarUrl ?? undefined,
        },
        wasAway,
      );
    };

    // The checks that streams and voice chats share. wantsLive holds back streams only; a snooze
    // or quiet time stops both.
    const deliverLive = async (
      kind: 'live' | 'voice_room',
      id: string,
      conversationId: string,
      item: Omit<BannerItem, 'route'>,
    ) => {
      const { wantsLive, snoozedUntil } = await myFacts();
      if ((kind === 'live' && !wantsLive) || isMuted(snoozedUntil) || isQuietTime(getPrefs(), isCallActive()))
        return;
      const pathname = kind === 'live' ? '/(app)/live/[id]' : '/(app)/voice-room/[id]';
      return deliver(
        { ...item, route: { pathname, params: { id } } },
        { conversationId, data: { kind, id }, icon: item.avatarUrl ?? undefined },
      );
    };

    const onStream = async ({ id, host_id, status, title }: StreamRow) => {
      // The follow lookup comes last, so it is skipped for one's own streams and for those with a
      // status other than "live". A row without a status counts as live.
      if (host_id === me || (status && status !== 'live') || !(await doIFollow(me, host_id))) return;
      const host = await personFacts(host_id);
      await deliverLive('live', id, '', {
        ...describeStream(host, title),
        avatarUrl: host?.avatar_url ?? null,
      });
    };

    const onRoom = async ({ id, host_id, conversation_id, title }: RoomRow) => {
      // Only voice chats that belong to a conversation are announced, and not to their own host. A
      // muted chat ends it before the host is looked up.
      if (!conversation_id || host_id === me) return;
      const group = await chatFacts(conversation_id);
      if (!group || isMuted(group.mutedUntil)) return;
      const host = await personFacts(host_id);
      await deliverLive('voice_room', id, conversation_id, {
        ...describeVoiceChat(host, group.name, title),
        avatarUrl: host?.avatar_url ?? null,
      });
    };

    // It was asked for, so quiet times don't hold it back.
    const onReminder = async ({ title }: ReminderRow) => {
      // Comes before the delivery, so a notice that fails doesn't keep the reminders from
      // reloading.
      reloadAll(['reminders']);
      await deliver(
        {
          title: '⏰ Reminder',
          preview: title,
          avatarUrl: null,
          route: { pathname: '/(app)/reminders', params: {} },
        },
        { conversationId: '', data: { url: '/reminders' } },
      );
    };

    // What fails here was a notice, not the message itself.
    const quietly =
      <Row>(handler: (row: Row) => Promise<void>) =>
      (row: Row) =>
        void handler(row).catch(() => {});

    const stopReminders = subscribeToDueReminders(me, quietly(onReminder));
    const stopSettings = followSettings(me);
    const stopMessages = followMyChats(me, { onMessage: quietly(onMessage) });
    const stopLive = subscribeToLiveStarts(quietly(onStream), quietly(onRoom));
    // Runs on sign-out, on a change of account and on unmount. Otherwise the old handlers would go
    // on delivering for the former user id.
    return () => {
      stopReminders();
      stopSettings();
      stopMessages();
      stopLive();
    };
  }, [me, alerted]);
}
