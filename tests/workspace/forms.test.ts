/*
 * Fills in a form as several people and checks what is stored, what is refused and who may see it.
 * Each test starts with a new form of Anna's holding three questions, whose ids sit in `words`,
 * `days` and `rating`. `said` builds one answer. `answer` submits as a given person, switches back
 * to Anna and returns the refusal's message, so calls that follow it run as the owner.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import * as forms from '@/queries/workspace/forms';
import { type Person, startBackend } from '../support/backend.ts';
import { idBy } from '../support/ids.ts';
import { as } from '../support/phone.ts';

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

let id = '';
let [words, days, rating] = ['', '', ''];
beforeEach(async () => {
  as(anna);
  ({ id } = await forms.createForm('Picnic', '  ', idBy(anna)));
  // The prompt is the kind, which is why a refusal quotes "short_text". `!position` makes only the
  // question at 0 required.
  const ask = async (position: number, kind: forms.QuestionKind, options: string[] = []) => {
    const question = { id: crypto.randomUUID(), prompt: kind, kind, required: !position, options, position };
    await forms.addQuestion(id, question);
    return question.id;
  };
  words = await ask(0, 'short_text');
  days = await ask(1, 'checkbox', ['Sat', 'Sun']);
  rating = await ask(2, 'scale');
});

/**
 * Just one of the two fields is filled, by the shape of the value and not the question's kind, so
 * a text can be sent to a checkbox to see it refused.
 */
const said = (question_id: string, answer: string | string[]): forms.FormAnswer =>
  Array.isArray(answer)
    ? { question_id, answer: null, answer_multi: answer }
    : { question_id, answer, answer_multi: null };

/** The refusal, if any. */
async function answer(person: Person, answers = [said(words, 'Hi')], anonymous = false) {
  as(person);
  const { error } = await forms.submitFormResponse(id, answers, anonymous, idBy(person));
  as(anna);
  return error?.message;
}

test('whoever has the link answers once, and only the owner sees it', async () => {
  // Text is trimmed, and a choice made twice is kept once, in the order first picked: Sun, Sat,
  // Sun becomes Sun, Sat.
  expect(await answer(ben, [said(words, ' Hi '), said(days, ['Sun', 'Sat', 'Sun'])])).toBeUndefined();
  expect(await answer(ben)).toBe('You have already answered this form.');
  const [response] = await forms.listResponses(id);
  expect(response).toMatchObject({ responder_id: ben.id, submitted_at: expect.any(String) });
  expect(response!.answers).toEqual(expect.arrayContaining([said(words, 'Hi'), said(days, ['Sun', 'Sat'])]));

  as(ben);
  expect(await forms.getFormForFill(id)).toMatchObject({
    form: { owner_name: 'anna', description: null },
    questions: [{ id: words }, { id: days }, { id: rating }],
    already_submitted: true,
  });
  // For Ben these reads come back empty, while the writes below return an error.
  expect([await forms.getForm(id), await forms.listResponses(id)]).toEqual([null, []]);
  expect((await forms.deleteResponse(response!.id)).error).toBeTruthy();
  expect((await forms.updateQuestion(words, { prompt: 'Mine' })).error).toBeTruthy();

  as(anna);
  expect((await forms.getForm(id))!.response_count).toBe(1);
  await forms.deleteResponse(response!.id);
  expect((await forms.getForm(id))!.response_count).toBe(0);
});

test('what the form does not ask for is refused, and nothing of it stays', async () => {
  expect(await answer(ben, [said(words, '  ')])).toBe('"short_text" needs an answer.');
  // An option that is not offered, a text for a checkbox, a 6 on the scale, and an id that is no
  // question of this form. The required answer is valid each time, so only the wrong one can be
  // the cause.
  for (const wrong of [said(days, ['Mon']), said(days, 'Sat'), said(rating, '6'), said(anna.id, 'x')])
    expect(await answer(ben, [said(words, 'Hi'), wrong])).toContain('The form has changed');
  await forms.updateForm(id, { expires_at: new Date(Date.now() + 60_000).toISOString() });
  expect(await answer(ben)).toContain('closed');
  expect(await forms.listResponses(id)).toEqual([]);
});

test('anonymous answers tell neither who, nor when, nor in which order', async () => {
  await forms.updateForm(id, { is_anonymous: true, allow_multiple_responses: true });
  const sent = [...'abcdefghijkl'];
  for (const letter of sent) await answer(ben, [said(words, letter)], true);
  await forms.updateForm(id, { is_anonymous: false, allow_multiple_responses: false });

  const responses = await forms.listResponses(id);
  // A response with null in both fields adds nothing, so an empty array proves that none names its
  // sender or its time.
  expect(responses.flatMap((one) => one.responder_id ?? one.submitted_at ?? [])).toEqual([]);
  // An id made by a phone ends like its maker's.
  expect(JSON.stringify(responses)).not.toContain(ben.id.slice(24));
  const letters = responses.map(({ answers }) => answers[0]!.answer);
  expect(letters.toSorted()).toEqual(sent);
  // A random order of twelve letters matches the sent one or its reverse about once in 240 million
  // runs.
  expect([sent, sent.toReversed()]).not.toContainEqual(letters);
  for (const table of ['form_responses', 'form_response_answers', 'form_anonymous_responders'] as const)
    expect((await anna.client.from(table).select()).error?.code).toBe('42501');
  // The list names nobody, yet it is still known that Ben answered, so with repeats off he is
  // refused.
  expect(await answer(ben)).toBe('You have already answered this form.');
  // Somebody who opened it while it was anonymous is not named behind their back.
  expect(await answer(stranger, undefined, true)).toContain('no longer anonymous');
});

test('very long responses are listed only as far as one answer can carry them', async () => {
  await forms.updateForm(id, { allow_multiple_responses: true });
  // One response carries 190 × 5000 = 950,000 characters. Five make 4.75 million and are listed; a
  // sixth would bring it to 5.7 million and is left out.
  const paragraphs = Array(190).fill({ form_id: id, prompt: 'Tell', kind: 'long_text' });
  const { data } = await anna.client.from('form_questions').insert(paragraphs).select('id');
  const answers = [said(words, 'Hi'), ...data!.map((question) => said(question.id, 'x'.repeat(5000)))];
  for (let sent = 0; sent < 6; sent++) expect(await answer(ben, answers)).toBeUndefined();
  expect(await forms.listResponses(id)).toHaveLength(5);
});

test('a blocked person finds no form', async () => {
  await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [anna.id, stranger.id]);
  // The block shuts both ways in: submitting with a known id, and loading the form to fill it in.
  expect(await answer(stranger)).toBeTruthy();
  as(stranger);
  expect(await forms.getFormForFill(id)).toBeNull();
});
