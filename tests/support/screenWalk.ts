import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { AxeResults } from 'axe-core';
import { expect } from 'vitest';
import type { Person } from './backend.ts';
import { DOCKS } from './demoScreens.ts';
import type { startJourney } from './journey.ts';

/** The ways in which a screen says that its thing is gone, or isn't for this person. */
export const NOT_THERE =
  /not found|(not|isn.t) available|(not|aren.t) in this|was deleted|Only admins|can.t edit|No quiz|no creator page|No statistics|Not a valid link|\bended/i;

/** These procedures refuse who isn't an admin of the group, and their screens say so. */
export const RIGHTLY_REFUSED: Record<string, string[]> = {
  '/audit-log/[id]': ['403 for /rest/v1/rpc/group_audit_log'],
  '/group-stats/[id]': ['403 for /rest/v1/rpc/group_stats'],
};

interface Visit {
  /** Loads the page anew, as a link from elsewhere or a reload does. */
  afresh?: boolean;
  /** The screen is there once this button is. */
  button?: string;
  /** Words that it has to come to. */
  says?: RegExp;
}

/** These leave by themselves, which in a page that was only told its new address would go back to another page. */
const leavesByItself = (path: string) => DOCKS.test(path) || /^\/(payment-return|stories\/)/.test(path);

interface Counts {
  asked: number;
  answered: number;
}

/** Runs in the page, so that what an earlier page had asked, and is never answered, doesn't count. */
function countRequests() {
  const requests: Counts = { asked: 0, answered: 0 };
  const answered = () => requests.answered++;
  const { fetch } = window;
  Object.assign(window, {
    requests,
    fetch(...asked: Parameters<typeof fetch>) {
      requests.asked++;
      const answer = fetch(...asked);
      answer.then((reply) => reply.clone().arrayBuffer()).then(answered, answered);
      return answer;
    },
  });
  new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (!(node instanceof HTMLScriptElement && node.src)) continue;
      requests.asked++;
      for (const end of ['load', 'error']) node.addEventListener(end, answered);
    }
  }).observe(document, { childList: true, subtree: true });
}

/**
 * One window that goes from screen to screen. `visit` fails on a critical finding of axe, and answers with what the
 * screen says and with its `faults`: what the page threw, and each request that was refused.
 */
export async function startWalk(journey: Awaited<ReturnType<typeof startJourney>>, person: Person) {
  const { page, errors } = await journey.openApp('/', { as: person });
  await page.getByRole('button', { name: 'Search chats' }).waitFor();
  await page.addInitScript(countRequests);
  page.on('response', (response) => {
    if (response.status() >= 400)
      errors.push(`${response.status()} for ${response.url().replace(journey.url, '')}`);
  });

  // Unheard, the picker of a new story is dismissed at once, and its screen with it.
  page.on('filechooser', (picker) => picker.setFiles(join(import.meta.dirname, '../../assets/icon.png')));

  await page.addInitScript(readFileSync(new URL(import.meta.resolve('axe-core/axe.min.js')), 'utf8'));

  /** What is to be seen two frames from now. With `isLeaving`, that doesn't count as content from then on. */
  const look = (isLeaving = false) =>
    page.evaluate(async (marks) => {
      await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
      const shown = (selector: string) =>
        [...document.querySelectorAll(selector)].filter(
          (element) =>
            element.checkVisibility() && !element.closest('[aria-hidden=true], [inert], [role=navigation]'),
        );
      const HEADER = 64;
      const content = shown('[dir=auto], input, textarea, img, video, canvas').filter(
        (element) => element.getBoundingClientRect().bottom > HEADER,
      );
      if (marks) for (const element of content) element.setAttribute('data-left', '');
      const text = shown('[dir=auto]')
        .map((element) => element.textContent)
        .join('\n');
      return {
        path: location.pathname + location.search,
        text,
        isBlank: content.every((element) => element.hasAttribute('data-left')),
        // A bar that shows how far something is has a value. The words are those of the splash.
        isLoading:
          shown('[role=progressbar]:not([aria-valuenow])').length > 0 || text.includes('WHEREVER YOU ARE'),
        hasWindow: shown('[aria-modal]').length > 0,
      };
    }, isLeaving);

  /** Whether the last screen has left nothing behind that would cover the next. */
  let isClear = false;

  async function open(path: string, afresh: boolean) {
    if (afresh || !isClear || leavesByItself(path)) {
      return void (await page.goto(path, { waitUntil: 'commit' }));
    }
    await look(true);
    // As by the browser's Forward: the app keeps running, which is many times quicker than loading it.
    await page.evaluate((to) => {
      history.replaceState(null, '', to);
      dispatchEvent(new PopStateEvent('popstate'));
    }, path);
  }

  /** Waits until the screen has asked all that it wants, and shows something. */
  async function settled() {
    const waitsFor = async () => {
      const before = await page.evaluate<Counts>('requests');
      const { isBlank, isLoading } = await look();
      if ((await page.evaluate<Counts>('requests')).asked > before.answered) return 'answers';
      return isLoading ? 'its loader to go' : isBlank ? 'anything to show' : 'nothing';
    };
    await expect.poll(waitsFor, { interval: 20, timeout: 30_000 }).toBe('nothing');
    return look();
  }

  async function criticalBarriers() {
    const { violations } = await page.evaluate<AxeResults>(
      // Contrast is never critical, and takes longer than all the rest.
      `axe.run({ resultTypes: ['violations'], iframes: false, preload: false, rules: { 'color-contrast': { enabled: false } } })`,
    );
    return violations
      .filter(({ impact }) => impact === 'critical')
      .flatMap(({ id, nodes }) =>
        nodes.map(({ html }) => `${id}: ${html.replace(/ (class|style)="[^"]*"/g, '')}`),
      );
  }

  const FALLBACKS =
    /^(This screen could not be shown|This (message )?can’t be shown|Something went wrong).*/gm;

  async function visit(path: string, { afresh = false, button, says }: Visit = {}) {
    await open(path, afresh);
    isClear = false;
    // A link to a room asks before it opens the microphone.
    if ((button || says) && path.includes('-room/'))
      await page.getByRole('button', { name: 'Join', exact: true }).click();
    if (button) await page.getByRole('button', { name: button, exact: true }).first().waitFor();
    if (says) await expect.poll(async () => (await look()).text, { timeout: 30_000 }).toMatch(says);
    const seen = await settled();
    // A window has its role only once it has slid in.
    await expect.poll(criticalBarriers).toEqual([]);
    const { text, hasWindow, path: now } = await look();
    const faults = [...(text.match(FALLBACKS) ?? []), ...errors.splice(0)];
    isClear =
      !hasWindow && !leavesByItself(path) && now === seen.path && now.split('?')[0] === path.split('?')[0];
    return { ...seen, faults: [...new Set(faults)] };
  }

  /** As on a phone without a line: the screens' code and the pictures are there, and nothing answers. */
  async function cutTheLine() {
    await page.route(/\/(rest|functions|auth)\/v1\//, (request) => request.abort('internetdisconnected'));
    await page.routeWebSocket(/realtime/, (socket) => socket.close());
    await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: false }));
    isClear = false;
  }

  return { visit, cutTheLine };
}
