import { invoke } from '@/lib/backend/invoke';
import { unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import { openPrivateChannel } from '@/queries/calls/channels';
import { getUsersByIds, type UserBrief } from '@/queries/people/people';

export type CallType = 'voice' | 'video';

export interface CallRow {
  id: string;
  conversation_id: string;
  caller_id: string;
  callee_id: string;
  type: CallType;
  status: 'ringing' | 'active' | 'ended' | 'missed' | 'declined';
  busy: boolean;
  started_at: string;
  answered_at: string | null;
  ended_at: string | null;
}

/** A call with the person at its other end, unless they don't show themselves. */
export type CallWithOther = CallRow & { otherId: string; other: UserBrief | null };

const COLUMNS =
  'id, conversation_id, caller_id, callee_id, type, status, busy, started_at, answered_at, ended_at';

/** How the backend refuses to ring somebody who is ringing the caller. */
export const CROSSED_CALL = 'PT409';

export const createCallRecord = async (
  id: string,
  conversationId: string,
  callerId: string,
  calleeId: string,
  type: CallType,
) =>
  supabase.from('calls').insert({
    id,
    conversation_id: conversationId,
    caller_id: callerId,
    callee_id: calleeId,
    type,
    status: 'ringing',
  });

/** Not waited for: an open app hears of the call's row anyway. */
export const sendCallInvite = (callId: string): void =>
  void invoke('notify-call', { callId }).catch(() => {});

export const getCall = async (id: string) =>
  (await unwrap(supabase.from('calls').select(COLUMNS).eq('id', id).maybeSingle())) as CallRow | null;

async function withOthers(me: string, calls: CallRow[]): Promise<CallWithOther[]> {
  const otherOf = (call: CallRow) => (call.caller_id === me ? call.callee_id : call.caller_id);
  const people = calls.length ? await getUsersByIds(calls.map(otherOf)) : {};
  return calls.map((call) => ({ ...call, otherId: otherOf(call), other: people[otherOf(call)] ?? null }));
}

/** Who is calling me now, the first one first. */
export async function listRingingCalls(me: string): Promise<CallWithOther[]> {
  const request = supabase.from('calls').select(COLUMNS).match({ callee_id: me, status: 'ringing' });
  return withOthers(me, (await unwrap(request.order('started_at').limit(20))) as CallRow[]);
}

export const CALLS_PAGE = 50;

/** My calls that are over, the newest first. */
export async function listCalls(me: string, before?: string): Promise<CallWithOther[]> {
  let request = supabase.from('calls').select(COLUMNS).not('ended_at', 'is', null);
  if (before) request = request.lt('started_at', before);
  const rows = await unwrap(request.order('started_at', { ascending: false }).limit(CALLS_PAGE));
  return withOthers(me, rows as CallRow[]);
}

export const answerCall = async (id: string, device: string) =>
  (await unwrap(supabase.rpc('answer_call', { p_call: id, p_device: device }))) as
    | 'answered'
    | 'elsewhere'
    | 'over';

export const declineCall = async (id: string, busy = false) =>
  supabase.rpc('decline_call', { p_call: id, p_busy: busy });

export const endCall = async (id: string) => supabase.rpc('end_call', { p_call: id });

/** A call that nobody keeps is ended by the backend. */
export const keepCall = async (id: string) => supabase.rpc('keep_call', { p_call: id });

/** The relay, with credentials for the signed-in person. */
export const getIceServers = async () =>
  (await invoke<{ iceServers: RTCIceServer[] }>('turn-credentials')).iceServers;

/** Whether both allow a direct path, which shows each the other's address. In doubt they don't. */
export const mayConnectDirectly = async (otherId: string) =>
  !!otherId && (await supabase.rpc('peer_to_peer_allowed', { p_other: otherId })).data === true;

/** Tells whenever it is worth looking who is calling, and because of which call where that is known. */
export const watchIncomingCalls = (me: string, onChange: (callId?: string) => void) =>
  openPrivateChannel(
    `calls:user:${me}`,
    (channel) =>
      channel
        .on('broadcast', { event: 'invite' }, () => onChange())
        .on(
          'postgres_changes',
          { event: '*', schema: 'public', table: 'calls', filter: `callee_id=eq.${me}` },
          (change) => onChange('id' in change.new ? change.new.id : undefined),
        ),
    onChange,
  ).close;

export interface CallListeners {
  onRow(row: CallRow): void;
  onMessage(event: string, payload: unknown): void;
  onJoined(): void;
}

/** What the two phones of a call say to each other, and the changes of its state. */
export const openCallChannel = (id: string, { onRow, onMessage, onJoined }: CallListeners) =>
  openPrivateChannel(
    `call:${id}`,
    (channel) =>
      channel
        .on('broadcast', { event: '*' }, ({ event, payload }) => onMessage(event, payload))
        .on<CallRow>(
          'postgres_changes',
          { event: 'UPDATE', schema: 'public', table: 'calls', filter: `id=eq.${id}` },
          (change) => onRow(change.new),
        ),
    onJoined,
  );

/** Tells when one of my calls has ended. */
export function watchEndedCalls(onEnded: () => void): () => void {
  const channel = freshChannel('calls:history')
    .on<CallRow>('postgres_changes', { event: 'UPDATE', schema: 'public', table: 'calls' }, (change) => {
      if (change.new.ended_at) onEnded();
    })
    .subscribe();
  return () => closeChannel(channel);
}
