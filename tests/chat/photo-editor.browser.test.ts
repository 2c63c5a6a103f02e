/*
 * Drives the photo editor in a real browser, from choosing a file to the stored message or story,
 * and checks the picture that was saved. `preview` types a caption and attaches a generated
 * picture, the tests then edit and send it, and `stored` waits for the database row whose address
 * `look` reads back. The caption is how `sent` finds its row, so it must differ from test to test.
 * All tests share one page and run in order, each starting where the last one left the page.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { button, choose, field, shown, startChatJourney } from '../support/chatJourney.ts';

let journey: Awaited<ReturnType<typeof startChatJourney>>;
let page: Page;

beforeAll(async () => {
  journey = await startChatJourney();
  page = await journey.open('anna');
});
afterAll(() => journey?.stop());

const radio = (name: string) => page.getByRole('radio', { name, exact: true });
const tab = (name: string) => page.getByRole('tab', { name, exact: true });
/**
 * A precision of -1.1 allows a difference of about 6.3 per channel, half of 10 to the power of
 * 1.1.
 */
const about = (...color: number[]) => color.map((part) => expect.closeTo(part, -1.1));

/** A PNG: red and green above, blue and grey below. */
async function quarters(width: number, height: number) {
  const address = await page.evaluate(
    (size) => {
      const context = Object.assign(document.createElement('canvas'), size).getContext('2d')!;
      const [w, h] = [size.width / 2, size.height / 2];
      // The index gives the place: its remainder by 2 is the column, and from 2 on the lower row
      // is filled. Index 1 is thus green at the top right, index 2 blue at the bottom left.
      for (const [index, color] of ['#C80000', '#00C800', '#0000C8', '#646464'].entries()) {
        context.fillStyle = color;
        context.fillRect((index % 2) * w, index > 1 ? h : 0, w, h);
      }
      return context.canvas.toDataURL();
    },
    { width, height },
  );
  // A data URL carries its Base64 content after the first comma.
  return Buffer.from(address.split(',')[1]!, 'base64');
}

async function pick(control: Locator, buffer: Buffer) {
  // Listening has to begin before the click. The chooser could otherwise open before anybody waits
  // for it, and the event would be missed.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), control.click()]);
  await chooser.setFiles({ name: 'plan.png', mimeType: 'image/png', buffer });
}

async function preview(buffer: Buffer, caption: string) {
  await field(page).fill(caption);
  await button(page, 'Attach').click();
  await pick(button(page, 'Gallery'), buffer);
}

/** From one place to another, in shares of the layer's width and from its middle. */
async function drag(layer: string, ...way: [number, number][]) {
  // Both directions are measured in widths, so the same share is the same distance across and
  // down. Measured in heights, a way would change with the shape of the layer.
  const { x, y, width, height } = (await page.getByLabel(layer).boundingBox())!;
  for (const [index, [across, down]] of way.entries()) {
    await page.mouse.move(x + width * (0.5 + across), y + height / 2 + width * down, { steps: 4 });
    // The button goes down only at the first place, once the mouse is there. A way with a single
    // place is therefore a plain press and release, which draws a dot.
    if (!index) await page.mouse.down();
  }
  await page.mouse.up();
}

const GRID = 100;

/** A picture's type and size, and its colours on a grid; `middle` takes the largest square in its middle. */
async function look(address: string, middle = false) {
  const { pixels, ...file } = await page.evaluate(
    async ({ address, middle, grid }) => {
      const blob = await (await fetch(address)).blob();
      const image = await createImageBitmap(blob);
      const side = Math.min(image.width, image.height);
      const [w, h] = middle ? [side, side] : [image.width, image.height];
      const context = new OffscreenCanvas(grid, grid).getContext('2d')!;
      context.imageSmoothingQuality = 'high';
      // Whatever its size, a picture ends up on a grid of 100 × 100. This lets a small preview be
      // compared with a large file, place by place.
      context.drawImage(image, (image.width - w) / 2, (image.height - h) / 2, w, h, 0, 0, grid, grid);
      const pixels = [...context.getImageData(0, 0, grid, grid).data];
      return { type: blob.type, size: [image.width, image.height], pixels };
    },
    { address, middle, grid: GRID },
  );
  // Each place takes four values: red, green, blue and alpha. Place (25, 62) starts at (62 * 100 +
  // 25) * 4 = 24,900, and the second slice leaves the alpha out.
  return { ...file, pixels, at: (x: number, y: number) => pixels.slice((y * GRID + x) * 4).slice(0, 3) };
}

