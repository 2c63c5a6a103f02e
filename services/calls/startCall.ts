import { friendlyError } from '@/lib/backend/friendlyError';
import { messageOf } from '@/lib/backend/result';
import { callDock } from '@/lib/calls/callDock';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction } from '@/lib/feedback/dialogs';
import { medium } from '@/lib/feedback/haptics';
import { peekMyUserId } from '@/lib/user/session';
import { uuid } from '@/platform/random';
import { loadRtc } from '@/platform/rtc';
import {
  type CallType,
  CROSSED_CALL,
  createCallRecord,
  endCall,
  sendCallInvite,
} from '@/queries/calls/calls';

interface Callee {
  conversationId: string;
  otherUserId: string;
  otherName: string;
  otherAvatar: string | null;
}

/** The dock holds one thing at a time: whether the person lets go of what is in it now. */
export const mayTakeDock = async (key?: string): Promise<boolean> =>
  !callDock.isActive() ||
  callDock.current()?.key === key ||
  confirmAction({ title: 'Leave your current call?', action: 'Leave', destructive: true });

let starting = false;

/** Rings somebody, and shows the call. A failure is told. */
export async function startCall(callee: Callee, type: CallType): Promise<void> {
  const { conversationId, otherUserId, otherName, otherAvatar } = callee;
  const me = peekMyUserId();
  if (!me || starting) return;
  if (callDock.current()?.params.otherUserId === otherUserId) return callDock.expand();
  starting = true;
  try {
    if (!(await mayTakeDock())) return;
    medium();
    // Nobody is rung from a page that could not talk to them.
    await loadRtc();
    const id = uuid();
    const { error } = await createCallRecord(id, conversationId, me, otherUserId, type);
    // Their call is ringing on this screen.
    if (error?.code === CROSSED_CALL) return;
    if (error?.message.includes('accepting calls'))
      return showAlert('Cannot call', `${otherName} isn’t accepting calls.`);
    if (error) {
      // If only the answer was lost, their phone is ringing for nobody.
      void endCall(id);
      throw error;
    }
    sendCallInvite(id);
    callDock.open('call', { ...callee, id, role: 'caller', type, otherAvatar: otherAvatar ?? '' });
  } catch (error) {
    showAlert('Can’t call', friendlyError(messageOf(error)));
  } finally {
    starting = false;
  }
}
