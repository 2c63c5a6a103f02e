import { useEffect, useMemo, useState } from 'react';
import { mentionPattern } from '@/components/chat/composer/mentions';
import {
  type Mention,
  type MentionsSeenMark,
  nextSeenMark,
  parseSeenMark,
  unseenOf,
} from '@/components/chat/list/unseenMentions';
import { useChat } from '@/components/chat/open/chatStore';
import { useLatest } from '@/lib/async/latest';
import { userKv } from '@/lib/user/userStore';
import type { InboxItem } from '@/queries/chat/conversations';
import { findMentions } from '@/queries/chat/mentions';
import { getUsersByIds } from '@/queries/people/people';
import { readCache } from '@/services/chat/cache';

const keyOf = (conversationId: string) => `zelko:mentionsSeen:${conversationId}`;

/** On the first visit what was read before counts as seen. */
async function firstMark(conversationId: string, me: string): Promise<MentionsSeenMark> {
  const inbox = await readCache<{ items?: InboxItem[] }>(`inbox:${me}`).catch(() => null);
  const item = inbox?.items?.find(({ conversation }) => conversation.id === conversationId);
  return { since: item?.last_read_at ?? new Date().toISOString(), seen: [] };
}

interface Visit {
  conversationId: string;
  mark: MentionsSeenMark;
  /** Tells whether a text calls me. */
  calls: RegExp;
  /** Those that the backend found, also further up than what is loaded. */
  found: Mention[];
}

/** The messages of the open chat that call me and that I haven't looked at, the oldest first. */
export function useUnseenMentions(): string[] {
  const requests = useLatest();
  const conversationId = useChat((chat) => chat.conversationId);
  const me = useChat((chat) => chat.me);
  const isGroup = useChat((chat) => !chat.otherUserId);
  const messages = useChat((chat) => chat.messages);
  const hiddenIds = useChat((chat) => chat.hiddenIds);
  const visibleIds = useChat((chat) => chat.visibleIds);
  const ready = useChat((chat) => chat.firstPageIn);
  const [visit, setVisit] = useState<Visit | null>(null);
  const [viewed, setViewed] = useState<ReadonlySet<string>>(new Set());

  // Not before the first messages are there: nobody waits for this.
  useEffect(() => {
    setVisit(null);
    setViewed(new Set());
    if (!me || !ready) return;
    const isLatest = requests.start();
    const start = async () => {
      const [people, stored] = await Promise.all([
        getUsersByIds([me]),
        userKv.getItem(keyOf(conversationId)).catch(() => null),
      ]);
      const username = people[me]?.username?.toLowerCase();
      const mark = parseSeenMark(stored) ?? (await firstMark(conversationId, me));
      if (!username || !isLatest()) return;
      const calls = mentionPattern(username, isGroup);
      const rows = await findMentions(conversationId, me, username, mark.since, isGroup).catch(() => []);
      const found = rows.filter((row) => row.answersMe || calls.test(row.content ?? ''));
      if (isLatest()) setVisit({ conversationId, mark, calls, found });
    };
    start().catch(() => {});
  }, [conversationId, me, isGroup, ready, requests]);

  const mentions = useMemo(() => {
    if (!visit) return [];
    const { mark, calls, found } = visit;
    const loaded = messages.filter(
      ({ sender_id, created_at, content, media_type, reply_to }) =>
        sender_id !== me &&
        created_at > mark.since &&
        (reply_to?.sender_id === me || (media_type !== 'contact' && calls.test(content ?? ''))),
    );
    return [...new Map([...found, ...loaded].map((mention) => [mention.id, mention])).values()];
  }, [visit, messages, me]);

  useEffect(() => {
    const looked = mentions.filter(({ id }) => visibleIds.includes(id) && !viewed.has(id));
    if (looked.length) setViewed(new Set([...viewed, ...looked.map(({ id }) => id)]));
  }, [mentions, visibleIds, viewed]);

  const unseen = useMemo(
    () => (visit ? unseenOf(mentions, visit.mark, viewed, hiddenIds) : []),
    [mentions, visit, viewed, hiddenIds],
  );

  const isAllSeen = !unseen.length;
  useEffect(() => {
    if (!visit) return;
    const next = nextSeenMark(mentions, visit.mark, viewed, isAllSeen, new Date().toISOString());
    userKv.setItem(keyOf(visit.conversationId), JSON.stringify(next)).catch(() => {});
  }, [visit, mentions, viewed, isAllSeen]);

  return unseen;
}
