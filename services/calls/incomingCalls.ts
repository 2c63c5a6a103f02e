import { latest } from '@/lib/async/latest';
import { serverToLocal } from '@/lib/backend/serverClock';
import { callDock } from '@/lib/calls/callDock';
import { confirmAction } from '@/lib/feedback/dialogs';
import { getPrefs } from '@/lib/settings/prefs';
import { personName } from '@/lib/user/personName';
import { userStore } from '@/lib/user/userStore';
import { watchAppState } from '@/platform/appState';
import { type CallWithOther, declineCall, listRingingCalls, watchIncomingCalls } from '@/queries/calls/calls';
import { dropHeldLine, holdLine } from '@/services/calls/callLine';
import { planConnection } from '@/services/calls/connectionPlan';

/** After this the backend lets nobody answer, even if the caller's phone never hung up. */
const RINGS_FOR_MS = 60_000;

/** The one call that rings on this phone. */
export const incomingCall = userStore<CallWithOther | null>({ initial: () => null });

/** Answered or declined here, though the backend may not have heard yet. */
const settled = new Set<string>();

/** Whether the dock holds something in which the person talks; what they only listen to makes way for a call. */
export const isTalking = (kind = callDock.current()?.kind) =>
  kind === 'call' || kind === 'video-room' || kind === 'live-chat';

const timeLeft = (call: CallWithOther) => serverToLocal(call.started_at) + RINGS_FOR_MS - Date.now();

function settle(id: string) {
  settled.add(id);
  if (incomingCall.get()?.id === id) incomingCall.set(null);
}

export function decline({ id }: CallWithOther, busy = false): void {
  settle(id);
  // Unheard, it becomes a missed call.
  void declineCall(id, busy);
}

export const callerOf = (call: CallWithOther) => personName(call.other, 'Caller');

const mayEndStream = () =>
  confirmAction({
    title: 'End your stream?',
    message: 'Answering ends it for everybody who is watching.',
    action: 'End and answer',
    destructive: true,
  });

export async function answer(call: CallWithOther): Promise<void> {
  // The caller may give up while the question stands.
  if (callDock.isHosting() && !((await mayEndStream()) && incomingCall.get()?.id === call.id)) return;
  settle(call.id);
  callDock.open('call', {
    id: call.id,
    role: 'callee',
    type: call.type,
    otherUserId: call.otherId,
    otherName: callerOf(call),
    otherAvatar: call.other?.avatar_url ?? '',
    conversationId: call.conversation_id,
  });
}

/** One call rings; any further one hears that I am busy, and so does the first when I don't let calls wait. */
function ringFor(calls: CallWithOther[]) {
  const fresh = calls.filter(
    (call) => !settled.has(call.id) && timeLeft(call) > 0 && callDock.current()?.key !== `call:${call.id}`,
  );
  const ringing = isTalking() && !getPrefs().call_waiting_enabled ? undefined : fresh.shift();
  for (const call of fresh) decline(call, true);
  if (ringing?.id === incomingCall.get()?.id) return;
  incomingCall.set(ringing ?? null);
  if (!ringing) return;
  holdLine(ringing.id);
  void planConnection(ringing.id, ringing.otherId);
}

/** Keeps `incomingCall` true to the backend. Returns how to stop. */
export function listenForCalls(me: string): () => void {
  const looks = latest();
  async function look() {
    const isLatest = looks.start();
    // The next event, or the channel's return, looks again.
    const calls = await listRingingCalls(me).catch(() => null);
    if (calls && isLatest()) ringFor(calls);
  }
  let expiry: ReturnType<typeof setTimeout> | undefined;
  const stops = [
    watchIncomingCalls(me, (id) => (id && settled.has(id)) || void look()),
    watchAppState((phase) => phase === 'active' && void look()),
    incomingCall.subscribe((call) => {
      clearTimeout(expiry);
      if (call) expiry = setTimeout(() => settle(call.id), timeLeft(call));
    }),
    // A tap on its notification answers past the ringing screen.
    callDock.subscribe(() => {
      const id = incomingCall.get()?.id;
      if (id && callDock.current()?.key === `call:${id}`) settle(id);
    }),
  ];
  return () => {
    looks.cancel();
    incomingCall.set(null);
    dropHeldLine();
    for (const stop of stops) stop();
  };
}
