/*
 * Walks through buying, selling and paying in a real browser, with two or more people's pages open
 * side by side against one running app. The helpers find things by the words and roles a user
 * meets, so a changed label breaks a test just as a changed rule does. One journey, with its
 * database and payment providers, serves the whole file: coins that one test spends are missing in
 * the next, and the tests therefore count on running in the order written. Some steps drop the
 * answer to a request on purpose and press again, to show that a repeat does no harm.
 */
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { startJourney } from '../support/journey.ts';
import { loseAnswer } from '../support/requests.ts';
import { startProviders } from './providers.ts';

const journey = await startJourney();
/**
 * The providers need the journey's address first, because card notices are posted to that backend.
 */
const providers = await startProviders(journey.url);
afterAll(providers.stop);
afterAll(journey.stop);
const { openApp, anna, ben, admin, sql } = journey;
// Shared by the tests below: the subscription takes 40, the campaign 50 and the boost 100. The
// subscription test expects to find all 500 still there.
await admin.rpc('grant_coins', { p_user: ben.id, p_coins: 500 });

/** A dialog's or a sheet's button comes after the page's of the same name. */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click();
/**
 * The same words may also stand in a hidden part of the page, so hidden matches are dropped before
 * the first is taken. With a pattern instead of a string, Playwright ignores the exact option.
 */
const see = (page: Page, text: string | RegExp) =>
  page.getByText(text, { exact: true }).locator('visible=true').first().waitFor();
const fill = (page: Page, placeholder: string, text: string) =>
  page.getByPlaceholder(placeholder, { exact: true }).fill(text);
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();

/** As somebody does whose first try got no answer. */
async function pressAgain(page: Page, name: string, table: string) {
  // The first press happens inside the helper, which is told by table name which request is to go
  // unanswered. The form must stay usable afterwards, since the second press goes to the same
  // button.
  await loseAnswer(page, table, () => press(page, name));
  await press(page, name);
}

async function confirm(page: Page, question: string, answer: string) {
  // Waiting for the question ensures that the dialog is open. Without it the press could hit a
  // button of the same name on the page beneath, as with "Accept" or "Close".
  await see(page, question);
  await press(page, answer);
}

