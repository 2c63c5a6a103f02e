/*
 * Builds the phone app against a started backend, opens it with Anna's session, and walks through
 * three screens by pressing labels. The rows are seeded while the module loads, because the table
 * of cases needs the trip's id. One phone serves all cases, so each ends by dismissing its
 * screens.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { startBackend } from '../support/backend.ts';
import { buildPhoneApp } from '../support/phone/bundle.ts';
import { openPhone } from '../support/phone/phone.ts';

// What the walk through every route doesn't reach: the tabs of a trip that exists, and what lies behind the consent.

const { anna, url, sql, stop } = await startBackend();
const { client } = anna;
const phone = await openPhone(await buildPhoneApp(url), (await client.auth.getSession()).data.session!);
afterAll(async () => {
  phone.close();
  await stop();
});

await client.rpc('give_wellness_consent', { p_version: '1' });
const [{ id: trip }] = (await sql(
  `insert into trips (organizer_id, title) values ($1, 'Coast') returning id`,
  [anna.id],
)) as [{ id: string }];
await client.from('trip_legs').insert({ trip_id: trip, to_place: 'Harbour' });
await client.from('packing_list_items').insert({ trip_id: trip, item: 'Hat' });
await client.from('trip_expenses').insert({ trip_id: trip, paid_by: anna.id, amount: 5 });

/**
 * The text doubles as the assertion's message, so a timeout names what was missing.
 */
const sees = (text: string) => vi.waitFor(() => expect(phone.sees(text), text).toBe(true));

test.each([
  ['a trip', `/trips/${trip}`, ['Packing', 'Hat', 'Costs', 'Add a cost'], 'Split between'],
  ['the wellness log', '/wellness', ['+ Glass (250 ml)', 'Undo 250', 'Sleep: Not logged'], 'of sleep.'],
  ['breathing', '/wellness/breathe', ['Start', 'Stop'], 'Ready'],
])(
  '%s on a phone',
  async (_, path, presses, text) => {
    // Waits until the previous case's screens are gone.
    await vi.waitFor(() => expect(phone.screens()).toBe(1));
    phone.router.push(path as '/');
    // Order matters: "Add a cost" is pressed after the Costs tab.
    for (const name of presses) await phone.press(name);
    await sees(text);
    expect([phone.faults, phone.strayTexts()]).toEqual([[], []]);
    phone.router.dismissAll();
  },
  60_000,
);
