/*
 * Answers one turn of a chat and keeps both sides of it. takeTurn looks the chat up with the
 * asker's client, then loads the briefing and the latest messages side by side, trims them,
 * charges the allowance, stores the question, asks the model and stores the answer. Writes go
 * through adminClient, so that first lookup is what ties them to a chat the asker can read.
 * Charging comes before storing, so a refused request leaves no trace in the chat.
 */
import type { SupabaseClient } from '@supabase/supabase-js';
import { adminClient } from '../_shared/clients.ts';
import { Refusal } from '../_shared/serve.ts';
import { spendAllowance } from './allowance.ts';
import { converse, modelName, type Turn } from './model.ts';

// A turn of somebody's private chat with the assistant. All is read with their own rights.

export interface Asker {
  id: string;
  client: SupabaseClient;
}

/**
 * Counts stored messages only; a new question comes on top, so up to 41 turns can reach
 * recentTurns.
 */
const MOST_TURNS = 40;
const MOST_CHARACTERS = 32_000;
const MOST_WISHES = 100;
const MESSAGE = 'id, conversation_id, role, content, tokens_in, tokens_out, created_at';

const STYLES = new Map([
  ['concise', 'Keep your answers short.'],
  ['detailed', 'Answer in detail.'],
  ['storytelling', 'Explain through stories and examples.'],
  ['bullet_points', 'Answer in bullet points.'],
]);

/**
 * An empty list gives false instead of a bare heading, and briefingFor filters that out.
 */
const listed = (heading: string, entries: string[]) =>
  entries.length > 0 && [heading, ...entries.map((entry) => `- ${entry}`)].join('\n');

/** What the model is told: who it is, the person's AI settings, and the instructions of this chat. */
async function briefingFor(client: SupabaseClient, instructions: string | null): Promise<string> {
  // One failed query rejects the whole briefing, so the model is never asked without the blocked
  // topics. That list has no limit, unlike the other two, because a topic cut off would be one the
  // model may bring up.
  const [{ data: settings }, facts, liked, blocked] = await Promise.all([
    client
      .from('my_user')
      .select('ai_features_enabled, ai_tone_preset, ai_communication_style')
      .single()
      .throwOnError(),
    client
      .from('ai_memory_facts')
      .select('fact')
      .order('added_at', { ascending: false })
      .limit(MOST_WISHES)
      .throwOnError(),
    client
      .from('ai_topic_preferences')
      .select('topic')
      .gt('weight', 0)
      .order('weight', { ascending: false })
      .limit(MOST_WISHES)
      .throwOnError(),
    client.from('ai_blocked_topics').select('topic').throwOnError(),
  ]);
  // takeTurn awaits the briefing before it charges or stores, so this refusal costs nothing.
  if (!settings.ai_features_enabled) throw new Refusal('AI features are turned off in your settings.', 403);
  return [
    'You are Vantiro AI, the assistant of a messaging app, in a private chat. Answer in the language the person writes in, as plain text without Markdown. You cannot see their other chats, look things up or act for them. Say so when you do not know.',
    `Your tone is ${settings.ai_tone_preset}.`,
    STYLES.get(settings.ai_communication_style),
    listed(
      'They asked you to remember:',
      facts.data.map(({ fact }) => fact),
    ),
    listed(
      'They like these topics, the dearest first:',
      liked.data.map(({ topic }) => topic),
    ),
    listed(
      'They asked you to avoid these topics. Never bring them up; when asked, say kindly that they chose to avoid it:',
      blocked.data.map(({ topic }) => topic),
    ),
    instructions && `Their instructions for this chat:\n${instructions}`,
  ]
    .filter(Boolean)
    .join('\n\n');
}

/** As much of the end of a chat as the model gets, oldest first. It begins and ends with a question. */
function recentTurns(newestFirst: Turn[]): Turn[] {
  const turns: Turn[] = [];
  let length = 0;
  // Stops at the first turn that doesn't fit instead of skipping it, so the kept turns have no
  // gap. With lengths of 10,000, 15,000 and 9,000, the third would make 34,000, so two are kept.
  for (const turn of newestFirst) {
    if (!turns.length && turn.role !== 'user') continue;
    length += turn.content.length;
    if (length > MOST_CHARACTERS) break;
    turns.unshift(turn);
  }
  // The cut can leave an answer at the front, which is dropped here. For an empty list findIndex
  // gives -1, and the slice is still empty.
  return turns.slice(turns.findIndex(({ role }) => role === 'user'));
}

async function store(conversation_id: string, turn: Turn & { tokens_in?: number; tokens_out?: number }) {
  const { data } = await adminClient()
    .from('ai_messages')
    .insert({ conversation_id, ...turn })
    .select(MESSAGE)
    .single()
    .throwOnError();
  return data;
}

/** Stores the question and its answer. Without a text the last question is answered again. */
export async function takeTurn({ id, client }: Asker, conversationId: string, text: string) {
  const found = await client
    .from('ai_conversations')
    .select('system_prompt')
    .eq('id', conversationId)
    .maybeSingle();
  // Lower statuses, such as for an id the database can't parse, fall through to the same 404 as a
  // missing chat.
  if (found.error && found.status >= 500) throw found.error;
  if (!found.data) throw new Refusal('This chat was not found.', 404);

  const [briefing, { data: stored }] = await Promise.all([
    briefingFor(client, found.data.system_prompt),
    client
      .from('ai_messages')
      .select('role, content')
      .eq('conversation_id', conversationId)
      .order('created_at', { ascending: false })
      .limit(MOST_TURNS)
      .throwOnError(),
  ]);
  const question: Turn = { role: 'user', content: text };
  // The question isn't stored yet, so it is put in front as the newest. Without one, recentTurns
  // skips the answers after the last stored question.
  const turns = recentTurns(text ? [question, ...stored] : stored);
  if (!turns.length) throw new Refusal('There is nothing to answer yet.');
  // The briefing is charged too: 2,000 characters of it and 7,000 of turns make 9,000, which
  // counts as two requests.
  await spendAllowance(id, briefing.length + turns.reduce((sum, { content }) => sum + content.length, 0));

  // Before the model is asked: when that fails, the question can be tried again.
  const userMessage = text ? await store(conversationId, question) : undefined;
  const { content, ...tokens } = await converse(briefing, turns);
  const message = content
    ? await store(conversationId, { role: 'assistant', content, ...tokens })
    : undefined;
  // A failure here isn't thrown: the answer is already stored, and is returned without a title.
  const { data: chat } = await adminClient()
    .from('ai_conversations')
    .update({ model: modelName() })
    .eq('id', conversationId)
    .select('title')
    .maybeSingle();
  return { userMessage, message, title: chat?.title };
}
