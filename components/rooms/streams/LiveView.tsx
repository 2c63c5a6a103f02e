/*
 * Shows a live stream to its host or a viewer, full screen or as a dock entry. LiveView enters the
 * room and hands the stay to Live, which takes state and actions from useRoom, publishes title,
 * picture and controls to the dock, and draws the frame. Until both the room and my own seat are
 * known, it shows a joining frame, or the locked door if entry was refused for that reason. The
 * state of the sheets and the chat draft lives in Live, above the parts that come and go.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Portrait } from '@/components/calls/Portrait';
import { RoundButton } from '@/components/calls/RoundButton';
import { SessionFrame, usePictureFit } from '@/components/calls/SessionFrame';
import { SeatControls } from '@/components/rooms/room/SeatControls';
import { usePersonMenu } from '@/components/rooms/room/usePersonMenu';
import { useRoom, useStay } from '@/components/rooms/room/useRoom';
import { TipGiftModal } from '@/components/rooms/TipGiftModal';
import { ReportModal } from '@/components/settings/safety/ReportModal';
import { copyAppLink } from '@/components/ui/copyAppLink';
import type { SessionViewProps } from '@/lib/calls/callDock';
import { usePublishDockInfo } from '@/lib/calls/callDock';
import { StreamView } from '@/platform/rtc';
import type { RunningRoom } from '@/services/rooms/runRoom';
import { LockedStream } from './LockedStream';
import { StreamChat } from './StreamChat';

/** A live stream, for its host and for those who watch. */
export function LiveView(props: SessionViewProps) {
  const stay = useStay(props.params.id ?? '', 'stream');
  // Live is mounted only with a stay, so its hooks can count on a room store being there.
  return stay && <Live {...props} stay={stay} />;
}

function Live({
  stay,
  params: { id = '' },
  minimized,
  onMinimize,
  onClose,
}: SessionViewProps & { stay: RunningRoom }) {
  const use = useRoom(stay, 'stream', onClose);
  const openMenu = usePersonMenu(use);
  // One value for both sheets, so tipping and reporting cannot be open together.
  const [sheet, setSheet] = useState<'tip' | 'report' | null>(null);
  const fit = usePictureFit();
  // Held here because StreamChat unmounts while minimised and would lose a half-written line.
  const draft = useState('');
  const { room, me, outside, captured, reception } = use;
  const host = room?.people.find((person) => person.id === room.hostId);
  const isHost = !!me?.isHost;
  // A host always counts as reached. For a viewer, a single entry in unreached is enough to hide
  // the picture.
  const isReached = isHost || !reception.unreached.length;
  // Without a picture the portrait takes its place. It reads 'The camera is off' if the host is
  // present and reached, otherwise 'Connecting…'.
  const picture = host && isReached ? use.pictureOf(host) : undefined;
  const title = room?.title || 'Live stream';
  // The host is in the count but is not a viewer: 13 with the host present gives '12 watching'. If
  // the host is not among the people, nothing is taken off.
  const subtitle = room ? `${room.count - (host ? 1 : 0)} watching · ${host?.name ?? 'Live'}` : undefined;
  // For the host, leaving means ending the stream for everybody, after a question; a viewer just
  // closes. The dock uses the same function.
  const leave = isHost ? use.endForAll : onClose;
  usePublishDockInfo({
    title,
    subtitle,
    avatarUrl: host?.avatarUrl,
    videoStreamURL: picture,
    muted: use.muted,
    isHosting: isHost,
    onToggleMute: isHost ? use.toggleMute : undefined,
    onEnd: leave,
  });
  // This must stay below the hooks: they keep the room state and the dock info up to date while
  // nothing is drawn.
  if (minimized) return null;

  const close = <RoundButton small icon="close" label="Leave" onPress={onClose} />;
  // Of the ways to be outside, only 'locked' has something to show here; useRoom closes the view
  // for the others it reports.
  if (!room || !me) {
    return (
      <SessionFrame title={title} subtitle={outside ? undefined : 'Joining…'} actions={close}>
        {outside === 'locked' && <LockedStream id={id} onUnlock={stay.unlock} onClose={onClose} />}
      </SessionFrame>
    );
  }
  // Only a picture captured here by the front camera is mirrored. With none captured the
  // comparison is false, so a received picture keeps its direction.
  const mirror = captured.picture?.source === 'front';
  return (
    <SessionFrame
      title={title}
      subtitle={subtitle}
      onMinimize={onMinimize}
      picture={
        picture && <StreamView address={picture} mirror={mirror} fit={fit} style={StyleSheet.absoluteFill} />
      }
      actions={
        <>
          <RoundButton small icon="link" label="Copy link" onPress={() => copyAppLink(`/live/${id}`)} />
          {!isHost && <RoundButton small icon="flag" label="Report" onPress={() => setSheet('report')} />}
          {!isHost && close}
        </>
      }
      controls={
        isHost && (
          <>
            <SeatControls use={use} />
            <RoundButton icon="stop" label="End" look="end" onPress={leave} />
          </>
        )
      }
    >
      <View style={styles.fill}>
        {!picture && (
          <Portrait
            name={host?.name ?? title}
            avatarUrl={host?.avatarUrl}
            status={host && isReached ? 'The camera is off' : 'Connecting…'}
          />
        )}
      </View>
      <StreamChat
        id={id}
        draft={draft}
        onPerson={openMenu}
        onTip={isHost ? undefined : () => setSheet('tip')}
      />
      <TipGiftModal
        visible={sheet === 'tip'}
        onClose={() => setSheet(null)}
        recipientId={room.hostId}
        recipientName={host?.name ?? 'the host'}
        streamId={id}
        initialTab="tip"
      />
      <ReportModal
        visible={sheet === 'report'}
        onClose={() => setSheet(null)}
        reporterId={me.id}
        target={{ userId: room.hostId }}
        targetLabel="live stream"
        excerpt={room.title ? `Live stream: ${room.title}` : 'Live stream'}
      />
    </SessionFrame>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, overflow: 'hidden' } });
