// localStorage, behind the same promises as the phone's store. Looked up at each call: a browser that
// forbids storage throws on the mere mention, and the caller treats that as any other failed read.

export async function getItem(key: string): Promise<string | null> {
  return localStorage.getItem(key);
}

export async function setItem(key: string, value: string): Promise<void> {
  localStorage.setItem(key, value);
}

export async function removeItem(key: string): Promise<void> {
  localStorage.removeItem(key);
}

export async function getAllKeys(): Promise<string[]> {
  return Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index)!);
}

/** One value, or `null`, for each key, in the order asked for. */
export async function multiGet(keys: string[]): Promise<[string, string | null][]> {
  return keys.map((key) => [key, localStorage.getItem(key)]);
}

export async function multiRemove(keys: string[]): Promise<void> {
  for (const key of keys) localStorage.removeItem(key);
}
