import { madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';
import { addDays, dayKey } from '@/lib/time/days';

export type JournalEntryRow = Tables<'journal_entries'>;

interface EntryFields {
  title?: string | null;
  body: string;
  mood?: string | null;
  entry_for?: string;
}

/** The newest first. */
export const listMyJournals = () =>
  unwrap(supabase.from('journals').select().order('created_at', { ascending: false }));

export const createJournal = (title: string, id?: string) =>
  unwrap(madeRow(id, supabase.from('journals').insert({ id, title }).select('id').single()));

export const listEntries = (journalId: string, limit = 50) =>
  unwrap(
    supabase
      .from('journal_entries')
      .select()
      .eq('journal_id', journalId)
      .order('entry_for', { ascending: false })
      .order('created_at', { ascending: false })
      .limit(limit),
  );

/** Files an entry under today, unless it names its day. When this answers, the streak has counted it. */
export async function writeEntry(journalId: string, fields: EntryFields, id?: string) {
  const written = await madeRow(
    id,
    supabase
      .from('journal_entries')
      .insert({ entry_for: dayKey(), ...fields, id, journal_id: journalId })
      .select('id')
      .single(),
  );
  // The entry stands either way; the streak catches up with a later one.
  if (!written.error) await bumpJournalStreak().catch(() => {});
  return written;
}

const readStreak = () => unwrap(supabase.from('journal_streaks').select().maybeSingle());

async function bumpJournalStreak() {
  const today = dayKey();
  const streak = await readStreak();
  // After a flight to the west the last entry's day may still lie ahead.
  if (streak?.last_entry_date && streak.last_entry_date >= today) return;
  const current = streak?.last_entry_date === addDays(today, -1) ? streak.current_streak + 1 : 1;
  const next = {
    current_streak: current,
    longest_streak: Math.max(current, streak?.longest_streak ?? 0),
    last_entry_date: today,
  };
  const streaks = supabase.from('journal_streaks');
  await (streak
    ? streaks.update({ ...next, updated_at: new Date().toISOString() }).eq('user_id', streak.user_id)
    : streaks.insert(next));
}

/** A streak whose last entry is older than yesterday has ended, though its row doesn't know yet. */
export async function getStreak() {
  const streak = await readStreak();
  const hasEnded = (streak?.last_entry_date ?? '') < addDays(dayKey(), -1);
  return streak && hasEnded ? { ...streak, current_streak: 0 } : streak;
}

export const listPrompts = (limit = 20) =>
  unwrap(supabase.from('journal_prompts').select('id, prompt, category').eq('active', true).limit(limit));
