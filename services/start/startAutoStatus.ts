import { isCallActive, subscribeToCallState } from '@/lib/calls/callState';
import { getPrefs } from '@/lib/settings/prefs';
import { setCallStatus } from '@/queries/people/presence';

/** The backend forgets a call it doesn't hear of for some minutes, so that no crash leaves somebody "in a call". */
const REPEAT_MS = 180_000;

let started = false;
let inCall = false;
let repeat: ReturnType<typeof setInterval> | undefined;

/** What gets lost is made up for by the next repeat, or forgotten by the backend. */
const tell = async (active: boolean) => {
  try {
    await setCallStatus(active);
  } catch {
    // The next repeat tries again, and a call that isn't repeated ends by itself.
  }
};

/** The backend needs to know of a call to show it to others, and to hold pushes back meanwhile. */
const isWanted = () => getPrefs().auto_status_in_call || !getPrefs().notify_during_call;

/** Tells the backend while the person is in a call, if one of their settings asks for that. */
export function startAutoStatus() {
  if (started) return;
  started = true;
  subscribeToCallState(follow);
  if (isCallActive()) follow(true);
}

function follow(active: boolean) {
  if (active === inCall) return;
  inCall = active;
  clearInterval(repeat);
  if (!active) {
    tell(false);
    return;
  }
  if (!isWanted()) return;
  tell(true);
  repeat = setInterval(() => {
    const wanted = isWanted();
    tell(wanted);
    if (!wanted) clearInterval(repeat);
  }, REPEAT_MS);
}