async function stored(query: string) {
  const read = async () => (await journey.sql<{ media_url: string; media_name: string | null }>(query))[0];
  // The row appears only after the upload, so it is polled for up to 30 seconds.
  await expect.poll(read, { timeout: 30_000 }).toBeDefined();
  return (await read())!;
}
const sent = (caption: string) =>
  stored(`select media_url, media_name from messages where content = '${caption}'`);

test('12 megapixels are turned, cropped, filtered, drawn and written on, and what is sent is what was shown', async () => {
  await preview(await quarters(4000, 3000), 'The plan');
  await radio('Fade filter').click();
  await tab('Crop').click();
  await button(page, 'Rotate 90°').click();
  await radio('Square crop').click();
  // The turned photo is 3000 × 4000, so a square crop of 3000 has 500 to spare above it. The drag
  // asks for more than that, and the crop has to stop at the edge.
  await drag('Crop area', [0, 0], [0, -0.45]);

  await tab('Draw').click();
  await radio('Colour yellow').click();
  await radio('Thick brush').click();
  await drag('Drawing area', [-0.3, -0.3], [0.3, -0.3]);
  // A dot at 80 across and 90 down on the grid, which Undo takes away again. The colour is checked
  // at that very place below and must be the plain green of the photo.
  await drag('Drawing area', [0.3, 0.4]);
  await button(page, 'Undo').click();

  await tab('Text').click();
  // Escape is for the prompt, also while that still fades in over the editor.
  const slow = await page.addStyleTag({ content: '* { animation-duration: 60s !important }' });
  await button(page, 'Add text').click();
  await page.getByPlaceholder('Type something').waitFor({ state: 'attached' });
  await page.keyboard.press('Escape');
  // Taken out again, or the prompt would need a minute to fade away too.
  await slow.evaluate((style: Element) => style.remove());
  await page.getByPlaceholder('Type something').waitFor({ state: 'detached' });
  await button(page, 'Add text').click();
  await page.getByRole('dialog').getByPlaceholder('Type something').waitFor();
  // The keyboard types into whatever has the focus, so the first letters would be lost if the
  // input didn't have it yet.
  await expect.poll(() => page.locator('input:focus').count()).toBe(1);
  await page.keyboard.type('Hre');
  await button(page, 'Done').click();
  await page.getByPlaceholder('Type something').waitFor({ state: 'detached' });
  await radio('Large text').click();
  // With a finger, which a browser follows up with a click of its own.
  await page.getByLabel('Text layer').tap();
  await page.getByRole('dialog').getByRole('textbox', { name: 'Edit text' }).fill('HERE');
  await button(page, 'Done').click();
  await page.getByPlaceholder('Type something').waitFor({ state: 'detached' });
  // This moves the text's middle to about 25 across and 80 down on the grid, where the lettering
  // is looked for later.
  await drag('Text layer', [0, 0], [-0.25, 0.3]);

  const canvas = page.getByLabel('Photo', { exact: true }).locator('canvas');
  // Read before sending, while the editor is still open. The largest square in the middle of the
  // canvas is taken, to match the square crop.
  const seen = await look(await canvas.evaluate((one: HTMLCanvasElement) => one.toDataURL()), true);
  await radio('Send as file').click();
  await button(page, 'Send').click();
  const { media_url, media_name } = await sent('The plan');
  const { type, size, at, pixels } = await look(media_url);

  // Although a PNG was chosen and sent as a file, the edited picture is a JPEG and is renamed to
  // match. The square of 3000 is brought down to 2560.
  expect([media_name, type, size]).toEqual(['plan.jpg', 'image/jpeg', [2560, 2560]]);
  // The crop was pushed to the top, so the quarters meet two thirds down.
  expect([at(25, 62), at(75, 62), at(5, 71), at(80, 90)]).toEqual([
    about(22, 22, 202),
    about(202, 22, 22),
    about(112, 112, 112),
    about(22, 202, 22),
  ]);
  // The line was drawn 0.3 above the middle, which is row 50 - 30 = 20. It shows the pure yellow,
  // so the filter has left it alone.
  expect(at(40, 20)).toEqual(about(250, 204, 21));
  // Where exactly a letter falls depends on the font, so row 80 is searched from 7 to 42 for a
  // single place that is nearly white.
  const lettering = Array.from({ length: 36 }, (_, step) => at(7 + step, 80));
  expect(lettering.some((color) => color.every((part) => part > 220))).toBe(true);
  // The grid holds 40,000 values, and fewer than 80 of them may be off by more than 60. That
  // forgives edges which fall a little differently at another size, but not a missing stroke or
  // word.
  const different = pixels.filter((value, index) => Math.abs(value - seen.pixels[index]!) > 60);
  expect(different.length).toBeLessThan(pixels.length / 500);
});

