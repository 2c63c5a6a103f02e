/*
 * Stores and lists a person's conversations with the assistant. Titles, instructions and pins are
 * written straight to `ai_conversations`, through one shared update, and past turns are read from
 * `ai_messages`. A new question goes to the `ai-assist` function instead, whose reply can bring
 * the stored question, the answer and a title.
 */
import { invoke } from '@/lib/backend/invoke';
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export interface AiConversationRow {
  id: string;
  user_id: string;
  title: string | null;
  model: string | null;
  system_prompt: string | null;
  pinned: boolean;
  created_at: string;
  /** The time of the last turn. */
  updated_at: string;
}

export interface AiMessageRow {
  id: string;
  conversation_id: string;
  /** "user" or "assistant". */
  role: string;
  content: string;
  tokens_in: number | null;
  tokens_out: number | null;
  created_at: string;
}

interface AssistantChatReply {
  userMessage?: AiMessageRow;
  /** Missing when the assistant had no answer. */
  message?: AiMessageRow;
  title?: string | null;
}

const CHAT = 'id, user_id, title, model, system_prompt, pinned, created_at, updated_at';
/**
 * A function, so that each query starts from a builder of its own.
 */
const chats = () => supabase.from('ai_conversations');

/**
 * True sorts above false in descending order, so pinned conversations come first; the time of the
 * last turn decides only within each of the two groups.
 */
export const listAiConversations = (userId: string): Promise<AiConversationRow[]> =>
  unwrap(
    chats()
      .select(CHAT)
      .eq('user_id', userId)
      .order('pinned', { ascending: false })
      .order('updated_at', { ascending: false }),
  );

export const getAiConversation = (id: string): Promise<AiConversationRow | null> =>
  unwrap(chats().select(CHAT).eq('id', id).maybeSingle());

/**
 * Selecting the id brings back the one that the new row received, which matters when the caller
 * passed none.
 */
export const createAiConversation = (userId: string, id?: string) =>
  madeRow(id, chats().insert({ id, user_id: userId }).select('id').single());

/**
 * Sends just the keys given, so renaming leaves the pin and the instructions alone.
 */
const update = (id: string, values: Partial<Pick<AiConversationRow, 'title' | 'system_prompt' | 'pinned'>>) =>
  changed(chats().update(values).eq('id', id).select('id'));

/**
 * A title of nothing but spaces is stored as `null`, which clears it.
 */
export const renameAiConversation = (id: string, title: string) =>
  update(id, { title: title.trim() || null });

export const setAiConversationInstructions = (id: string, text: string) =>
  update(id, { system_prompt: text.trim() || null });

export const pinAiConversation = (id: string, pinned: boolean) => update(id, { pinned });

export const deleteAiConversation = (id: string) => changed(chats().delete().eq('id', id).select('id'));

/** The newest 500, oldest first. */
export async function listAiMessages(conversationId: string): Promise<AiMessageRow[]> {
  // The limit applies after the sorting, so the newest must come first here. Of 620 messages this
  // drops the oldest 120; in ascending order it would drop the newest 120.
  const newestFirst = await unwrap(
    supabase
      .from('ai_messages')
      .select('id, conversation_id, role, content, tokens_in, tokens_out, created_at')
      .eq('conversation_id', conversationId)
      .order('created_at', { ascending: false })
      .limit(500),
  );
  return newestFirst.reverse();
}

/** Without a text, the last question is answered again. A refusal is thrown in the server's words. */
export const sendAssistantMessage = (conversationId: string, text = '') =>
  invoke<AssistantChatReply>('ai-assist', { action: 'assistant_chat', conversationId, text });
