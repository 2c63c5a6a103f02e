import { containsPattern } from '@/lib/backend/containsPattern';
import { slices } from '@/lib/backend/pages';
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { lineStart, messageLine } from '@/lib/chat/messageLine';
import type { UserBrief } from '@/queries/people/people';

/** What somebody did to me: reacted, mentioned me, viewed my story or called in vain. */
export interface ActivityItem {
  id: string;
  kind: 'reaction' | 'mention' | 'story_view' | 'missed_call';
  timestamp: string;
  actor: UserBrief | null;
  conversationId?: string;
  messageId?: string;
  emoji?: string;
  preview?: string;
  storyId?: string;
  callType?: string;
}

export const ACTIVITY_PAGE_SIZE = 50;
const MOST_MESSAGES = 200;

const person = (key: string) => `actor:users!${key}(id, display_name, username, avatar_url)`;

interface PageOptions {
  limit: number;
  before?: string;
}

async function reactionsToMe(me: string, { limit, before }: PageOptions): Promise<ActivityItem[]> {
  const recent = supabase
    .from('messages')
    .select('id, content, media_type, media_url, conversation_id')
    .eq('sender_id', me)
    .order('created_at', { ascending: false })
    .limit(MOST_MESSAGES);
  const mine = await unwrap(before ? recent.lt('created_at', before) : recent);
  const messages = new Map(mine.map((message) => [message.id, message]));
  const answers = await Promise.all(
    slices([...messages.keys()]).map((ids) => {
      const page = supabase
        .from('reactions')
        .select(`message_id, emoji, user_id, created_at, ${person('reactions_user_id_fkey')}`)
        .in('message_id', ids)
        .neq('user_id', me)
        .order('created_at', { ascending: false })
        .limit(limit);
      return unwrap(
        (before ? page.lt('created_at', before) : page).overrideTypes<
          {
            message_id: string;
            emoji: string;
            user_id: string;
            created_at: string;
            actor: UserBrief | null;
          }[],
          { merge: false }
        >(),
      );
    }),
  );
  return answers.flatMap((rows) =>
    rows.map((row): ActivityItem => {
      const message = messages.get(row.message_id);
      return {
        id: `r-${row.message_id}:${row.user_id}:${row.emoji}`,
        kind: 'reaction',
        timestamp: row.created_at,
        actor: row.actor,
        conversationId: message?.conversation_id,
        messageId: row.message_id,
        emoji: row.emoji.startsWith('custom:') ? '✨' : row.emoji,
        preview: message ? lineStart(messageLine(message, { detail: true }), 60) : '',
      };
    }),
  );
}

async function mentionsOfMe(
  me: string,
  username: string,
  { limit, before }: PageOptions,
): Promise<ActivityItem[]> {
  const page = supabase
    .from('messages')
    .select(`id, content, conversation_id, created_at, ${person('messages_sender_id_fkey')}`)
    .ilike('content', containsPattern(`@${username}`))
    .neq('sender_id', me)
    .order('created_at', { ascending: false })
    .limit(limit);
  const rows = await unwrap(
    (before ? page.lt('created_at', before) : page).overrideTypes<
      {
        id: string;
        content: string | null;
        conversation_id: string;
        created_at: string;
        actor: UserBrief | null;
      }[],
      { merge: false }
    >(),
  );
  return rows.map(
    (row): ActivityItem => ({
      id: `m-${row.id}`,
      kind: 'mention',
      timestamp: row.created_at,
      actor: row.actor,
      conversationId: row.conversation_id,
      messageId: row.id,
      preview: lineStart(row.content ?? '', 80),
    }),
  );
}

/** Through my stories, so that no list of their ids travels along, however many there are. */
async function viewsOfMyStories(me: string, { limit, before }: PageOptions): Promise<ActivityItem[]> {
  const page = supabase
    .from('story_views')
    .select(
      `id, story_id, viewed_at, ${person('story_views_user_id_fkey')}, stories!story_views_story_id_fkey!inner(user_id)`,
    )
    .eq('stories.user_id', me)
    .neq('user_id', me)
    .order('viewed_at', { ascending: false })
    .limit(limit);
  const rows = await unwrap(
    (before ? page.lt('viewed_at', before) : page).overrideTypes<
      { id: string; story_id: string; viewed_at: string; actor: UserBrief | null }[],
      { merge: false }
    >(),
  );
  return rows.map(
    (row): ActivityItem => ({
      id: `v-${row.id}`,
      kind: 'story_view',
      timestamp: row.viewed_at,
      actor: row.actor,
      storyId: row.story_id,
    }),
  );
}

async function missedCalls(me: string, { limit, before }: PageOptions): Promise<ActivityItem[]> {
  const page = supabase
    .from('calls')
    .select(`id, type, started_at, conversation_id, ${person('calls_caller_id_fkey')}`)
    .eq('callee_id', me)
    .in('status', ['missed', 'declined'])
    .order('started_at', { ascending: false })
    .limit(limit);
  const rows = await unwrap(
    (before ? page.lt('started_at', before) : page).overrideTypes<
      { id: string; type: string; started_at: string; conversation_id: string; actor: UserBrief | null }[],
      { merge: false }
    >(),
  );
  return rows.map(
    (row): ActivityItem => ({
      id: `c-${row.id}`,
      kind: 'missed_call',
      timestamp: row.started_at,
      actor: row.actor,
      conversationId: row.conversation_id,
      callType: row.type,
    }),
  );
}

/** One page of everything, newest first. The next one begins before its last item. */
export async function getActivityFeed(
  me: string,
  username: string | null | undefined,
  { limit = ACTIVITY_PAGE_SIZE, before }: Partial<PageOptions> = {},
): Promise<ActivityItem[]> {
  const options = { limit, before };
  const sources = await Promise.all([
    reactionsToMe(me, options),
    username ? mentionsOfMe(me, username, options) : [],
    viewsOfMyStories(me, options),
    missedCalls(me, options),
  ]);
  return sources
    .flat()
    .sort((a, b) => (a.timestamp < b.timestamp ? 1 : a.timestamp > b.timestamp ? -1 : 0))
    .slice(0, limit);
}
