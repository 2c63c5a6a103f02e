// Two things that lists of chats and the open chat tell each other without knowing one another.

const listeners = new Set<() => void>();
let openChat: string | null = null;

/** Something that a list of chats shows has changed. */
export function inboxChanged(): void {
  for (const listener of [...listeners]) listener();
}

export function onInboxChanged(listener: () => void): () => void {
  // A function of its own for each call, so that the same listener can be added twice and removed once.
  const entry = () => listener();
  listeners.add(entry);
  return () => void listeners.delete(entry);
}

/** The chat whose screen has focus, or `null` when none has. */
export function setOpenChat(conversationId: string | null): void {
  openChat = conversationId;
}

export const getOpenChat = (): string | null => openChat;
