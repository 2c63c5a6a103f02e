import { invoke } from '@/lib/backend/invoke';
import { supabase } from '@/lib/backend/supabase';
import { myLanguageName } from '@/lib/settings/languages';
import { getPrefs } from '@/lib/settings/prefs';
import { onUserChange } from '@/lib/user/userStore';

/** A line of conversation, the oldest first: "user" is what I wrote, "assistant" what others did. */
export interface AiAssistMessage {
  role: 'user' | 'assistant';
  text: string;
}

interface Reply {
  text?: string;
  summary?: string;
  suggestions?: string[];
  error?: string;
}

/** My master switch. While it is off, nothing is sent to a model. */
export const aiEnabled = (): boolean => getPrefs().ai_features_enabled;

export const AI_NOT_SET_UP = 'The assistant isn’t set up on this server.';

/** Whether the server has a model. Learnt once, and kept until the app starts again. */
let setUp: boolean | undefined;

export async function isAiSetUp(): Promise<boolean> {
  setUp ??= (await invoke<{ setUp: boolean }>('ai-assist', { action: 'status' })).setUp;
  return setUp;
}

/** What the app asks for by itself. */
const UNASKED = ['smart_replies', 'translate_message', 'summarize_unread'];
const RETRY_MS = 600_000;
/** The server's last word on my allowance for the day. Unasked help leaves it in peace for a while. */
let usedUp: { words: string; until: number } | null = null;
onUserChange(() => {
  usedUp = null;
});

/** Why there was no answer just now, where the server gave a reason that trying again won't mend. */
export const aiFailure = (otherwise: string): string =>
  setUp === false ? AI_NOT_SET_UP : (usedUp?.words ?? otherwise);

async function ask(request: { action: string } & Record<string, unknown>): Promise<Reply | null> {
  const waits = UNASKED.includes(request.action) && Date.now() < (usedUp?.until ?? 0);
  if (!aiEnabled() || setUp === false || waits) return null;
  const { data, error, response } = await supabase.functions.invoke<Reply>('ai-assist', { body: request });
  // A refusal that isn't JSON is a failure like any other.
  const refusal = error && (await response?.json().catch(() => null));
  if (refusal?.setUp === false) setUp = false;
  usedUp = response?.status === 429 ? { words: refusal?.error, until: Date.now() + RETRY_MS } : null;
  return error || !data || data.error ? null : data;
}

/** Short answers that I could send as they are. */
export async function getSmartReplies(messages: AiAssistMessage[]): Promise<string[]> {
  const { ai_smart_replies, ai_tone_preset } = getPrefs();
  if (!ai_smart_replies) return [];
  const reply = await ask({ action: 'smart_replies', messages, tone: ai_tone_preset });
  return reply?.suggestions ?? [];
}

export async function summarizeThread(messages: AiAssistMessage[]): Promise<string | null> {
  return (await ask({ action: 'summarize', messages }))?.summary ?? null;
}

/** One sentence on what is unread up to this message. There is one only now and then, as they pile up. */
export const summarizeUnread = async (messageId: string): Promise<string | null> =>
  (await ask({ action: 'summarize_unread', messageId }))?.summary || null;

/** "grammar" and "shorter" do what they say; anything else is a tone. */
export async function rewriteDraft(text: string, action: string): Promise<string | null> {
  const reply = await ask(
    action === 'grammar' || action === 'shorter' ? { action, text } : { action: 'tone', text, tone: action },
  );
  return reply?.text?.trim() || null;
}

/** Into the language named, else the one set for translations, else the app's. */
export async function translateText(text: string, language?: string | null): Promise<string | null> {
  const targetLang = language || getPrefs().ai_translate_preference || myLanguageName();
  return (await ask({ action: 'translate', text, targetLang }))?.text ?? null;
}

/** A stored message in another language: '' when there is nothing to show, `null` when it failed. */
export async function translateMessage(messageId: string, targetLang: string): Promise<string | null> {
  const reply = await ask({ action: 'translate_message', messageId, targetLang });
  return reply && (reply.text?.trim() ?? '');
}
