/*
 * Calls the app's query functions directly against a running backend, without any screen, to check
 * whose rows a person can read or change and what the backend derives from them. `as` chooses the
 * person that the following calls act for, so a test switches sides by calling it between steps. A
 * blocked write has to report an error, whereas a blocked read comes back as an empty list or
 * null. Rows persist between the tests, which therefore pick days or people that earlier ones left
 * untouched.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nextDue } from '@/components/everyday/household/care';
import { changed } from '@/lib/backend/result';
import { LEGAL_REVISION } from '@/lib/legal';
import { addDays, dayKey } from '@/lib/time/days';
import * as household from '@/queries/everyday/household';
import * as journal from '@/queries/everyday/journal';
import * as notebook from '@/queries/everyday/notebook';
import * as wellness from '@/queries/everyday/wellness';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';
import { allowed, refused } from './answers.ts';

// Vitest hoists this above the imports, so the query modules receive the test client, the one `as`
// switches.
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

// A test may end as somebody else, so each one starts again as Anna.
beforeEach(() => as(anna));

afterEach(() => vi.unstubAllEnvs());

const today = dayKey();
/**
 * A start day early enough that the lists leave out nothing the tests log.
 */
const LONG_AGO = '2000-01-01';

/**
 * Acts for the current person, and consent comes first. Sleep is logged twice for the same day,
 * and only the 480 may remain. A meditation of 0.4 is stored as a `duration_s` of 1, not rounded
 * down to 0. `addWater` answers with the day's total rather than a result with an error, so it
 * isn't wrapped.
 */
async function logEverything() {
  await allowed(wellness.giveWellnessConsent());
  await allowed(wellness.logMood({ mood: 'good', intensity: 4, note: null }));
  for (const duration_min of [400, 480])
    await allowed(
      wellness.logSleep({ sleep_date: today, bedtime: null, wake_time: null, duration_min, quality: null }),
    );
  await wellness.addWater(today, 250);
  await allowed(wellness.logExercise({ activity: 'Run', duration_min: 20, calories: null }));
  await allowed(wellness.recordMeditation(0.4, 'breathing:box', false));
  await allowed(wellness.createGoal('sleep', 7.5));
  await allowed(wellness.addCrisisContact({ name: 'Mum', phone: '+1#2', relationship: null }, 0));
}

/**
 * The order of the lists is relied on below, where the first one has to be the moods.
 */
const wholeLog = () =>
  Promise.all([
    wellness.listMoods(LONG_AGO),
    wellness.listSleep(LONG_AGO),
    wellness.listWater(LONG_AGO),
    wellness.listExercise(LONG_AGO),
    wellness.listMeditation(LONG_AGO),
    wellness.listMyGoals(),
    wellness.listCrisisContacts(),
  ]);

test('the wellness log is one person’s, and goes with their consent', async () => {
  expect(await wellness.hasWellnessConsent()).toBe(false);
  await logEverything();
  expect(await sql('select version from wellness_consents')).toEqual([{ version: LEGAL_REVISION }]);
  // Kept as a snapshot, ids included, to compare with after Ben has logged and withdrawn.
  const annas = await wholeLog();
  expect(annas).toMatchObject([
    [{}],
    [{ duration_min: 480 }],
    [{ ml: 250 }],
    [{}],
    [{ duration_s: 1 }],
    [{ target: 7.5 }],
    [{}],
  ]);

  as(ben);
  expect(await wellness.hasWellnessConsent()).toBe(false);
  expect((await wholeLog()).flat()).toEqual([]);
  // These refusals have to come before Ben logs anything. Afterwards he would have a night for
  // today and a contact called Mum himself, and the calls would rightly succeed.
  await refused(wellness.deleteMood(annas[0][0]!.id));
  await refused(wellness.deleteSleep(today));
  await refused(wellness.updateCrisisContact('Mum', { name: 'Mum', phone: '1', relationship: null }));
  await logEverything();
  await allowed(wellness.withdrawWellnessConsent(true));
  expect(await wellness.hasWellnessConsent()).toBe(false);
  expect((await wholeLog()).flat()).toEqual([]);
  await wellness.giveWellnessConsent();
  expect(await wellness.hasWellnessConsent()).toBe(true);

  as(anna);
  // Ben's withdrawal emptied his own log, and Anna's must still equal the snapshot exactly.
  expect(await wholeLog()).toEqual(annas);
});

test('water adds up under quick taps and stops at nothing', async () => {
  const day = addDays(today, -3);
  // The calls run at once and may finish in any order, so the largest total is the one that saw
  // all three: 250 + 250 + 500 = 1000, with 250.4 rounded. An overwritten addition would leave it
  // smaller.
  const totals = await Promise.all([250.4, 250, 500].map((ml) => wellness.addWater(day, ml)));
  expect(Math.max(...totals)).toBe(1000);
  // Taking away more than there is ends at 0, and so does taking from a day without any water.
  expect(await wellness.addWater(day, -5000)).toBe(0);
  expect(await wellness.addWater(addDays(day, -1), -250)).toBe(0);
});

test('two people to call can’t differ by case alone, but one may change its own', async () => {
  as(stranger);
  const contact = (name: string) => ({ name, phone: '1', relationship: null });
  await wellness.addCrisisContact(contact('sam'), 0);
  // Adding exactly the same name again is accepted; only a different spelling of it, as in SAM, is
  // refused. Changing sam to Sam works because the name clashes with nothing but itself.
  await allowed(wellness.addCrisisContact(contact('sam'), 0));
  await refused(wellness.addCrisisContact(contact('SAM'), 1));
  await allowed(wellness.updateCrisisContact('sam', contact('Sam')));
});

