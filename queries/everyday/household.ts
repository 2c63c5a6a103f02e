/*
 * Keeps the list of household members, pets among them, and the care tasks planned for them. A
 * task belongs to a member through `subject_member_id`. Marking a task as done moves its due time,
 * and the list of tasks is ordered by that time.
 */
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';

export type HouseholdMemberRow = Tables<'household_members'>;
export type CareScheduleRow = Tables<'care_schedules'>;

export const listHousehold = () => unwrap(supabase.from('household_members').select().order('created_at'));

/**
 * Without an `id` the key drops out of the request, and the database fills it in.
 */
export const addHouseholdMember = (
  fields: Pick<HouseholdMemberRow, 'name' | 'relationship' | 'is_pet'>,
  id?: string,
) =>
  unwrap(
    madeRow(
      id,
      supabase
        .from('household_members')
        .insert({ ...fields, id })
        .select('id')
        .single(),
    ),
  );

/** Their care tasks go with them. */
export const removeHouseholdMember = (id: string) =>
  changed(supabase.from('household_members').delete().eq('id', id).select('id'));

/**
 * Needs the id of a member that exists, so `addHouseholdMember` comes first.
 */
export const addPetProfile = (memberId: string, species: string) =>
  supabase.from('pet_profiles').insert({ member_id: memberId, species });

/** What is due soonest comes first, what has no due time last. */
export const listCareSchedules = () =>
  unwrap(
    supabase
      .from('care_schedules')
      .select()
      .eq('active', true)
      .order('next_due_at', { nullsFirst: false })
      .order('task_name'),
  );

export const addCareSchedule = (
  fields: Pick<CareScheduleRow, 'subject_member_id' | 'task_name' | 'frequency'>,
  id?: string,
) =>
  madeRow(
    id,
    supabase
      .from('care_schedules')
      .insert({ ...fields, id })
      .select('id')
      .single(),
  );

/**
 * With `null` for `nextDue` the due time is cleared. The task stays active and moves to the end of
 * the list.
 */
export const markCareDone = (id: string, nextDue: Date | null) =>
  changed(
    supabase
      .from('care_schedules')
      .update({ last_done_at: new Date().toISOString(), next_due_at: nextDue?.toISOString() ?? null })
      .eq('id', id)
      .select('id'),
  );

/**
 * The row is kept, but `listCareSchedules` no longer returns it.
 */
export const deactivateCareSchedule = (id: string) =>
  changed(supabase.from('care_schedules').update({ active: false }).eq('id', id).select('id'));
