import { friendlyError } from '@/lib/backend/friendlyError';
import { messageOf } from '@/lib/backend/result';
import { callDock, useDockSession } from '@/lib/calls/callDock';
import { loadRtc } from '@/platform/rtc';
import { getActiveRoomForConversation } from '@/queries/rooms/liveChats';
import { announceRoom, startRoom } from '@/queries/rooms/rooms';
import { mayTakeDock } from '@/services/calls/startCall';

/** In memory and not among a route's parameters, so that no link can switch on a microphone. */
let startedHere: string | null = null;

/** Whether I have just started this room, and so expect to be heard in it. True once. */
export function takeStart(roomId: string): boolean {
  if (startedHere !== roomId) return false;
  startedHere = null;
  return true;
}

async function begin(start: () => Promise<string>): Promise<string> {
  // Nobody is told of a room that its host could not enter.
  await loadRtc();
  startedHere = await start();
  announceRoom(startedHere);
  return startedHere;
}

/** Starts a room or stream and goes in, unless the person prefers the call they are on: then `false`. */
export async function hostRoom(kind: 'voice-room' | 'video-room' | 'live', start: () => Promise<string>) {
  if (!(await mayTakeDock())) return false;
  callDock.open(kind, { id: await begin(start) });
  return true;
}

interface LiveChatWish {
  conversationId: string;
  title: string;
  isAdmin: boolean;
  /** The planned live chat to start. */
  planId?: string;
}

/** Goes into a chat's live chat, which stays docked in that chat. An admin starts one where there is none. */
export async function joinOrStartLiveChat(wish: LiveChatWish): Promise<{ error?: string }> {
  const { conversationId, title, isAdmin, planId } = wish;
  try {
    const open = (await getActiveRoomForConversation(conversationId))?.id;
    if (!open && !isAdmin) return { error: 'No live chat right now. An admin can start one.' };
    if (!(await mayTakeDock(`live-chat:${conversationId}`))) return {};
    const room = open ?? (await begin(() => startRoom('voice', { title, conversationId, planId })));
    callDock.open('live-chat', { id: conversationId, room, title }, { minimized: true });
    return {};
  } catch (error) {
    return { error: friendlyError(messageOf(error)) };
  }
}

export function useInLiveChat(conversationId: string): boolean {
  return useDockSession().session?.key === `live-chat:${conversationId}`;
}
