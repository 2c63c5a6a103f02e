import { onUserChange } from '@/lib/user/userStore';
import { loadRtc } from '@/platform/rtc';
import { getIceServers, mayConnectDirectly } from '@/queries/calls/calls';

/** How a call may connect. */
export interface ConnectionPlan {
  iceServers: RTCIceServer[];
  direct: boolean;
}

let kept: { callId: string; plan: Promise<ConnectionPlan> } | undefined;
onUserChange(() => {
  kept = undefined;
});

async function makePlan(otherId: string): Promise<ConnectionPlan> {
  const allowed = mayConnectDirectly(otherId);
  // A direct call may do without the relay; any other may not.
  const relay = getIceServers().catch(async (error) => ((await allowed) ? [] : Promise.reject(error)));
  const [direct, iceServers] = await Promise.all([allowed, relay, loadRtc()]);
  return { direct, iceServers };
}

/** Asked for while it still rings, so that answering waits for none of it. */
export function planConnection(callId: string, otherId: string): Promise<ConnectionPlan> {
  if (kept?.callId === callId) return kept.plan;
  const plan = makePlan(otherId);
  kept = { callId, plan };
  // Whoever waits for it hears why it failed; who asks later gets a new try.
  plan.catch(() => {
    if (kept?.plan === plan) kept = undefined;
  });
  return plan;
}
