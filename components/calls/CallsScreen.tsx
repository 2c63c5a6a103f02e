/*
 * Lists the user's calls page by page and lets each be returned from its row. `CallsScreen` loads
 * the pages and reloads them when a call ends, `describe` turns the stored fields of a call into
 * words and a missed flag, and `CallRow` draws them. Tapping a row opens the chat with that
 * person, while its button starts a new call of the same type.
 */
import { Stack, useRouter } from 'expo-router';
import { useEffect } from 'react';
import { Avatar } from '@/components/ui/Avatar';
import { HeaderIcon, IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { usePages } from '@/components/ui/load/usePages';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { useSurfaceColors } from '@/lib/look/theme';
import { videoClock } from '@/lib/time/mediaClock';
import { formatInboxTime } from '@/lib/time/time';
import { usePageTips } from '@/lib/tips/pageTips';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { CALLS_PAGE, type CallWithOther, listCalls, watchEndedCalls } from '@/queries/calls/calls';
import { startCall } from '@/services/calls/startCall';

/** Missed, incoming and outgoing calls, with how long they lasted. */
export function CallsScreen() {
  const router = useRouter();
  // The hooks below run on every render, so without a user id they get an empty one instead of
  // being skipped.
  const me = useMyUserId() ?? '';
  // The last loaded call is the cursor: its `started_at` is passed on to get the next page, and
  // the first page is asked for without one.
  const calls = usePages(['calls'], (last?: CallWithOther) => listCalls(me, last?.started_at), CALLS_PAGE);
  usePageTips('calls');
  // A call ends above this screen, which never loses its focus.
  useEffect(() => watchEndedCalls(calls.reload), []);

  const settings = () => (
    <HeaderIcon
      icon="settings-outline"
      label="Call settings"
      onPress={() => router.push('/settings/calls')}
    />
  );
  return (
    <Screen>
      <Stack.Screen options={{ headerRight: settings }} />
      <LoadedList
        load={calls}
        failure="Could not load your calls"
        empty={{
          icon: 'call-outline',
          title: 'No calls yet',
          body: 'Open a chat and tap the phone or the camera at the top.',
        }}
        row={(call) => <CallRow call={call} />}
      />
    </Screen>
  );
}

function describe({ caller_id, otherId, status, busy, answered_at, ended_at }: CallWithOther) {
  // Seen from the other person: if they placed the call, it came in to me.
  const isIncoming = caller_id === otherId;
  const way = isIncoming ? 'Incoming' : 'Outgoing';
  // A length needs both times, and a call that has them is never missed, whatever its status.
  // Answered at 10:00:00 and ended at 10:01:30 gives 90000 ms, so `videoClock` gets 90 seconds.
  if (answered_at && ended_at) {
    return {
      text: `${way} · ${videoClock((Date.parse(ended_at) - Date.parse(answered_at)) / 1000)}`,
      isMissed: false,
    };
  }
  // A call turned down because the line was busy is not a refusal. With status "declined" and
  // `busy` set, an incoming call therefore counts as missed, and an outgoing one reads "Busy".
  const isDeclined = status === 'declined' && !busy;
  // Whatever came in and was neither completed nor refused is missed; `CallRow` colours it as
  // danger. An outgoing call is never marked so.
  if (isIncoming) return { text: isDeclined ? 'Declined' : 'Missed', isMissed: !isDeclined };
  return { text: `${way} · ${busy ? 'Busy' : isDeclined ? 'Declined' : 'No answer'}`, isMissed: false };
}

function CallRow({ call }: { call: CallWithOther }) {
  const router = useRouter();
  const colors = useSurfaceColors();
  const { conversation_id: conversationId, otherId: otherUserId, type } = call;
  const otherName = personName(call.other);
  const otherAvatar = call.other?.avatar_url ?? null;
  const { text, isMissed } = describe(call);
  return (
    <Row
      oneLine
      title={otherName}
      subtitle={`${text} · ${formatInboxTime(call.started_at)}`}
      subtitleColor={isMissed ? colors.danger : undefined}
      leading={<Avatar url={otherAvatar} name={otherName} size={46} />}
      accessory={null}
      onPress={() =>
        router.push({ pathname: '/chat/[id]', params: { id: conversationId, title: otherName, otherUserId } })
      }
      actions={
        <IconButton
          icon={type === 'video' ? 'videocam-outline' : 'call-outline'}
          label={`${type === 'video' ? 'Video' : 'Voice'} call with ${otherName}`}
          color={colors.accent}
          onPress={() => startCall({ conversationId, otherUserId, otherName, otherAvatar }, type)}
        />
      }
    />
  );
}
