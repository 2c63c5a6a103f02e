/*
 * Lists the voice or video rooms that are open and lets the user join one or start another. Both
 * exported screens are the same RoomsScreen with a different `kind`, which selects the query, the
 * wording and the routes. One load feeds the list and is also handed to useLiveList and
 * useRecount, which keep it up to date. NewRoom is the form in the sheet and closes it after a
 * successful start.
 */
import { useIsFocused, useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { Avatar } from '@/components/ui/Avatar';
import { Tabs } from '@/components/ui/display/Tabs';
import { Fab } from '@/components/ui/Fab';
import { SheetBody } from '@/components/ui/FormSheet';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { usePageTips } from '@/lib/tips/pageTips';
import { isActive } from '@/platform/appState';
import { listRooms, startRoom } from '@/queries/rooms/rooms';
import { hostRoom } from '@/services/rooms/openRoom';
import { useLiveList } from './useLiveList';

/**
 * These words are also parts of routes, such as `/voice-rooms` and `/video-room/…`, so renaming
 * one means renaming its routes.
 */
type Kind = 'voice' | 'video';

const TABS = [
  { key: 'voice', label: 'Voice rooms' },
  { key: 'video', label: 'Video rooms' },
] as const;

export const VoiceRoomsScreen = () => <RoomsScreen kind="voice" />;
export const VideoRoomsScreen = () => <RoomsScreen kind="video" />;

const RECOUNT_MS = 15_000;

/** Nobody outside a room hears who comes and goes in it, so the numbers are asked for while they are in sight. */
function useRecount({ reload }: { reload(): Promise<unknown> }) {
  const isFocused = useIsFocused();
  // Depends on focus alone, so a new render does not restart the interval. Otherwise frequent
  // renders could keep pushing the next count back.
  useEffect(() => {
    if (!isFocused) return;
    // The app's state is checked at each tick. In the background the timer's ticks do nothing, and
    // after a return the next count follows within 15 seconds.
    const timer = setInterval(() => isActive() && reload(), RECOUNT_MS);
    return () => clearInterval(timer);
  }, [isFocused]);
}

function RoomsScreen({ kind }: { kind: Kind }) {
  const router = useRouter();
  // The kind is part of the key, which keeps the two lists apart.
  const rooms = useLoad(['rooms', kind], () => listRooms(kind));
  const [starting, setStarting] = useState(false);
  useLiveList(rooms);
  useRecount(rooms);
  // Hooks must run on every render, so the condition is passed as an argument instead of wrapping
  // the call. It is true only for voice rooms.
  usePageTips('voice-rooms', kind === 'voice');
  // Pressing the tab that is already open does nothing. Another tab replaces the route, so
  // switching back and forth does not pile up screens to go back through. A room without a title
  // is named after its host, as in "Ana’s room".
  return (
    <Screen>
      <Tabs tabs={TABS} value={kind} onChange={(next) => next !== kind && router.replace(`/${next}-rooms`)} />
      <LoadedList
        load={rooms}
        failure="Could not load the rooms"
        empty={{
          icon: kind === 'voice' ? 'mic-outline' : 'videocam-outline',
          title: `No ${kind} rooms right now`,
          body: 'Start a room on any topic, and invite people to it.',
        }}
        row={(room) => (
          <Row
            oneLine
            title={room.title || `${room.host_name}’s room`}
            subtitle={`${room.people} in it${room.invite_only ? ' · Invite only' : ''} · ${room.host_name}`}
            leading={<Avatar url={room.host_avatar} name={room.host_name} size={46} />}
            value="Join"
            onPress={() => router.push(`/${kind}-room/${room.id}`)}
          />
        )}
      />
      <Fab label="Start a room" onPress={() => setStarting(true)} />
      <Sheet visible={starting} onClose={() => setStarting(false)}>
        <NewRoom kind={kind} onClose={() => setStarting(false)} />
      </Sheet>
    </Screen>
  );
}

/**
 * Topic and switch are local to this form. The topic may stay empty, since nothing here requires
 * one and the list has a fallback title.
 */
function NewRoom({ kind, onClose }: { kind: Kind; onClose: () => void }) {
  const [title, setTitle] = useState('');
  const [inviteOnly, setInviteOnly] = useState(false);
  const { write, busy } = useWrite();
  const start = async () => {
    // startRoom is passed as a function, so hostRoom decides when it runs. The sheet closes only
    // if a truthy value comes back; otherwise it stays open with what was entered.
    const started = await write('Could not start the room', () =>
      hostRoom(`${kind}-room`, () => startRoom(kind, { title, inviteOnly })),
    );
    if (started?.value) onClose();
  };
  return (
    <SheetBody title={`New ${kind} room`} onClose={onClose} onSave={start} saveLabel="Start" busy={busy}>
      <TextField
        label="Topic"
        placeholder="What is it about?"
        maxLength={120}
        value={title}
        onChangeText={setTitle}
      />

      <Row
        title="Invite only"
        subtitle="Only people with your link can find and join it"
        on={inviteOnly}
        onChange={setInviteOnly}
        style={{ paddingHorizontal: 0 }}
      />
    </SheetBody>
  );
}
