import { userKv } from '@/lib/user/userStore';

/** Pins that only I see; they stay on this phone. The newest comes first. */
export interface LocalPin {
  id: string;
  pinned_at: string;
}

const MOST = 50;
const keyOf = (conversationId: string) => `zelko:localPins:${conversationId}`;

export async function getLocalPins(conversationId: string): Promise<LocalPin[]> {
  try {
    const stored: unknown = JSON.parse((await userKv.getItem(keyOf(conversationId))) ?? '[]');
    return Array.isArray(stored) ? stored.filter((pin) => typeof pin?.id === 'string') : [];
  } catch {
    return [];
  }
}

async function save(conversationId: string, pins: LocalPin[]): Promise<LocalPin[]> {
  const key = keyOf(conversationId);
  const written = pins.length
    ? userKv.setItem(key, JSON.stringify(pins.slice(0, MOST)))
    : userKv.removeItem(key);
  // On a phone that cannot store them, the change shows but does not last.
  await written.catch(() => {});
  return pins.slice(0, MOST);
}

export async function addLocalPin(conversationId: string, messageId: string): Promise<LocalPin[]> {
  const others = (await getLocalPins(conversationId)).filter(({ id }) => id !== messageId);
  return save(conversationId, [{ id: messageId, pinned_at: new Date().toISOString() }, ...others]);
}

export async function removeLocalPin(conversationId: string, ...messageIds: string[]): Promise<LocalPin[]> {
  const pins = await getLocalPins(conversationId);
  return save(
    conversationId,
    pins.filter(({ id }) => !messageIds.includes(id)),
  );
}

export const clearLocalPins = (conversationId: string) => save(conversationId, []);