test('nobody reads or writes in another’s journal', async () => {
  const { id } = await journal.createJournal('Mine');
  await allowed(journal.writeEntry(id, { body: 'Secret' }));
  expect(await journal.getStreak()).toMatchObject({
    current_streak: 1,
    longest_streak: 1,
    last_entry_date: today,
  });
  as(ben);
  // Ben has the journal's real id, so knowing it must not be enough to write.
  await refused(journal.writeEntry(id, { body: 'Hello' }));
  expect([await journal.listMyJournals(), await journal.listEntries(id), await journal.getStreak()]).toEqual([
    [],
    [],
    null,
  ]);
  expect(await journal.listPrompts(4)).toHaveLength(4);
});

// The columns are the last entry's distance from today in days, the streak shown before writing,
// and then the current and longest streak after writing. Yesterday: 4 is shown and becomes 5. Two
// days ago: 0 is shown, writing starts again at 1, and the longest stays 4.
test.each([
  ['today', 0, 4, 4, 4],
  ['yesterday', -1, 4, 5, 5],
  ['two days ago', -2, 0, 1, 4],
  ['tomorrow, before a flight to the west', 1, 4, 4, 4],
])('a streak of 4 whose last entry was %s', async (_, days, shown, current_streak, longest_streak) => {
  // This zone is 14 hours ahead of UTC, so for much of the day its date is already the next one.
  // From here on `dayKey()` must be called afresh, since `today` was computed before the switch.
  vi.stubEnv('TZ', 'Pacific/Kiritimati');
  const { id } = await journal.createJournal('Days');
  // Makes sure there is a streak row for the update below to overwrite.
  await journal.writeEntry(id, { body: 'Earlier' });
  await sql('update journal_streaks set current_streak = 4, longest_streak = 4, last_entry_date = $1', [
    addDays(dayKey(), days),
  ]);
  expect((await journal.getStreak())?.current_streak).toBe(shown);
  await journal.writeEntry(id, { body: 'Now' });
  expect(await journal.getStreak()).toMatchObject({ current_streak, longest_streak });
  expect((await journal.listEntries(id))[0]).toMatchObject({ body: 'Now', entry_for: dayKey() });
});

test('a household is private, and tasks go with their member', async () => {
  const { id: max } = await household.addHouseholdMember({ name: 'Max', relationship: null, is_pet: true });
  const task = (task_name: string, subject_member_id: string | null) =>
    household.addCareSchedule({ task_name, subject_member_id, frequency: 'monthly' });
  const names = async () => (await household.listCareSchedules()).map(({ task_name }) => task_name);
  const pill = (await task('Pill', max)).data!.id;
  const bins = (await task('Bins', null)).data!.id;

  as(ben);
  expect([await household.listHousehold(), await names()]).toEqual([[], []]);
  // All four writes are called while Ben is the current person, using Anna's real ids.
  for (const write of [
    task('Mine', max),
    household.addPetProfile(max, 'cat'),
    household.markCareDone(pill, null),
    household.removeHouseholdMember(max),
  ])
    await refused(write);

  as(anna);
  await allowed(household.addPetProfile(max, 'dog'));
  // Monthly means 30 days here: 31 January plus 28 is 28 February, and two more make 2 March, with
  // the hour kept.
  await allowed(household.markCareDone(pill, nextDue('monthly', Date.parse('2027-01-31T08:00Z'))));
  expect(await household.listCareSchedules()).toMatchObject([
    { next_due_at: expect.stringMatching(/^2027-03-02T08/) },
    { next_due_at: null },
  ]);
  await allowed(household.removeHouseholdMember(max));
  // Pill belonged to Max and goes with him, while Bins has no member and stays.
  expect(await names()).toEqual(['Bins']);
  await allowed(household.deactivateCareSchedule(bins));
  expect(await names()).toEqual([]);
});

test('only the other side confirms a family link', async () => {
  const links = ({ client }: Person) => client.from('family_links');
  // An update that matches no permitted row is no error in itself. Selecting the ids returns the
  // rows it touched, which lets `changed` tell a refusal from a success.
  const confirm = (person: Person) =>
    changed(links(person).update({ confirmed: true }).eq('related_user_id', ben.id).select('id'));
  await allowed(links(anna).insert({ related_user_id: ben.id, relationship: 'brother' }));
  await refused(confirm(anna));
  expect((await links(stranger).select()).data).toEqual([]);
  await allowed(confirm(ben));
  expect((await links(ben).select()).data).toMatchObject([{ confirmed: true }]);
});

test('a notebook keeps text as typed, for its owner alone', async () => {
  const { id } = (await notebook.createPage({ title: 'Ideas', body: ' one\n\n' })).data!;
  as(ben);
  expect(await notebook.listPages()).toEqual([]);
  // A page of his own is refused as well when it is placed under hers.
  await refused(notebook.createPage({ title: 'Under hers', body: '' }, id));
  await refused(notebook.updatePage(id, { title: 'Mine', body: '' }));
  await refused(notebook.deletePage(id));
  as(anna);
  expect(await notebook.listPages()).toMatchObject([{ title: 'Ideas', body: ' one\n\n' }]);
  // A stored body that isn't text must read as an empty string instead of breaking the list.
  await sql(`update notebook_pages set content = '{"body": 7}'`);
  expect(await notebook.listPages()).toMatchObject([{ body: '' }]);
});