test('a photo whose crop was reset goes whole, and can be edited after it was sent', async () => {
  await preview(await quarters(400, 300), 'As it is');
  await tab('Crop').click();
  await button(page, 'Rotate 90°').click();
  await button(page, 'Reset crop').click();
  await button(page, 'Send').click();
  // The reset takes back the turn as well, otherwise the size would be 300 × 400.
  expect((await look((await sent('As it is')).media_url)).size).toEqual([400, 300]);

  await choose(page, 'As it is', 'Edit message');
  await button(page, 'Edit photo').click();
  await tab('Crop').click();
  await button(page, 'Rotate 90°').click();
  await button(page, 'Done').click();
  await shown(page, '📷 New photo').waitFor();
  await button(page, 'Save changes').click();
  // Finds the row by its edit mark, which works as long as no other test in this file edits a
  // message.
  const { media_url } = await stored('select media_url from messages where edited_at is not null');
  expect(await look(media_url)).toMatchObject({ type: 'image/jpeg', size: [300, 400] });
});

test('a photo whose edits could not be baked is not sent without a question', async () => {
  await preview(await quarters(400, 300), 'Secret');
  await tab('Draw').click();
  await drag('Drawing area', [0, 0], [0.2, 0]);
  await page.evaluate(() => {
    const { toBlob } = HTMLCanvasElement.prototype;
    // Fails just once: the first call puts the real `toBlob` back and then reports null, as a
    // browser does when it can't encode. The second Send can therefore succeed.
    HTMLCanvasElement.prototype.toBlob = (done) => {
      HTMLCanvasElement.prototype.toBlob = toBlob;
      done(null);
    };
  });
  await button(page, 'Send').click();
  await shown(page, 'Could not apply your edits').waitFor();
  await button(page, 'Cancel').click();
  await button(page, 'Send').click();
  // The line runs from 50 to 70 across, so it covers (60, 50). There the photo itself has a red of
  // at most 100, and a value above 180 can only come from the line.
  expect((await look((await sent('Secret')).media_url)).at(60, 50)[0]).toBeGreaterThan(180);
  // A single row shows that the attempt that ended in Cancel stored nothing.
  expect(await journey.sql(`select 1 from messages where content = 'Secret'`)).toHaveLength(1);
});

test('a broken file says so, and can still be sent', async () => {
  await preview(Buffer.from('not a picture'), 'Broken');
  await shown(page, 'This photo can’t be shown').waitFor();
  await button(page, 'Send').click();
  // The bytes arrive unchanged, so a file that can't be decoded goes out as it is.
  expect(await (await fetch((await sent('Broken')).media_url)).text()).toBe('not a picture');
});

test('a story has the filters alone, and is posted with the chosen one', async () => {
  await page.goto('/');
  await pick(page.getByRole('button', { name: /Your story/i }).last(), await quarters(4000, 3000));
  await radio('Mono filter').click();
  expect(await tab('Crop').count()).toBe(0);
  await page
    .getByRole('button', { name: /^(Share|Post)/ })
    .last()
    .click();
  const { type, size, at } = await look((await stored('select media_url from stories')).media_url);
  // Place (25, 25) lies in the red quarter, where Mono turns 200, 0, 0 into an even grey. The size
  // shrinks by 0.36, from 4000 × 3000 to 1440 × 1080.
  expect([type, size, at(25, 25)]).toEqual(['image/jpeg', [1440, 1080], about(66, 66, 66)]);
  // Stands at the very end, so that errors gathered during the earlier tests count as well.
  expect(journey.errors.flat()).toEqual([]);
});