test('an item is listed, found, bargained for, sold and reviewed', async () => {
  const seller = await openApp('/market', { as: anna });
  await press(seller.page, 'Sell something');
  // Listening starts before the click that opens the chooser, and the promise is awaited only
  // afterwards. Awaiting it here would block for good, and listening after the click could miss
  // the event.
  const picker = seller.page.waitForEvent('filechooser');
  await press(seller.page, 'Add photos');
  await (await picker).setFiles('assets/icon.png');
  await see(seller.page, 'Cover');
  await fill(seller.page, 'What are you selling?', 'Red bike, 26" wheels');
  // The price field is known by its placeholder, a plain 0. The comma is a thousands separator, so
  // the listing costs 1250 and is shown as "USD 1,250" further down.
  await fill(seller.page, '0', '1,250');
  await pressAgain(seller.page, 'Post listing', 'product_listings');
  await seller.page.getByRole('button', { name: 'Open photo' }).waitFor();
  // PostgreSQL allows a select without columns; the rows come back empty and only their number
  // counts. One row after two presses means that the repeat made no second listing.
  expect(await sql('select from product_listings')).toHaveLength(1);

  const { page, errors } = await openApp('/market', { as: ben });
  await fill(page, 'Search the market', 'sofa');
  await see(page, 'Nothing matches');
  // Brackets, an inch mark and capitals must neither break the search nor hide the item, whose
  // title has the same words in small letters.
  await fill(page, 'Search the market', '(26" WHEELS)');
  await press(page, 'Red bike, 26" wheels, USD 1,250');
  await press(page, 'Save');
  await press(page, 'Make an offer');
  // Typed with one decimal, the price comes back with two in the seller's question, "USD 999.50".
  await fill(page, 'Your price', '999.5');
  await press(page, 'Send offer');
  await see(page, 'Offer sent — the seller got a message too');

  // This page was opened before the offer existed, so it is loaded again rather than trusted to
  // update itself.
  await seller.page.reload();
  await press(seller.page, 'Accept');
  await confirm(seller.page, 'Accept USD 999.50?', 'Accept');
  await confirm(seller.page, 'ben got a message.', 'Later');
  await press(seller.page, 'Mark as sold');
  await confirm(seller.page, 'Who bought it?', 'Mark as sold');
  // The sale takes the price of the accepted offer, not the 1,250 that was asked.
  await see(seller.page, 'Sold to ben for USD 999.50.');
  // An offer, its acceptance and a sale have happened by now, and three messages carry a link to
  // the item.
  expect(await sql(`select from messages where content like '%/app/market/%'`)).toHaveLength(3);

  await page.goto('/market');
  await tab(page, 'Saved');
  await see(page, 'Sold');
  await tab(page, 'Bought');
  await press(page, /^Red bike/);
  await page.getByRole('radio', { name: '4 stars' }).click();
  await press(page, 'Post review');
  // The summary combines one review of four stars with one recorded sale.
  await see(page, '★ 4.0 (1 review) · 1 sold');

  // Sold once more, to nobody in particular: the first buyer isn't named again.
  await press(seller.page, 'Put back on sale');
  await press(seller.page, 'Mark as sold');
  await seller.page.getByRole('radio', { name: /^Someone else/ }).click();
  await press(seller.page, 'Mark as sold');
  // The whole text has to match, so a sentence that still named ben as the buyer would not pass.
  await see(seller.page, 'Marked as sold.');

  // The buyer's page still stands on the item, so the last part of its address is the item's id.
  // Somebody who isn't the seller gets a refusal instead of the form.
  await page.goto(`/market/edit?id=${page.url().split('/').pop()}`);
  await see(page, 'Can’t edit this item');
  // Errors are gathered from both pages during the whole journey, so a failure that left no trace
  // on the screen still fails the test here.
  expect([...errors, ...seller.errors]).toEqual([]);
});

test('a creator sets up a tier; somebody subscribes, cancels and resumes; the tier closes', async () => {
  const creator = await openApp('/creator?tab=mine', { as: anna });
  await press(creator.page, 'Set up my page');
  await fill(creator.page, 'What do you make, and what do subscribers get?', 'Songs');
  await press(creator.page, 'Save');
  await press(creator.page, 'Add tier');
  await fill(creator.page, 'Name, e.g. Supporter', 'Fan');
  // The field has to drop the letter and the leading zero: "04x0" becomes 40, the price on the
  // buttons below.
  await fill(creator.page, 'Coins / month', '04x0');
  await pressAgain(creator.page, 'Add tier', 'creator_tiers');
  await see(creator.page, '0 active');

  const { page, errors } = await openApp('/creator', { as: ben });
  // "1 tier" also proves that the repeated press added no second one.
  await press(page, /1 tier · from 40 coins/);
  await press(page, 'Subscribe · 40 coins');
  await confirm(page, 'Subscribe to Fan?', 'Subscribe');
  // 500 granted less 40 for the first month leaves 460.
  await see(page, 'Paid in coins every 30 days. You have 460 coins.');
  await press(page, 'Cancel');
  await confirm(page, 'Cancel subscription?', 'Cancel subscription');
  // Cancelling stops the renewal but not the month already paid for, which is why the page speaks
  // of an end and resuming costs nothing.
  await see(page, /subscribed · Ends/);
  await page.goto('/creator?tab=subs');
  await press(page, 'Resume (no charge until renewal)');
  await see(page, /^Renews/);

  await press(creator.page, 'Remove');
  await confirm(creator.page, 'Remove “Fan”?', 'Remove');
  await see(creator.page, '40 coins / month · closed to new subscribers');
  // Removing a tier that somebody pays for only closes it to newcomers; ben's subscription is
  // still listed and still renews.
  await see(creator.page, /^Fan · 40 coins · Renews/);
  expect([...errors, ...creator.errors]).toEqual([]);
});

