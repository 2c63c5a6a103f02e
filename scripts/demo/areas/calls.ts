/*
 * Writes a call history between Anna and her friends. Each call takes two steps: the caller's own
 * client inserts it into the direct chat of the two, then the admin client backdates it and sets
 * how it ended. An id made up front ties both steps together.
 */
import { randomUUID } from 'node:crypto';
import { ago, ask, type World } from '../world.ts';

const HOUR = 60;
const DAY = 24 * HOUR;

/** Who called whom, how, how many minutes ago, and for how many minutes they talked or what else came of it. */
const CALLS = [
  ['ben', 'anna', 'voice', 50, 4.3],
  ['clara', 'anna', 'video', 5 * HOUR, 'missed'],
  ['anna', 'clara', 'video', 4 * HOUR, 23.6],
  ['anna', 'david', 'voice', DAY + 2 * HOUR, 'missed'],
  ['david', 'anna', 'voice', 3 * DAY, 'declined'],
  ['anna', 'ben', 'video', 6 * DAY, 71.2],
] as const;

export async function fill({ who, admin }: World) {
  for (const [from, to, type, minutesAgo, outcome] of CALLS) {
    const id = randomUUID();
    const { client } = who(from);
    const chat = await ask(client.rpc('resolve_dm', { other_user: who(to).id }));
    await ask(client.from('calls').insert({ id, conversation_id: chat, callee_id: who(to).id, type }));
    // A number is the length of an answered call: 50 minutes ago with 4.3 minutes of talk ends
    // 45.7 minutes ago. It must not exceed minutesAgo, or the end lies in the future. A text
    // outcome becomes the status itself, with the end equal to the start and no answered_at.
    const end =
      typeof outcome === 'number'
        ? { status: 'ended', answered_at: ago(minutesAgo), ended_at: ago(minutesAgo - outcome) }
        : { status: outcome, ended_at: ago(minutesAgo) };
    await ask(
      admin
        .from('calls')
        .update({ started_at: ago(minutesAgo), ...end })
        .eq('id', id),
    );
  }
}
