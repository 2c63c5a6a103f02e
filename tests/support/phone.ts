import type { Client, Person } from './backend.ts';

/**
 * The phone on which the app's own data layer runs, held by several people in turn:
 *
 * ```ts
 * vi.mock('@/lib/backend/supabase', () => import('./phone.ts'));
 * ```
 */
export let supabase: Client;
export const freshChannel = (name: string) => supabase.channel(name);

/** The calls that follow are this person's. */
export function as({ client }: Person) {
  supabase = client;
}
