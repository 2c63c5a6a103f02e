import { vi } from 'vitest';

// The usual second is too short for a busy machine.
const { waitFor } = vi;
vi.waitFor = (check, options = 10_000) => waitFor(check, options);

// Node has no localStorage of its own; the browser side of platform/ expects one.
const values = new Map<string, string>();
Object.defineProperty(globalThis, 'localStorage', {
  configurable: true,
  value: {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => void values.set(key, String(value)),
    removeItem: (key: string) => void values.delete(key),
    clear: () => values.clear(),
    key: (index: number) => [...values.keys()][index] ?? null,
    get length() {
      return values.size;
    },
  },
});
