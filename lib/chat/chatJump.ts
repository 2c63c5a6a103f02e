/** Lets a link scroll the chat that is already open instead of opening it again. */

type Jump = (messageId: string) => void;

let entries: { conversationId: string; jump: Jump }[] = [];

export function registerChatJump(conversationId: string, jump: Jump): () => void {
  const entry = { conversationId, jump };
  entries.push(entry);
  return () => {
    entries = entries.filter((other) => other !== entry);
  };
}

/** False when the newest open chat is another one. */
export function jumpInOpenChat(conversationId: string, messageId: string): boolean {
  const newest = entries.at(-1);
  if (newest?.conversationId !== conversationId) return false;
  newest.jump(messageId);
  return true;
}
