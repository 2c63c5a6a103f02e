/*
 * Keeps a person's wellness logs, goals, crisis contacts and the consent to store them. Consent
 * and water go through database functions, the rest straight to tables. Moods, exercise and
 * meditation are single entries with an id, while sleep and water are kept by day. Crisis contacts
 * are found by name, so a rename has to say the old one.
 */
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';
import { LEGAL_REVISION } from '@/lib/legal';

// Every table here shows a person their own rows only, so no read needs to name the person.

export type MoodLogRow = Tables<'mood_logs'>;
export type SleepLogRow = Tables<'sleep_logs'>;
export type WaterIntakeRow = Pick<Tables<'water_intake'>, 'intake_date' | 'ml'>;
export type ExerciseLogRow = Tables<'exercise_logs'>;
export type MeditationSessionRow = Tables<'meditation_sessions'>;
export type CrisisContactRow = Tables<'crisis_contacts'>;
type ContactFields = Pick<CrisisContactRow, 'name' | 'phone' | 'relationship'>;

/**
 * The unit in which each kind's target is counted. GoalKind is taken from these keys, so a new
 * kind starts with a line here.
 */
const GOAL_UNITS = {
  water: 'ml',
  sleep: 'hours',
  exercise: 'minutes',
  meditation: 'minutes',
  mood: 'check-ins',
};

export type GoalKind = keyof typeof GOAL_UNITS;

export interface WellnessGoalRow {
  id: string;
  kind: GoalKind;
  target: number;
}

/**
 * Bounds the lists that can hold many entries a day. As they are read newest first, a period with
 * 620 moods loses its 120 oldest.
 */
const MOST_ROWS = 500;
const NEWEST_FIRST = { ascending: false };

/**
 * Only a plain true counts; null or anything else is taken as no consent.
 */
export const hasWellnessConsent = async () => (await unwrap(supabase.rpc('wellness_consented'))) === true;

/**
 * Sends the revision of the legal text along, so that the consent belongs to a certain wording.
 */
export const giveWellnessConsent = () => supabase.rpc('give_wellness_consent', { p_version: LEGAL_REVISION });

export const withdrawWellnessConsent = (deleteLogs: boolean) =>
  supabase.rpc('withdraw_wellness_consent', { p_delete_logs: deleteLogs });

export const logMood = (fields: Pick<MoodLogRow, 'mood' | 'intensity' | 'note'>, id?: string) =>
  made(supabase.from('mood_logs').insert({ ...fields, id }));

export const listMoods = (since: string) =>
  unwrap(
    supabase
      .from('mood_logs')
      .select()
      .gte('logged_at', since)
      .order('logged_at', NEWEST_FIRST)
      .limit(MOST_ROWS),
  );

export const deleteMood = (id: string) =>
  changed(supabase.from('mood_logs').delete().eq('id', id).select('id'));

/** A second night under the same day replaces the first. */
export const logSleep = (night: Omit<SleepLogRow, 'user_id'>) =>
  supabase.from('sleep_logs').upsert(night, { onConflict: 'user_id,sleep_date' });

/**
 * Needs no row limit: there is at most one night for each day, so the first day already bounds the
 * list.
 */
export const listSleep = (firstDay: string) =>
  unwrap(supabase.from('sleep_logs').select().gte('sleep_date', firstDay).order('sleep_date', NEWEST_FIRST));

/**
 * The day is enough to find the night, since logSleep keeps one per person and day.
 */
export const deleteSleep = (day: string) =>
  changed(supabase.from('sleep_logs').delete().eq('sleep_date', day).select('sleep_date'));

/** Gives the day's new total. A negative amount takes water away; the same `changeId` again changes nothing. */
export const addWater = (day: string, ml: number, changeId?: string) =>
  unwrap(supabase.rpc('wellness_add_water', { p_day: day, p_ml: Math.round(ml), p_change: changeId }));

export const listWater = (firstDay: string): Promise<WaterIntakeRow[]> =>
  unwrap(
    supabase
      .from('water_intake')
      .select('intake_date, ml')
      .gte('intake_date', firstDay)
      .order('intake_date', NEWEST_FIRST),
  );

export const logExercise = (
  fields: Pick<ExerciseLogRow, 'activity' | 'duration_min' | 'calories'>,
  id?: string,
) => made(supabase.from('exercise_logs').insert({ ...fields, id }));

export const listExercise = (since: string) =>
  unwrap(
    supabase
      .from('exercise_logs')
      .select()
      .gte('logged_at', since)
      .order('logged_at', NEWEST_FIRST)
      .limit(MOST_ROWS),
  );

export const deleteExercise = (id: string) =>
  changed(supabase.from('exercise_logs').delete().eq('id', id).select('id'));

/**
 * Rounds to whole seconds and stores at least one: 0.3 becomes 1, and 89.6 becomes 90. Being
 * async, it sends the request even if the caller doesn't wait for it; a bare supabase query is
 * only sent once something awaits it.
 */
export const recordMeditation = async (seconds: number, kind: string, completed: boolean) =>
  supabase
    .from('meditation_sessions')
    .insert({ duration_s: Math.max(1, Math.round(seconds)), kind, completed });

export const listMeditation = (since: string) =>
  unwrap(
    supabase
      .from('meditation_sessions')
      .select()
      .gte('started_at', since)
      .order('started_at', NEWEST_FIRST)
      .limit(MOST_ROWS),
  );

export const deleteMeditation = (id: string) =>
  changed(supabase.from('meditation_sessions').delete().eq('id', id).select('id'));

/**
 * The unit follows from the kind and isn't the caller's choice: a target of 8 for 'sleep' is
 * stored with 'hours'.
 */
export const createGoal = (kind: GoalKind, target: number, id?: string) =>
  made(supabase.from('wellness_goals').insert({ id, kind, target, unit: GOAL_UNITS[kind] }));

/**
 * Changes the number alone; the kind and its unit stay as createGoal stored them.
 */
export const updateGoal = (id: string, target: number) =>
  changed(supabase.from('wellness_goals').update({ target }).eq('id', id).select('id'));

export const deleteGoal = (id: string) =>
  changed(supabase.from('wellness_goals').delete().eq('id', id).select('id'));

export async function listMyGoals(): Promise<WellnessGoalRow[]> {
  const goals = await unwrap(supabase.from('wellness_goals').select('id, kind, target').order('created_at'));
  return goals.map((goal) => ({ ...goal, kind: goal.kind as GoalKind }));
}

/**
 * The name settles the order of contacts that share a position.
 */
export const listCrisisContacts = () =>
  unwrap(supabase.from('crisis_contacts').select().order('position').order('name'));

/** The name is the key: an earlier try that arrived without its answer is brought up to date. */
export async function addCrisisContact(fields: ContactFields, position: number) {
  const added = await made(supabase.from('crisis_contacts').insert({ ...fields, position }));
  // The update runs after a fresh insert too, where it writes the same values again. It carries no
  // position, so a contact that was there before keeps its place.
  return added.error ? added : updateCrisisContact(fields.name, fields);
}

/**
 * Looks for the name that is still stored, while `fields` may already hold a new one. After a
 * rename, later calls have to use the new name.
 */
export const updateCrisisContact = (oldName: string, fields: ContactFields) =>
  changed(supabase.from('crisis_contacts').update(fields).eq('name', oldName).select('name'));

export const deleteCrisisContact = (name: string) =>
  changed(supabase.from('crisis_contacts').delete().eq('name', name).select('name'));
