import { signedInRealtime, supabase } from '@/lib/backend/supabase';
import { getPrefs } from '@/lib/settings/prefs';
import { mayShowOnline, onVisibilityChange } from '@/queries/people/presence';
import type { ChatStore } from './chatStore';

const SHOWN_FOR_MS = 5000;
const STOPS_AFTER_MS = 2500;

interface Entry {
  user_id: string;
  typing?: boolean;
  hidden?: boolean;
  typing_at?: number;
}

/** Who is here and who is writing, over the chat's private presence channel. */
export function joinPresence(chat: ChatStore) {
  const { conversationId, me, otherUserId } = chat.getState();
  const records = new Map<string, { seenAt: number; typingAt: number }>();
  let entries: Entry[] = [];
  let refreshTimer: ReturnType<typeof setTimeout> | undefined;
  let stopTimer: ReturnType<typeof setTimeout> | undefined;

  /** Whether I may be seen here; nobody sees me until that is known. */
  let hidden = true;
  const stopAsking = onVisibilityChange(async () => {
    hidden = !(await mayShowOnline(me));
    rest();
  });
  const rest = () => {
    if (hidden) channel?.untrack();
    else channel?.track({ user_id: me, typing: false, hidden: false });
  };

  /** A phone that went away without saying so stops writing after five seconds. */
  const refresh = () => {
    clearTimeout(refreshTimer);
    const now = Date.now();
    const left = (entry: Entry) => SHOWN_FOR_MS - (now - (records.get(entry.user_id)?.seenAt ?? 0));
    const writing = entries.filter((entry) => entry.typing && entry.user_id !== me && left(entry) > 0);
    const typing = [...new Set(writing.map((entry) => entry.user_id))];
    if (typing.join() !== chat.getState().typing.join()) chat.setState({ typing });
    if (writing.length) refreshTimer = setTimeout(refresh, Math.min(...writing.map(left)) + 50);
  };

  let channel: ReturnType<typeof supabase.channel> | null = supabase.channel(
    `tolvek:presence:${conversationId}`,
    { config: { private: true } },
  );
  channel
    .on('presence', { event: 'sync' }, () => {
      entries = Object.values(channel?.presenceState<Entry>() ?? {}).flat();
      for (const { user_id, typing, typing_at: typingAt = 0 } of entries) {
        if (!typing || user_id === me || records.get(user_id)?.typingAt === typingAt) continue;
        records.set(user_id, { seenAt: Date.now(), typingAt });
      }
      const partnerOnline = entries.some((entry) => entry.user_id === otherUserId && !entry.hidden);
      if (partnerOnline !== chat.getState().partnerOnline) chat.setState({ partnerOnline });
      refresh();
    })
    .subscribe(async (status, error) => {
      if (status === 'SUBSCRIBED') {
        hidden = !(await mayShowOnline(me));
        if (!hidden) rest();
      } else {
        // Without a line nobody knows who is here.
        entries = [];
        if (chat.getState().partnerOnline) chat.setState({ partnerOnline: false });
        refresh();
      }
      // A refusal, not a connection that has no token yet: this chat then has no presence.
      const refused = status === 'CHANNEL_ERROR' && /permission|unauthori/i.test(error?.message ?? '');
      if (refused && signedInRealtime()) close();
    });

  function close() {
    stopAsking();
    clearTimeout(refreshTimer);
    clearTimeout(stopTimer);
    if (channel) supabase.removeChannel(channel).catch(() => {});
    channel = null;
  }

  return {
    /** Called with every change of the text that is being written. */
    noteTyping(text: string) {
      const { send_typing_indicator: sends, hide_typing_indicator: hides } = getPrefs();
      if (!channel || chat.getState().isChannel || !sends || hides) return;
      clearTimeout(stopTimer);
      if (!text) return rest();
      channel.track({ user_id: me, typing: true, hidden, typing_at: Date.now() });
      stopTimer = setTimeout(rest, STOPS_AFTER_MS);
    },
    close,
  };
}
