/*
 * Puts one planned voice chat and a few gifts into the hikers' conversation, found by its name in
 * `chats`.
 */
import { randomUUID } from 'node:crypto';
import { ago, ask, type World } from '../world.ts';

// No room or stream is open: with nobody in it, it would end within minutes.

const GIFTS = [
  ['ben', 'anna', 'cake', 'For the best route of the year'],
  ['clara', 'anna', 'rose', ''],
  ['ben', 'anna', 'trophy', 'Summit!'],
  ['anna', 'ben', 'cookie', 'You earned it'],
] as const;

export async function fill({ who, chats, admin }: World) {
  const hikers = chats.get('Sunday hikers')!;
  // Tomorrow at 19:30 in the machine's own time zone.
  const evening = new Date(ago(-24 * 60));
  evening.setHours(19, 30, 0, 0);
  await ask(
    admin.from('scheduled_voice_chats').insert({
      conversation_id: hikers,
      created_by: who('anna').id,
      title: 'Planning the spring walks',
      starts_at: evening.toISOString(),
    }),
  );
  for (const [from, to, p_gift, p_note] of GIFTS) {
    // Every gift gets a fresh id, so Ben's two gifts to Anna stay separate.
    const sending = { p_id: randomUUID(), p_recipient: who(to).id, p_conversation: hikers };
    await ask(who(from).client.rpc('send_gift', { ...sending, p_gift, p_note }));
  }
}
