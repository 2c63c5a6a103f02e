import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { createStore } from 'zustand/vanilla';
import { onUserChange } from '@/lib/user/userStore';

/** The one call, room or live session that stays alive while the person moves through the app. */
export type DockSession = {
  /** "call", "voice-room", "video-room", "live" or "live-chat" */
  kind: string;
  key: string;
  params: Record<string, string>;
};

/** What the session's view tells the minimised dock to show. */
export type DockInfo = {
  title: string;
  subtitle?: string;
  avatarUrl?: string | null;
  videoStreamURL?: string | null;
  muted?: boolean;
  /** A stream of my own, which ends for everybody when something else takes the dock. */
  isHosting?: boolean;
  onToggleMute?: () => void;
  onEnd: () => void;
};

/** Room that a screen keeps free for the docked view, in window coordinates. */
type DockSlot = { key: string; x: number; y: number; w: number; h: number };

type DockState = {
  session: DockSession | null;
  minimized: boolean;
  info: DockInfo | null;
  slot: DockSlot | null;
  dockedHeight: number;
};

const idle = { session: null, minimized: false, info: null };
const store = createStore<DockState>(() => ({ ...idle, slot: null, dockedHeight: 64 }));
const { getState, setState } = store;
// A call belongs to the person who is in it.
onUserChange(() => setState(idle));

const sameSlot = (a: DockSlot | null, b: DockSlot) =>
  a !== null && a.key === b.key && a.x === b.x && a.y === b.y && a.w === b.w && a.h === b.h;

export const callDock = {
  /** Shows a session. One with the same key keeps running, with the parameters it was opened with. */
  open(kind: string, params: Record<string, string>, { minimized = false } = {}) {
    const key = `${kind}:${params.id ?? ''}`;
    if (getState().session?.key === key) setState({ minimized });
    else setState({ session: { kind, key, params }, minimized, info: null });
  },
  minimize() {
    if (getState().session) setState({ minimized: true });
  },
  expand() {
    if (getState().session) setState({ minimized: false });
  },
  /** Asks for the key, so that a view that was already replaced cannot end the newer session. */
  close(key: string) {
    if (getState().session?.key === key) setState(idle);
  },
  isFullScreen: () => getState().session !== null && !getState().minimized,
  isActive: () => getState().session !== null,
  isHosting: () => !!getState().info?.isHosting,
  current: () => getState().session,
  setInfo: (info: DockInfo | null) => setState({ info }),
  // Layouts measure often; equal values must not render again.
  setSlot(slot: DockSlot) {
    if (!sameSlot(getState().slot, slot)) setState({ slot });
  },
  clearSlot(key: string) {
    if (getState().slot?.key === key) setState({ slot: null });
  },
  setDockedHeight(dockedHeight: number) {
    if (getState().dockedHeight !== dockedHeight) setState({ dockedHeight });
  },
  subscribe: (listener: () => void) => store.subscribe(() => listener()),
};

export const useDockSession = () =>
  useStore(
    store,
    useShallow(({ session, minimized }) => ({ session, minimized })),
  );
export const useDockInfo = () => useStore(store, (state) => state.info);
export const useDockSlot = () => useStore(store, (state) => state.slot);
export const useDockedHeight = () => useStore(store, (state) => state.dockedHeight);

/** Publishes what the dock shows of a session view. New functions on every render cost nothing. */
export function usePublishDockInfo(info: DockInfo) {
  const latest = useRef(info);
  latest.current = info;
  const { title, subtitle, avatarUrl, videoStreamURL, muted, isHosting } = info;
  const canMute = info.onToggleMute !== undefined;
  useEffect(() => {
    callDock.setInfo({
      title,
      subtitle,
      avatarUrl,
      videoStreamURL,
      muted,
      isHosting,
      onToggleMute: canMute ? () => latest.current.onToggleMute?.() : undefined,
      onEnd: () => latest.current.onEnd(),
    });
  }, [title, subtitle, avatarUrl, videoStreamURL, muted, isHosting, canMute]);
}

/** What the dock gives to the view of its session. */
export interface SessionViewProps {
  kind: string;
  params: Record<string, string>;
  minimized: boolean;
  /** Minimised into the place that its chat keeps free. */
  docked: boolean;
  onMinimize(): void;
  onClose(): void;
}
