/*
 * Loads the code of session views on demand and keeps it by kind, so that a view fetched once,
 * even ahead of need, is there at the first render.
 */
import { type ComponentType, useEffect, useState } from 'react';
import type { SessionViewProps } from '@/lib/calls/callDock';
import { showError } from '@/lib/feedback/dialogs';

type SessionView = ComponentType<SessionViewProps>;

const loaded = new Map<string, SessionView>();

/**
 * Any kind but 'call' and 'live' gets the room view, so 'live-chat', 'voice-room' and 'video-room'
 * all end up there.
 */
async function fetchView(kind: string): Promise<SessionView> {
  if (kind === 'call') return (await import('@/components/calls/call/CallView')).CallView;
  if (kind === 'live') return (await import('@/components/rooms/streams/LiveView')).LiveView;
  return (await import('@/components/rooms/room/RoomView')).RoomView;
}

/** A view's code comes when it is first needed. `lazy` would hold an answered call up for a third of a second. */
export async function loadSessionView(kind: string): Promise<void> {
  loaded.set(kind, await fetchView(kind));
}

export function useSessionView(kind: string, onFailure: () => void): SessionView | undefined {
  // The value is never read: a change to the map draws nothing by itself, so setting this state is
  // what brings the arrived view to the screen.
  const [, setArrived] = useState(false);
  useEffect(() => {
    if (loaded.has(kind)) return;
    loadSessionView(kind).then(
      () => setArrived(true),
      (error) => {
        showError('Could not open it', error);
        onFailure();
      },
    );
  }, [kind]);
  return loaded.get(kind);
}
