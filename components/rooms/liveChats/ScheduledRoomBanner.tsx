/*
 * Shows the next planned live chat with a text that counts down, a reminder toggle and, for
 * admins, a menu to start or cancel it. A timer moves `now` forward, and the countdown is worked
 * out from that on each render. Cancelling and changing the reminder each go through a write that
 * reloads the data it affects.
 */
import { useEffect, useState } from 'react';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { IconButton } from '@/components/ui/IconButton';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { serverToLocal } from '@/lib/backend/serverClock';
import { useSurfaceColors } from '@/lib/look/theme';
import { formatMinutes } from '@/lib/text/amounts';
import { formatDateTime } from '@/lib/time/days';
import { useMyUserId } from '@/lib/user/session';
import { createReminder, deleteReminder } from '@/queries/interactive/reminders';
import { cancelScheduledChat, getChatReminder, getNextScheduledChat } from '@/queries/rooms/liveChats';
import { Banner } from './Banner';
import { liveChatKey } from './useLiveRoom';

const MINUTE = 60_000;

/** A chat's next planned live chat, with a countdown and a reminder. Admins start it or call it off. */
export function ScheduledRoomBanner({
  conversationId,
  isAdmin,
  onStart,
}: {
  conversationId: string;
  isAdmin: boolean;
  onStart: (planId: string) => unknown;
}) {
  const sheet = useActionSheet();
  const { write } = useWrite();
  // Starts with the chat's shared key, so whatever reloads that key refreshes the plan too.
  const next = useLoad([...liveChatKey(conversationId), 'next'], () => getNextScheduledChat(conversationId));
  const plan = next.data;
  const [now, setNow] = useState(Date.now);
  // Ticks only while there is a plan. `now` is set at once because it may be old by the time a
  // plan arrives.
  useEffect(() => {
    if (!plan) return;
    setNow(Date.now());
    // Every 15 seconds, so the minute shown lags by no more than about that.
    const clock = setInterval(() => setNow(Date.now()), MINUTE / 4);
    return () => clearInterval(clock);
  }, [plan]);
  // Has to stay below the hooks, which must run in the same order on each render.
  if (!plan) return null;

  const title = plan.title || 'Live chat';
  // Rounded up: 90 seconds left gives 2 and 10 seconds gives 1, so 0 or less means the start has
  // come. Then the text is "Starting soon" and the reminder goes away. From 1440 minutes, a full
  // day, the date is shown instead of a countdown.
  const minutes = Math.ceil((serverToLocal(plan.starts_at) - now) / MINUTE);
  const when =
    minutes <= 0
      ? 'Starting soon'
      : minutes < 24 * 60
        ? `Starts in ${formatMinutes(minutes)}`
        : formatDateTime(plan.starts_at);
  const callOff = () => write('Could not cancel it', () => cancelScheduledChat(plan.id), { reload: next });
  const offer = () =>
    sheet.show({
      title,
      actions: [
        { label: 'Start now', icon: 'radio-outline', onPress: () => onStart(plan.id) },
        { label: 'Cancel live chat', icon: 'trash-outline', destructive: true, onPress: callOff },
      ],
    });
  return (
    <Banner icon="calendar-outline" title={title} text={when}>
      {minutes > 0 && <Reminder id={plan.id} title={title} startsAt={plan.starts_at} />}
      {isAdmin && <IconButton icon="ellipsis-horizontal" label="Live chat options" onPress={offer} />}
    </Banner>
  );
}

function Reminder({ id, title, startsAt }: { id: string; title: string; startsAt: string }) {
  const me = useMyUserId() ?? '';
  const { accent } = useSurfaceColors();
  const { write } = useWrite();
  const reminder = useLoad(['live-chat-reminder', id], () => getChatReminder(id));
  // Undefined while loading, which disables the button. Otherwise a press could create a second
  // reminder before the first is known.
  const set = reminder.data;
  // Deletes by the reminder's own id, but creates with the plan's id as target.
  const toggle = async () =>
    set
      ? deleteReminder(set.id)
      : createReminder(me, {
          title: `${title} starts`,
          due_at: new Date(startsAt),
          target_kind: 'voice_chat',
          target_id: id,
        });
  return (
    <IconButton
      icon={set ? 'notifications' : 'notifications-outline'}
      label={set ? 'Remove reminder' : 'Remind me'}
      color={accent}
      disabled={set === undefined}
      onPress={() => write('Could not change the reminder', toggle, { reload: reminder })}
    />
  );
}
