/*
 * Looks up the action named in a request and replies with its result as JSON. The caller is
 * identified first, and a status question is answered before the check for a key. Each action
 * checks its own fields and words an instruction; most then go through ask, which charges the
 * allowance before the model is called. The chat and the unread summary hand over to takeTurn and
 * sumUpUnread, which do their own charging.
 */
import { caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';
import { spendAllowance } from './allowance.ts';
import { type Asker, takeTurn } from './chat.ts';
import { askModel, isAvailable } from './model.ts';
import { sumUpUnread } from './unread.ts';

// Everything that the app asks a model for. Without a key it says that it can't, and makes nothing up.

const LONGEST_TEXT = 8000;
const MOST_LINES = 80;
/**
 * 80 lines of 8,000 characters could reach 640,000, so the joined text needs a limit of its own.
 */
const LONGEST_CONVERSATION = 64_000;

/**
 * Only text is checked on arrival. Any role but 'user' is shown to the model as "Others".
 */
interface Line {
  role: 'user' | 'assistant';
  text: string;
}

function textOf(value: unknown): string {
  if (typeof value !== 'string' || !value.trim()) throw new Refusal('There is no text.');
  if (value.length > LONGEST_TEXT) throw new Refusal('That text is too long.');
  return value.trim();
}

/** A word or two that a person chose, such as a language or a tone. */
function wordOf(value: unknown): string {
  // The word becomes part of the instruction, so digits, line breaks and most punctuation are
  // taken out. "Portuguese (Brazil)" passes unchanged.
  const word = typeof value === 'string' ? value.replace(/[^\p{L}\p{M} ()-]/gu, '').trim() : '';
  if (!word || word.length > 40) throw new Refusal('That choice is not known.');
  return word;
}

function conversationOf(value: unknown): string {
  // Empty lines go before the count, so they don't use up the 80. Both cuts keep the end, where
  // the newest messages are; the oldest line left may be cut in the middle.
  const lines = (Array.isArray(value) ? value : [])
    .filter((line): line is Line => typeof line?.text === 'string' && !!line.text.trim())
    .slice(-MOST_LINES);
  if (!lines.length) throw new Refusal('There are no messages.');
  return lines
    .map(({ role, text }) => `${role === 'user' ? 'Me' : 'Others'}: ${text.slice(0, LONGEST_TEXT)}`)
    .join('\n')
    .slice(-LONGEST_CONVERSATION);
}

/**
 * Only the text is charged, not the instruction. A conversation of full length costs 64,000 /
 * 8,000 = 8 requests.
 */
async function ask({ id }: Asker, task: string, text: string) {
  await spendAllowance(id, text.length);
  return askModel(task, text);
}

const rewrite = async (asker: Asker, text: unknown, task: string) => ({
  text: await ask(asker, task, textOf(text)),
});

const translation = (targetLang: unknown) =>
  `Translate the text into ${wordOf(targetLang)}. Keep its tone, names, links and emoji.`;

type Action = (body: Record<string, unknown>, asker: Asker) => Promise<Record<string, unknown>>;

const actions: Record<string, Action> = {
  // A missing or empty text asks for the last question to be answered again; one of mere spaces is
  // refused by textOf.
  assistant_chat: ({ conversationId, text }, asker) =>
    takeTurn(asker, String(conversationId), text ? textOf(text) : ''),

  grammar: ({ text }, asker) => rewrite(asker, text, 'Correct spelling and grammar. Change nothing else.'),
  shorter: ({ text }, asker) => rewrite(asker, text, 'Say the same in fewer words, in the same language.'),
  tone: ({ text, tone }, asker) =>
    rewrite(asker, text, `Say the same in a ${wordOf(tone)} tone, in the same language and about as long.`),
  translate: ({ text, targetLang }, asker) => rewrite(asker, text, translation(targetLang)),

  async translate_message({ messageId, targetLang }, asker) {
    // With the caller's rights: only a message that they can read.
    const { data } = await asker.client
      .from('messages')
      .select('content, media_type, view_once')
      .eq('id', String(messageId))
      .maybeSingle();
    if (!data) throw new Refusal('This message is gone.', 404);
    // View-once messages are never passed to the model, and the content of these types isn't
    // prose. Such a message gets an empty text at no cost to the allowance.
    const isWords = !data.view_once && !['contact', 'location', 'call', 'audio'].includes(data.media_type);
    if (!isWords || !data.content?.trim()) return { text: '' };
    const task = `${translation(targetLang)} Answer with nothing when it is in that language already.`;
    return rewrite(asker, data.content, task);
  },

  async summarize({ messages }, asker) {
    const task = 'Sum up this chat in a few short sentences, in the language most of it is written in.';
    return { summary: await ask(asker, task, conversationOf(messages)) };
  },

  // Without data the reply has no summary field at all, and nothing is charged.
  async summarize_unread({ messageId }, { id, client }) {
    const { data } = await client.rpc('my_unread_to_sum_up', { p_message: messageId });
    return data ? { summary: await sumUpUnread(id, data) } : {};
  },

  async smart_replies({ messages, tone }, asker) {
    const task = `Suggest three short replies that "Me" could send next, in a ${wordOf(tone ?? 'casual')} tone and in the language of the last message. One a line, nothing else.`;
    const answer = await ask(asker, task, conversationOf(messages));
    // A mark counts only with a space after it: "2) Later" becomes "Later", while "3.5 km" stays
    // whole.
    const suggestions = answer.split('\n').map((line) => line.replace(/^(?:[-*]|\d[.)])\s+/, '').trim());
    return { suggestions: suggestions.filter(Boolean).slice(0, 3) };
  },
};

export default serve(async (request) => {
  const asker = await caller(request);
  // A body that isn't JSON becomes an empty object and one of null is handled by the ?. below, so
  // both end in the refusal of an unknown action.
  const body = await request.json().catch(() => ({}));
  if (body?.action === 'status') return json({ setUp: isAvailable() });
  // Without hasOwn, a name such as "toString" would find a function that every object inherits.
  const action = Object.hasOwn(actions, body?.action) ? actions[body.action] : undefined;
  if (!action) throw new Refusal('This is not something the assistant does.');
  // The field tells it from a gateway's passing 503: the app stops asking.
  if (!isAvailable()) return json({ error: 'AI help is not available on this server.', setUp: false }, 503);
  return json(await action(body, asker));
});
