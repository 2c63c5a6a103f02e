import { useEffect, useRef, useState } from 'react';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { errText } from '@/lib/feedback/dialogs';
import {
  type AiConversationRow,
  type AiMessageRow,
  deleteAiConversation,
  getAiConversation,
  listAiMessages,
  sendAssistantMessage,
} from '@/queries/assistant/chats';
import { CHATS_KEY } from './shared';

export interface OpenChat {
  chat: AiConversationRow;
  messages: AiMessageRow[];
}

const NO_ANSWER = "Vantiro AI didn't have an answer for that. Try asking another way.";

async function readChat(id: string): Promise<OpenChat | null> {
  const [chat, messages] = await Promise.all([getAiConversation(id), listAiMessages(id)]);
  return chat && { chat, messages };
}

/** It looks first: the chat may have been used on another device meanwhile. */
async function discardIfEmpty(id: string) {
  if ((await listAiMessages(id)).length) return;
  await deleteAiConversation(id);
  await reloadAll(CHATS_KEY);
}

/** An open chat with the assistant: what is stored, what is being typed, and what is on its way. */
export function useAssistantChat(id: string) {
  const load = useLoadOnce(['assistant', 'chat', id], () => readChat(id));
  const { write, busy } = useWrite();
  const [draft, setDraft] = useState('');
  const [pending, setPending] = useState('');
  const [said, say] = useState<string | null>(null);
  const messages = load.data?.messages;
  const isUnanswered = messages?.at(-1)?.role === 'user';

  const wasUsed = useRef(false);
  const isLeftEmpty = useRef(false);
  useEffect(() => {
    isLeftEmpty.current = messages?.length === 0;
  }, [messages]);
  useEffect(
    () => () => {
      // Where this fails, an empty chat stays in the list and can be deleted there.
      if (isLeftEmpty.current && !wasUsed.current) discardIfEmpty(id).catch(() => {});
    },
    [id],
  );

  const show = (change: (open: OpenChat) => OpenChat) => load.change((open) => open && change(open));

  /** The server may have stored a question before it failed. One that it hasn't goes back into the field. */
  async function recover(text: string, error: unknown) {
    const known = new Set(messages?.map((message) => message.id));
    // Without a line nothing is known, and the failure below is all that is told.
    const stored = await listAiMessages(id).catch(() => []);
    const fresh = stored.filter((message) => !known.has(message.id));
    if (fresh.length) show((open) => ({ ...open, messages: stored }));
    const isKept = fresh.some(({ role, content }) => role === 'user' && content === text);
    if (!isKept) setDraft((typed) => [text, typed].filter(Boolean).join('\n'));
    // The answer was only slower than we waited.
    const isAnswered = (isKept || !text) && fresh.at(-1)?.role === 'assistant';
    if (!isAnswered) say(errText(error, 'Something went wrong.'));
  }

  async function takeTurn(text: string) {
    wasUsed.current = true;
    say(null);
    setPending(text);
    // A suggestion leaves what was typed alone.
    setDraft((typed) => (typed.trim() === text ? '' : typed));
    try {
      const { userMessage, message, title } = await sendAssistantMessage(id, text);
      show(({ chat, messages }) => ({
        chat: { ...chat, title: title ?? chat.title },
        messages: [...messages, ...[userMessage, message].filter((turn) => !!turn)],
      }));
      if (!message) say(NO_ANSWER);
    } catch (error) {
      await recover(text, error);
    }
    setPending('');
  }

  /** With nothing typed, it asks for the answer that is missing. */
  function send(text = draft.trim()) {
    if (text || isUnanswered) write('Could not send', () => takeTurn(text));
  }

  const notice = said ?? (isUnanswered ? 'No answer yet.' : null);
  return { load, show, draft, setDraft, pending, busy, notice, isUnanswered, send };
}

export type AssistantTalk = ReturnType<typeof useAssistantChat>;
