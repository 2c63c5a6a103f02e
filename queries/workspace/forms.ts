/*
 * Reads and writes forms, their questions and the responses to them through Supabase. The owner's
 * forms and questions are plain table rows, while responses and the filling side go through
 * database functions. Reads pass through unwrap and give bare data; writes give back a result for
 * the caller to look at. The id of a new form, question or response is chosen by the caller before
 * anything is sent.
 */
import { changed, created, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { appLink } from '@/lib/navigation/links';

export type QuestionKind = 'short_text' | 'long_text' | 'multiple_choice' | 'checkbox' | 'scale';

export interface FormSettings {
  title: string;
  description: string | null;
  is_anonymous: boolean;
  allow_multiple_responses: boolean;
  /** Closed from then on. */
  expires_at: string | null;
}

export interface FormRow extends FormSettings {
  id: string;
  response_count: number;
  created_at: string;
}

export type Question = {
  id: string;
  prompt: string;
  kind: QuestionKind;
  required: boolean;
  options: string[];
};

/**
 * The payload for filling has plain Questions without a position, so there the order of the list
 * is the only order they have.
 */
type FormQuestionRow = Question & { position: number };

export type FormAnswer = {
  question_id: string;
  /** Of every kind but checkboxes; a rating is "1" to "5". */
  answer: string | null;
  answer_multi: string[] | null;
};

export type FormResponse = {
  id: string;
  /** An anonymous response has neither of the two. */
  responder_id: string | null;
  submitted_at: string | null;
  answers: FormAnswer[];
};

export type FormFillPayload = {
  form: Pick<FormSettings, 'title' | 'description' | 'is_anonymous' | 'allow_multiple_responses'> & {
    owner_name: string;
  };
  questions: Question[];
  closed: boolean;
  already_submitted: boolean;
};

/**
 * Has to name every field of FormRow, since both reads below return their rows under that type.
 */
const FORM_COLUMNS =
  'id, title, description, is_anonymous, allow_multiple_responses, expires_at, response_count, created_at';

export const formLink = (formId: string) => appLink(`/forms/${formId}`);

// The owner's

export const listMyForms = (): Promise<FormRow[]> =>
  unwrap(supabase.from('forms').select(FORM_COLUMNS).order('created_at', { ascending: false }));

/** `null` for a form of somebody else too. */
export const getForm = (formId: string): Promise<FormRow | null> =>
  unwrap(supabase.from('forms').select(FORM_COLUMNS).eq('id', formId).maybeSingle());

/**
 * A description of nothing but blanks is stored as null. The other settings are not sent, so a new
 * form starts with what the database gives it.
 */
export const createForm = (title: string, description: string, id: string) =>
  created(
    id,
    supabase.from('forms').insert({ id, title: title.trim(), description: description.trim() || null }),
  );

/**
 * Writes just the keys that the patch has, exactly as they are: trimming is up to the caller here.
 * Selecting the id makes the update return the rows it hit, so a form that was not found shows as
 * an empty list.
 */
export const updateForm = (formId: string, patch: Partial<FormSettings>) =>
  changed(supabase.from('forms').update(patch).eq('id', formId).select('id'));

export const deleteForm = (formId: string) =>
  changed(supabase.from('forms').delete().eq('id', formId).select('id'));

/**
 * The id settles ties, so that two questions with the same position don't change places between
 * reads. The cast is not checked at run time.
 */
export const listFormQuestions = async (formId: string) =>
  (await unwrap(
    supabase
      .from('form_questions')
      .select('id, position, prompt, kind, required, options')
      .eq('form_id', formId)
      .order('position')
      .order('id'),
  )) as FormQuestionRow[];

export const addQuestion = (formId: string, question: FormQuestionRow) =>
  made(supabase.from('form_questions').insert({ form_id: formId, ...question }));

/**
 * The id is kept out of the patch's type, so a question can be reworded or moved but never given
 * another identity.
 */
export const updateQuestion = (questionId: string, patch: Partial<Omit<FormQuestionRow, 'id'>>) =>
  changed(supabase.from('form_questions').update(patch).eq('id', questionId).select('id'));

export const deleteQuestion = (questionId: string) =>
  changed(supabase.from('form_questions').delete().eq('id', questionId).select('id'));

/** 500 at most, fewer of very long ones: named ones newest first, then anonymous ones in an order that tells nothing. */
export const listResponses = async (formId: string) =>
  (await unwrap(supabase.rpc('list_form_responses', { p_form: formId }))) as FormResponse[];

/**
 * Hands over the client's own query: it is sent once the caller awaits it, and a refusal is then
 * found in its error.
 */
export const deleteResponse = (responseId: string) =>
  supabase.rpc('delete_form_response', { p_response: responseId });

// Answering

export const getFormForFill = async (formId: string) =>
  (await unwrap(supabase.rpc('get_form_for_fill', { p_form: formId }))) as FormFillPayload | null;

/** Who was told that the form is anonymous is refused if it no longer is. */
export const submitFormResponse = (formId: string, answers: FormAnswer[], anonymous: boolean, id: string) =>
  supabase.rpc('submit_form_response', {
    p_form: formId,
    p_answers: answers,
    p_anonymous: anonymous,
    p_id: id,
  });
