/*
 * Lets two people work on the same document and whiteboard in real browser pages, against one
 * backend that the tests share. What one page does is checked by what the other comes to show
 * without a reload, and for strokes also by the stored rows. Each test makes its own document, so
 * none depends on what another left behind. The last one measures how much of a crowded board is
 * redrawn while a line is being drawn.
 */
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { button, shown } from '../support/chatJourney.ts';
import { startJourney } from '../support/journey.ts';
import { loseAnswer } from '../support/requests.ts';

const { openApp, anna, ben, sql, stop } = await startJourney();
afterAll(stop);

const text = (page: Page) => page.getByRole('textbox', { name: 'Document text' });
/**
 * The accessible name carries the line count, so waiting for this locator is waiting for that
 * count. It stops matching once a line is added or removed.
 */
const board = (page: Page, lines: string) =>
  page.getByRole('img', { name: `Whiteboard with ${lines}`, exact: true });

async function sharedDoc() {
  const { data } = await anna.client.from('live_documents').insert({ title: 'Sketch' }).select('id').single();
  await anna.client
    .from('live_doc_collaborators')
    .insert({ document_id: data!.id, user_id: ben.id, permission: 'edit' });
  return data!.id;
}

test('two people write one document, and neither overwrites the other unasked', async () => {
  const { page: annas, errors } = await openApp('/docs', { as: anna });
  await button(annas, 'New document').first().click();
  await annas.getByPlaceholder('Title').fill('Minutes');
  await button(annas, 'Create document').click();
  await button(annas, 'People').click();
  await button(annas, 'Add a person').click();
  await annas.getByPlaceholder(/Search/).fill('ben');
  await shown(annas, '@ben').click();
  await button(annas, 'Remove ben').waitFor();
  await annas.getByPlaceholder(/Search/).waitFor({ state: 'detached' });
  await button(annas, 'Close').click();

  const { page: bens } = await openApp(new URL(annas.url()).pathname, { as: ben });
  // A save that only seemed to fail is nobody else's.
  await text(annas).fill('Fir');
  // The backend stores "Fir", but anna's page never hears of it. If the next save took that
  // version for another person's, it would stop at a question and "First" would never reach ben.
  await loseAnswer(annas, 'save_live_doc', () => button(annas, 'Save').click());
  await text(annas).fill('First');
  await button(annas, 'Save').click();
  await expect.poll(() => text(bens).inputValue(), { timeout: 20_000 }).toBe('First');

  // Ben has to type before anna saves: his unsaved text is what makes his page show a notice
  // instead of taking over "Second".
  await text(bens).fill('Ben was here');
  await text(annas).fill('Second');
  await button(annas, 'Save').click();
  await shown(bens, 'anna saved a newer version while you were typing.').waitFor();
  await button(bens, 'Save').click();
  await button(bens, 'Save mine anyway').click();
  await expect.poll(() => text(annas).inputValue(), { timeout: 20_000 }).toBe('Ben was here');

  await button(annas, 'Version history').click();
  // The length picks the version: "Second" has 6 characters, "First" 5 and "Ben was here" 12.
  await shown(annas, 'Saved · 6 characters').click();
  await button(annas, 'Restore').click();
  await shown(annas, 'Restore this version?').waitFor();
  // The version's own button has the same name; the one in the question comes last.
  await button(annas, 'Restore').last().click();
  await expect.poll(() => text(bens).inputValue(), { timeout: 20_000 }).toBe('Second');

  await shown(annas, 'Version').waitFor({ state: 'detached' });
  await text(annas).fill('Not saved');
  await annas.getByLabel(/back/i).last().click();
  await button(annas, 'Keep editing').click();
  expect(await text(annas).inputValue()).toBe('Not saved');
  await annas.getByLabel(/back/i).last().click();
  await button(annas, 'Discard').click();
  await annas.getByText(/^Yours · edited .* by you$/).waitFor();
  expect(errors).toEqual([]);
});

test('lines reach the other person as they are drawn, by mouse and by finger', async () => {
  const id = await sharedDoc();
  const { page: annas, errors } = await openApp(`/docs/board/${id}`, { as: anna });
  const { page: bens } = await openApp(`/docs/board/${id}`, { as: ben });
  // Hovering waits until the board is visible and has stopped moving, so the box measured next is
  // its final one.
  await board(annas, '0 lines').hover();
  const { x, y, width } = (await board(annas, '0 lines').boundingBox())!;
  await annas.mouse.move(x + width / 2, y + width / 2);
  await annas.mouse.down();
  // Ends 8 pixels beyond the right edge, to show that a line is cut off at the border.
  await annas.mouse.move(x + width + 8, y + width / 2, { steps: 5 });
  await annas.mouse.up();
  await board(bens, '1 line').hover();

  // Playwright's own touchscreen can only tap, so the drag is sent through Chromium's protocol. It
  // uses the corner measured on anna's page, so both pages must lay out the board alike.
  const screen = await bens.context().newCDPSession(bens);
  for (const [type, down] of [
    ['touchStart', 50],
    ['touchMove', 100],
    ['touchMove', 150],
  ] as const)
    await screen.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: x + 50, y: y + down }] });
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await board(annas, '2 lines').waitFor();
  const [byMouse, byFinger] = await sql<{ path: number[] }>(
    'select path from whiteboard_strokes order by drawn_at',
  );
  // A path is a flat list of x and y in thousandths of the board's width: the middle is 500, give
  // or take 5, and the right edge 1000. The finger moves 100 pixels down, which on a board 400
  // wide would be 250.
  expect(byMouse!.path[0]).toBeCloseTo(500, -1);
  expect(byMouse!.path.at(-2)).toBe(1000);
  expect(byFinger!.path.at(-1)! - byFinger!.path[1]!).toBeCloseTo(100_000 / width, -1);

  await button(annas, 'Undo my last line').click();
  await board(bens, '1 line').waitFor();
  await button(annas, 'Clear the whiteboard').click();
  await button(annas, 'Clear').click();
  await board(bens, '0 lines').waitFor();
  expect(errors).toEqual([]);
});

test('on a board of 2,000 lines the moving pen redraws only itself', async () => {
  const id = await sharedDoc();
  await sql(
    `with board as (insert into shared_whiteboards (document_id) values ($1) returning id)
    insert into whiteboard_strokes (whiteboard_id, drawer_id, path)
    select id, $2, jsonb_build_array(n % 1000, 0, 1000 - n % 1000, n / 2) from board, generate_series(1, 2000) n`,
    [id, ben.id],
  );
  const { page } = await openApp(`/docs/board/${id}`, { as: anna });
  const paper = board(page, `${(2000).toLocaleString('en')} lines`);
  await paper.hover();
  // Far fewer paths than lines: many lines have to share one element.
  expect(await paper.locator('path').count()).toBeLessThan(50);
  const changes = await paper
    .locator('svg')
    .first()
    .evaluateHandle((drawn) => {
      // This object stays in the page and goes on counting; the handle reads its value only when
      // asked.
      const seen = { count: 0 };
      new MutationObserver((records) => (seen.count += records.length)).observe(drawn, {
        subtree: true,
        childList: true,
        attributes: true,
      });
      return seen;
    });
  await page.mouse.down();
  await page.mouse.move(40, 300, { steps: 30 });
  // Without a visible pen line, a count of 0 would prove nothing. It is read before the button is
  // released, because the finished line then joins the others.
  await paper.locator('svg').last().locator('path').waitFor();
  expect(await changes.jsonValue()).toEqual({ count: 0 });
  await page.mouse.up();
  await board(page, '2,001 lines').waitFor();
});
