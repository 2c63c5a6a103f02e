/*
 * Works out the newest message on screen and, from it, updates the count of newer messages and
 * sends the read mark. The list reports its visible messages through the returned callback; they
 * are kept in a ref, so that a change of read tracking can run the same step again without a
 * scroll.
 */
import { useCallback, useEffect, useRef } from 'react';
import { noteSeen } from '@/lib/seenMarks';
import { markReadUpTo } from '@/queries/conversations';
import { type ChatMessage, useChatStore } from './chatStore';
import type { ChatSession } from './openChat';

const PAUSE_MS = 800;

/** Follows how far the person has read: one mark at most every 800 ms, with the newest message seen until then. */
export function useReadMarks(session: ChatSession | null) {
  const chat = useChatStore();
  const visible = useRef<ChatMessage[]>([]);
  const pending = useRef<{ upTo: string; timer?: ReturnType<typeof setTimeout> }>({ upTo: '' });

  const track = useCallback(() => {
    const { conversationId, me, messages, readTracking, readSettings } = chat.getState();
    // Times are compared as text, which needs them all in one format. The result is empty when
    // nothing is visible.
    const newest = visible.current.reduce<string>(
      (latest, { created_at: at }) => (at > latest ? at : latest),
      '',
    );
    // While tracking is pending nothing is noted; the effect below runs this again once that
    // changes.
    if (readTracking === 'pending' || !newest) return;
    noteSeen(conversationId, newest);
    if (readTracking === 'off') return;
    const newCount = messages.filter(({ created_at: at, sender_id: by }) => at > newest && by !== me).length;
    if (newCount !== chat.getState().newCount) chat.setState({ newCount });
    // The mark only moves forward: scrolling back to older messages sends nothing.
    if (!me || !readSettings.onFocus || !session?.inView() || newest <= pending.current.upTo) return;
    const mark = pending.current;
    mark.upTo = newest;
    // A running timer is kept, and later calls only raise `upTo`, which is read when it fires.
    // With a delay of 2 seconds it fires after 2800 ms.
    mark.timer ??= setTimeout(
      () => {
        mark.timer = undefined;
        markReadUpTo(me, conversationId, mark.upTo);
      },
      PAUSE_MS + readSettings.delaySeconds * 1000,
    );
  }, [chat, session]);

  // What is on screen already counts once the list has found its place.
  useEffect(
    () => chat.subscribe((now, before) => now.readTracking !== before.readTracking && track()),
    [chat, track],
  );

  return useCallback(
    (messages: ChatMessage[]) => {
      visible.current = messages;
      track();
    },
    [track],
  );
}
