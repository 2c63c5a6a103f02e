import store from 'expo-sqlite/kv-store';

// The phone's store of strings. Every function may fail when the disk is full.

export const getItem = (key: string): Promise<string | null> => store.getItem(key);
export const setItem = (key: string, value: string): Promise<void> => store.setItem(key, value);
export const removeItem = (key: string): Promise<void> => store.removeItem(key);
export const getAllKeys = (): Promise<string[]> => store.getAllKeys();

/** One value, or `null`, for each key, in the order asked for. */
export async function multiGet(keys: string[]): Promise<[string, string | null][]> {
  return keys.length ? store.multiGet(keys) : [];
}

export async function multiRemove(keys: string[]): Promise<void> {
  if (keys.length) await store.multiRemove(keys);
}