test('a campaign is started, backed without a name, and closed', async () => {
  const organizer = await openApp('/campaigns', { as: anna });
  await press(organizer.page, 'Start a campaign');
  await fill(organizer.page, 'What are you raising coins for?', 'A new well');
  await fill(organizer.page, 'e.g. 5000', '200');
  await pressAgain(organizer.page, 'Start campaign', 'campaigns');
  await press(organizer.page, 'Post an update');
  await fill(organizer.page, 'Headline', 'We begin');
  await pressAgain(organizer.page, 'Post update', 'campaign_updates');
  await see(organizer.page, 'Update posted');
  // The campaign and its update were each sent twice, yet one row of each is expected. The "all"
  // keeps rows that look alike from being merged.
  expect(await sql('select from campaigns union all select from campaign_updates')).toHaveLength(2);

  const { page, errors } = await openApp('/campaigns', { as: ben });
  await press(page, 'A new well, 0 percent funded');
  await see(page, 'We begin');
  await press(page, 'Back this campaign');
  // More than ben owns, so the sheet must answer with a notice and take nothing.
  await fill(page, 'Other amount', '9000');
  await press(page, 'Give 9,000 coins');
  await confirm(page, 'Not enough coins', 'OK');
  await page.getByRole('radio', { name: '50', exact: true }).click();
  await page.getByRole('switch', { name: /^Hide my name/ }).click();
  // The gift arrives and its answer doesn't: the second try must not give again, also in a sheet opened anew.
  await loseAnswer(page, 'back_campaign', () => press(page, 'Give 50 coins'));
  await press(page, 'Close');
  // The amount field belongs to the sheet. Once it has left the page, the next press opens a new
  // sheet instead of meeting the old one while it closes.
  await page.getByPlaceholder('Other amount').waitFor({ state: 'detached' });
  await press(page, 'Back this campaign');
  await press(page, 'Give 50 coins');
  await see(page, 'You · anonymous to others');
  await page.goto('/campaigns');
  await tab(page, 'Backed');
  // One gift of 50 towards the goal of 200 makes 25 percent; had the repeat been counted, it would
  // be 50.
  await press(page, 'A new well, 25 percent funded');

  await press(organizer.page, 'Close');
  await confirm(organizer.page, 'Close this campaign?', 'Close');
  await see(organizer.page, 'This campaign has ended.');
  // Hiding the name works towards other people only: the organizer still reads who gave.
  await see(organizer.page, 'ben · anonymous to others');
  expect([...errors, ...organizer.errors]).toEqual([]);
});

test('a boost is bought, and shows among the coins', async () => {
  const { page, errors } = await openApp('/boost', { as: ben });
  // Several buttons may carry this name, one for each package. The shared helper would press the
  // last, while this test wants the first, the one-day boost for 100 coins.
  await page.getByRole('button', { name: 'Boost', exact: true }).first().click();
  await confirm(page, 'Boost your profile?', 'Boost');
  await see(page, 'Extend');
  await page.goto('/coins');
  await see(page, 'Profile boost · 1 day');
  await see(page, '-100');
  expect(errors).toEqual([]);
});

