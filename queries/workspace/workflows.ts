/*
 * Reads and edits workflows, each a row of ordered steps, and has the database run them. The list
 * carries only a step count and the latest run, while the detail read embeds the steps and the
 * recent runs in one query. A step's action and its position are changed by separate calls, both
 * by the step's own id. The outcome of a run comes back from a database function, with its log.
 */
import { changed, created, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export type StepKind = 'send_message' | 'create_reminder' | 'create_task';

/** The settings of a step. Which of them count depends on its kind, and any may be missing. */
export type StepConfig = {
  conversation_id?: string | null;
  project_id?: string | null;
  /** The name of that chat or project when it was chosen. */
  label?: string | null;
  text?: string | null;
  title?: string | null;
  /**
   * Text is allowed as well as a number, so convert it before reckoning: "30" + 5 would give
   * "305".
   */
  in_minutes?: number | string | null;
  due_in_days?: number | string | null;
};

export interface StepAction {
  action_kind: StepKind;
  action_config: StepConfig;
}

export interface WorkflowStepRow extends StepAction {
  id: string;
  position: number;
}

type RunLogLine = { ok: boolean; detail: string };

export type RunOutcome = { status: string; log: RunLogLine[] | null; error: string | null };

export type WorkflowRunRow = RunOutcome & { id: string; started_at: string };

interface WorkflowRow {
  id: string;
  name: string;
  description: string | null;
}

export interface Workflow extends WorkflowRow {
  steps: WorkflowStepRow[];
  /** The last twenty, the newest first. */
  runs: WorkflowRunRow[];
}

const RECENT_RUNS = 20;

/** The newest first. */
export async function listMyWorkflows() {
  // An order or limit with a referencedTable works inside each workflow, so each brings one run at
  // most. Without that order it need not be the latest. The steps are only counted.
  const workflows = await unwrap(
    supabase
      .from('workflows')
      .select('id, name, description, workflow_steps(count), workflow_runs(status, started_at)')
      .order('created_at', { ascending: false })
      .order('started_at', { referencedTable: 'workflow_runs', ascending: false })
      .limit(1, { referencedTable: 'workflow_runs' }),
  );
  // An embedded count arrives as a list of one object: [{ count: 4 }] becomes a stepCount of 4. A
  // workflow that has never run has an empty list, and its lastRun is null.
  return workflows.map(({ workflow_steps: steps, workflow_runs: runs, ...workflow }) => ({
    ...workflow,
    stepCount: steps[0]?.count ?? 0,
    lastRun: runs.at(0) ?? null,
  }));
}

export async function getWorkflow(id: string): Promise<Workflow | null> {
  // The orders and the limit have to use the aliases steps and runs, as the select renames the
  // tables. The id settles ties between steps with the same position.
  const workflow = await unwrap(
    supabase
      .from('workflows')
      .select(
        'id, name, description, steps:workflow_steps(id, position, action_kind, action_config), runs:workflow_runs(id, status, started_at, error, log)',
      )
      .eq('id', id)
      .order('position', { referencedTable: 'steps' })
      .order('id', { referencedTable: 'steps' })
      .order('started_at', { referencedTable: 'runs', ascending: false })
      .limit(RECENT_RUNS, { referencedTable: 'runs' })
      .maybeSingle(),
  );
  // Narrows action_kind, action_config and log to the types above, with no check at run time. A
  // workflow that isn't found stays null.
  return workflow as Workflow | null;
}

/**
 * Shared by creating and updating, so that both store the same form: " Weekly " becomes "Weekly",
 * and a blank description becomes null.
 */
const named = (name: string, description: string) => ({
  name: name.trim(),
  description: description.trim() || null,
});

export const createWorkflow = (name: string, description: string, id: string) =>
  created(id, supabase.from('workflows').insert({ id, ...named(name, description) }));

export const updateWorkflow = (id: string, name: string, description: string) =>
  changed(supabase.from('workflows').update(named(name, description)).eq('id', id).select('id'));

export const deleteWorkflow = (id: string) =>
  changed(supabase.from('workflows').delete().eq('id', id).select('id'));

/**
 * An id left out is undefined, which JSON drops, so the database has to supply one. The steps
 * already there are not shifted to make room.
 */
export const addWorkflowStep = (workflowId: string, action: StepAction, position: number, id?: string) =>
  made(supabase.from('workflow_steps').insert({ id, workflow_id: workflowId, ...action, position }));

/**
 * Replaces action_config as a whole: a setting that the new one lacks is gone, not kept from
 * before. The position stays.
 */
export const updateWorkflowStep = (stepId: string, action: StepAction) =>
  changed(supabase.from('workflow_steps').update(action).eq('id', stepId).select('id'));

/**
 * Two steps that change places need two calls. If they share a position in between, their ids
 * decide the order.
 */
export const setStepPosition = (stepId: string, position: number) =>
  changed(supabase.from('workflow_steps').update({ position }).eq('id', stepId).select('id'));

export const deleteWorkflowStep = (stepId: string) =>
  changed(supabase.from('workflow_steps').delete().eq('id', stepId).select('id'));

/** Throws when it could not start; a step that fails is part of the outcome. A run with a known id isn't done again. */
export async function runWorkflow(id: string, runId?: string): Promise<{ outcome: RunOutcome }> {
  // Without a runId, p_run isn't sent, so that run can't be recognised as a repeat of an earlier
  // one.
  return {
    outcome: (await unwrap(supabase.rpc('run_workflow', { p_workflow: id, p_run: runId }))) as RunOutcome,
  };
}
