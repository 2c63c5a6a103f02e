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
import { userNotes } from '@/lib/user/notes';
import { findMentions } from '@/queries/chat/mentions';

const keyOf = (conversationId: string) => `zelko:mentionsSeen:${conversationId}`;

interface Visit {
  conversationId: string;
  mark: MentionsSeenMark;
  /** Tells whether a text calls me. */
  calls: RegExp;
  /** Those that the backend found, also further up than what is loaded. */
  found: Mention[];
  /** False when there may be more of them: its answer was cut, or didn't come. */
  isWhole: boolean;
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
  const username = useChat((chat) => chat.myself?.username);
  const readBefore = useChat((chat) => chat.readBefore);
  const ready = useChat((chat) => chat.firstPageIn);
  const [visit, setVisit] = useState<Visit | null>(null);
  const [viewed, setViewed] = useState<ReadonlySet<string>>(new Set());

  // Not before the first messages are there: nobody waits for this.
  useEffect(() => {
    setVisit(null);
    setViewed(new Set());
    if (!username || !ready) return;
    const isLatest = requests.start();
    const start = async () => {
      const stored = await userNotes.read(keyOf(conversationId));
      // On the first visit what was read before counts as seen.
      const mark = parseSeenMark(stored) ?? { since: readBefore ?? new Date().toISOString(), seen: [] };
      const answer = await findMentions(conversationId, mark).catch(() => ({ found: [], isWhole: false }));
      const calls = mentionPattern(username.toLowerCase(), isGroup);
      if (isLatest()) setVisit({ conversationId, mark, calls, ...answer });
    };
    start();
  }, [conversationId, username, readBefore, isGroup, ready, requests]);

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

  const isAllSeen = !unseen.length && !!visit?.isWhole;
  useEffect(() => {
    if (!visit) return;
    const next = nextSeenMark(mentions, visit.mark, viewed, isAllSeen, new Date().toISOString());
    userNotes.write(keyOf(visit.conversationId), JSON.stringify(next));
  }, [visit, mentions, viewed, isAllSeen]);

  return unseen;
}