test('an ad is made, approved, seen in an inbox, and stopped', async () => {
  await admin.rpc('grant_ad_reach', { p_user: anna.id, p_reach: 600 });
  const { page, errors } = await openApp('/ads', { as: anna });
  await press(page, 'Create an ad');
  await fill(page, 'e.g. Handmade leather sandals', 'Sandals');
  // The form starts at a reach of 1,000, above the 600 granted, so the first try leads to the
  // top-up notice.
  await press(page, 'Submit ad · reach 1,000 people');
  await confirm(page, 'Top up your ad budget', 'OK');
  await page.getByRole('radio', { name: /^All 600/ }).click();
  await press(page, 'Submit ad · reach 600 people');
  await confirm(page, 'Submit ad?', 'Submit');
  await see(page, 'Waiting for review');

  const [ad] = await sql<{ id: string }>('select id from ads');
  await admin.rpc('review_ad', { p_ad: ad!.id, p_approve: true });
  const reader = await openApp('/', { as: ben });
  await press(reader.page, 'Ad. Sandals. anna');
  await reader.page.waitForURL(/\/chat\//);
  // The page moves on to the chat without waiting for the counts, so they are asked for until they
  // arrive. Exactly one of each also rules out double counting.
  await expect
    .poll(() => sql('select impressions, clicks from ads'))
    .toEqual([{ impressions: 1, clicks: 1 }]);

  await page.reload();
  await press(page, 'Stop & refund unused');
  // 600 paid for less the one person who saw it leaves 599.
  await confirm(page, '599 people of unused reach go back to your ad budget.', 'Stop');
  await see(page, 'Stopped · unused reach refunded');
  expect([...errors, ...reader.errors]).toEqual([]);
});

test('the wallet is topped up by mobile money and by card, once payments are set up', async () => {
  const { page, errors } = await openApp('/wallet', { as: ben });
  await press(page, 'Top up');
  await fill(page, 'Amount', '5');
  await page.getByPlaceholder(/^EcoCash number/).fill('0771234567');
  await press(page, 'Pay');
  // No keys have been given yet, so the payment is refused in words and the form stays open for
  // the second try.
  await see(page, /aren’t set up/);

  providers.giveKeys();
  await press(page, 'Pay');
  await see(page, 'Dial *151# & enter your PIN');
  // Only the gateway's own record changes here and no notice is sent, so the balance can rise only
  // because the app asks for the state.
  for (const payment of providers.payments.values()) payment.status = 'Paid';
  await see(page, 'USD 5.00');

  await press(page, 'Top up');
  await fill(page, 'Amount', '7.5');
  await page.getByRole('radio', { name: 'Visa / Mastercard' }).click();
  // The checkout opens in a new tab, and the listener has to exist before the press that opens it.
  const opened = page.context().waitForEvent('page');
  await press(page, 'Pay');
  const checkout = await opened;
  // The map's first entry is the only checkout started so far: its key is our reference, its value
  // the fields that were sent.
  const [reference, asked] = [...providers.checkouts][0]!;
  // Card amounts are in the smallest unit, so 7.5 dollars are reported as 750. The notice comes
  // before the browser returns, and 5.00 + 7.50 gives the 12.50 expected below.
  await providers.reportCard(reference, { payment_status: 'paid', amount_total: 750, currency: 'usd' });
  await checkout.goto(asked.success_url!);
  await checkout.waitForURL((address) => !address.pathname.includes('payment-return'));
  await see(page, 'USD 12.50');

  // Paid after the app was left, and the gateway's notice never comes.
  await press(page, 'Top up');
  await fill(page, 'Amount', '2');
  await page.getByRole('radio', { name: 'EcoCash' }).click();
  await press(page, 'Pay');
  // Seeing the instruction means that the gateway knows the payment; leaving earlier could cut the
  // request short.
  await see(page, 'Dial *151# & enter your PIN');
  await page.goto('/coins');
  // This marks the first payment as paid once more too, which must not credit it again: 12.50 +
  // 2.00 is 14.50.
  for (const payment of providers.payments.values()) payment.status = 'Paid';
  await page.goto('/wallet');
  await see(page, 'USD 14.50');

  await page.goto('/settings/account');
  // Until the balance is read, the question speaks of any money.
  await expect
    .poll(
      async () => {
        await press(page, 'Delete account');
        const warning = page.getByText(/in your wallet will be lost/);
        const words = await warning.innerText();
        await press(page, 'Cancel');
        // Each round opens the question, reads it and closes it. Waiting until it has gone keeps
        // the next round from reading the old text.
        await warning.waitFor({ state: 'detached' });
        return words;
      },
      { timeout: 30_000 },
    )
    .toContain('The USD 14.50');
  expect(errors).toEqual([]);
});
