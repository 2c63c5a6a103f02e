/*
 * Draws a running room in one of three forms: a bar when docked, nothing when minimised, or the
 * full frame with stage and controls. The outer component obtains the stay, and the inner one
 * turns it into `use`, the object that the stage, the controls and the actions all share. Title,
 * subtitle and mute state are also published to the dock, whichever form is drawn.
 */
import { StyleSheet, View } from 'react-native';
import { SessionBar } from '@/components/calls/dock/Minimised';
import { RoundButton } from '@/components/calls/RoundButton';
import { SessionFrame } from '@/components/calls/SessionFrame';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import type { SessionViewProps } from '@/lib/calls/callDock';
import { usePublishDockInfo } from '@/lib/calls/callDock';
import { theme } from '@/lib/look/theme';
import type { RunningRoom } from '@/services/rooms/runRoom';
import { RoomActions } from './RoomActions';
import { SeatControls } from './SeatControls';
import { Stage } from './Stage';
import { useRoom, useStay } from './useRoom';

const KINDS = {
  'voice-room': { channel: 'vr', noun: 'room', name: 'Voice room' },
  'video-room': { channel: 'vcr', noun: 'room', name: 'Video room' },
  'live-chat': { channel: 'livechat', noun: 'live chat', name: 'Live chat' },
} as const;

/**
 * `kind` must be a key of `KINDS`: the cast isn't checked at run time, and callers read fields
 * from the result straight away.
 */
const kindOf = (kind: string) => KINDS[kind as keyof typeof KINDS];

/** A voice room, a video room, or the live chat of a group. */
export function RoomView(props: SessionViewProps) {
  // `room` falls back to `id`, for params that carry only the one.
  const { id = '', room = id, invite } = props.params;
  const stay = useStay(room, kindOf(props.kind).channel, invite);
  // `Inside` mounts only once there is a stay, so its hooks can count on one.
  return stay && <Inside {...props} stay={stay} />;
}

function Inside({
  stay,
  kind,
  params,
  minimized,
  docked,
  onMinimize,
  onClose,
}: SessionViewProps & { stay: RunningRoom }) {
  const { noun, name } = kindOf(kind);
  const use = useRoom(stay, noun, onClose);
  const { room, me, muted, reception } = use;
  // Counted for hosts only, since they are the ones who can answer a raised hand.
  const hands = me?.isHost ? (room?.people.filter(({ handRaised }) => handRaised).length ?? 0) : 0;
  const title = room?.title || params.title || name;
  // Connecting comes before raised hands. With 5 people and 2 hands the subtitle reads "5 in it ·
  // 2 asking to speak"; with neither state it is just "5 in it".
  const state = reception.unreached.length ? 'Connecting…' : hands ? `${hands} asking to speak` : null;
  const subtitle = room ? [`${room.count} in it`, state].filter(Boolean).join(' · ') : 'Joining…';
  const info = {
    title,
    subtitle,
    muted,
    onToggleMute: me?.maySpeak ? use.toggleMute : undefined,
    onEnd: onClose,
  };
  // Stands above the early returns, so the dock is informed while docked or minimised too, and the
  // hook runs on each render.
  usePublishDockInfo(info);

  if (docked) return <SessionBar info={info} style={styles.docked} />;
  if (minimized) return null;
  return (
    <SessionFrame
      title={title}
      subtitle={subtitle}
      onMinimize={onMinimize}
      actions={room && <RoomActions use={use} room={room} />}
      controls={
        <>
          <SeatControls use={use} />
          <RoundButton icon="exit-outline" label="Leave" look="end" onPress={onClose} />
        </>
      }
    >
      {room ? (
        <Stage use={use} room={room} />
      ) : (
        <View style={styles.waiting}>
          <ZelkoLoader />
        </View>
      )}
    </SessionFrame>
  );
}

const styles = StyleSheet.create({
  docked: { backgroundColor: theme.darkCard },
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
