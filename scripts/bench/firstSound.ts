/*
 * Measures the time from a callee's click to the first sound packet, once through the app's call
 * screen and once over a bare WebRTC connection between the same two pages. firstSound signs both
 * people in, opens their direct chat in a window each and lets the two ways alternate. timeToSound
 * serves both: it watches the connections listed in `window.watched`, and must be set up before
 * the click. The bare ends talk through `handOver`, which Playwright carries into the other page's
 * `takeOver`. The result is the ratio of the two medians.
 */
import type { Browser, Page } from 'playwright-core';
import type { Person, startBackend } from '../../tests/support/backend.ts';
import { openWindow } from '../../tests/support/browser.ts';
import { allIsOff, press, watchMedia } from '../../tests/support/media.ts';

// From the press of "Answer" to the first sound that the callee receives, against the least that two pages need for
// the same: a microphone, an offer and an answer, handed over without any server.

declare global {
  interface Window {
    /** Gives a message to the other page. */
    handOver(message: object): void;
    /**
     * Receives what the other page handed over. A message with neither field asks the caller for
     * an offer.
     */
    takeOver(message: { description?: RTCSessionDescriptionInit; candidate?: RTCIceCandidateInit }): void;
  }
}

/**
 * Odd, so that the sorted times have a middle one: index 4, with four on either side.
 */
const ROUNDS = 9;

/** Milliseconds from the page's next click until one of its connections has received sound. */
const timeToSound = (page: Page) =>
  page.evaluateHandle(() => ({
    time: new Promise<number>((heard) => {
      // The promise sits inside an object because evaluateHandle would wait for a bare one, and
      // the click comes only after it returns. The list is emptied so that its first entry is this
      // round's connection, not an earlier one.
      window.watched.connections = [];
      const listen = async ({ timeStamp }: Event) => {
        for (;;) {
          const report = await window.watched.connections[0]?.getStats();
          for (const { type, kind, packetsReceived } of report?.values() ?? []) {
            // A stream can be listed before anything has come through it, so a count of zero
            // doesn't end the wait. The event's timeStamp is on the clock of performance.now(), so
            // a delay before the click is handled counts too.
            if (type === 'inbound-rtp' && kind === 'audio' && packetsReceived)
              return heard(performance.now() - timeStamp);
          }
          await new Promise((next) => setTimeout(next, 5));
        }
      };
      // Capturing on the window comes before the handlers of the page's own elements, so they
      // can't swallow the click.
      addEventListener('click', listen, { once: true, capture: true });
    }),
  }));

/** One end of the bare connection. As in a call, the caller's microphone is open and the callee's opens with the click. */
async function bareEnd(isCaller: boolean) {
  // Playwright sends this function to the page as text: it can use its argument and the page's
  // globals, but nothing else from this module.
  const record = async () => (await navigator.mediaDevices.getUserMedia({ audio: true })).getTracks()[0]!;
  const open = (track: MediaStreamTrack) => {
    const connection = new RTCPeerConnection();
    connection.addTrack(track);
    // The browser ends its candidates with null, which is not handed over.
    connection.onicecandidate = ({ candidate }) =>
      candidate && window.handOver({ candidate: candidate.toJSON() });
    connection.ontrack = ({ track: theirs }) => {
      const sound = new Audio();
      sound.srcObject = new MediaStream([theirs]);
      void sound.play();
    };
    return connection;
  };
  const microphone = isCaller ? await record() : null;
  let connection: Promise<RTCPeerConnection> | undefined;
  window.takeOver = async ({ description, candidate }) => {
    // Only the caller can find no connection here, since the callee sets its own before it hands
    // over anything. So the microphone is there. Keeping a promise lets an offer or a candidate
    // that comes early wait until the callee's microphone is open.
    connection ??= Promise.resolve(open(microphone!));
    const mine = await connection;
    if (candidate) return mine.addIceCandidate(candidate);
    if (description) await mine.setRemoteDescription(description);
    if (description?.type === 'answer') return;
    // Without an argument this makes an offer or an answer, whichever is due. The empty message
    // leads to the caller's offer, the offer to the callee's answer, and the answer ends the
    // exchange above.
    await mine.setLocalDescription();
    window.handOver({ description: mine.localDescription?.toJSON() });
  };
  if (isCaller) return;
  const answer = () => {
    // The request leaves while the microphone is still opening, so the two waits overlap.
    connection = record().then(open);
    window.handOver({});
  };
  addEventListener('click', answer, { once: true });
}

async function byApp(caller: Page, callee: Page): Promise<number> {
  await press(caller, 'Voice call');
  await callee.getByLabel('Answer').waitFor();
  // Nobody answers sooner.
  await callee.waitForTimeout(1000);
  const clock = await timeToSound(callee);
  await press(callee, 'Answer');
  const time = await clock.evaluate((running) => running.time);
  await press(caller, 'End');
  for (const page of [caller, callee]) await allIsOff(page);
  // The callee's call controls must be gone, because the bare round clicks at a fixed point of the
  // same page.
  await callee.getByLabel('Minimise').waitFor({ state: 'detached' });
  return time;
}

async function bare(caller: Page, callee: Page): Promise<number> {
  // Returns once the caller's microphone is open, so that its opening isn't part of the measured
  // time.
  await caller.evaluate(bareEnd, true);
  await callee.evaluate(bareEnd, false);
  await callee.waitForTimeout(1000);
  const clock = await timeToSound(callee);
  await callee.mouse.click(20, 200);
  const time = await clock.evaluate((running) => running.time);
  for (const page of [caller, callee]) {
    await page.evaluate(() => {
      // A list may still hold entries of earlier rounds. Closing a connection or stopping a track
      // twice does nothing.
      for (const connection of window.watched.connections) connection.close();
      for (const track of window.watched.recorded) track.stop();
    });
  }
  return time;
}

export async function firstSound(browser: Browser, backend: Awaited<ReturnType<typeof startBackend>>) {
  const [one, other] = [await backend.person('caller'), await backend.person('callee')];
  await backend.sql(`update users set call_p2p = 'everyone' where id in ($1, $2)`, [one.id, other.id]);
  const { data: chat } = await one.client.rpc('resolve_dm', { other_user: other.id });
  async function open({ client }: Person, partner: Person) {
    const { data } = await client.auth.getSession();
    const page = await (await openWindow(browser, { url: backend.url, session: data.session! })).newPage();
    await page.goto(`/chat/${chat}?otherUserId=${partner.id}`);
    await watchMedia(page);
    return page;
  }
  const [caller, callee] = [await open(one, other), await open(other, one)];
  for (const [from, to] of [
    [caller, callee],
    [callee, caller],
  ] as const) {
    // Exposed once for all rounds, since a name can't be exposed twice on a page. `void` ends the
    // handover when the message is delivered, without waiting for what the other page does with
    // it.
    await from.exposeFunction('handOver', (message: object) =>
      to.evaluate((it) => void window.takeOver(it), message),
    );
  }

  // In turn, so that a busy moment of the machine meets both.
  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round++) {
    times[0].push(await byApp(caller, callee));
    times[1].push(await bare(caller, callee));
  }
  for (const page of [caller, callee]) await page.context().close();
  // Without the comparison, sort would order numbers as text, with 1000 before 900.
  const [app, least] = times.map((list) => list.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)]!);
  return { ratio: app! / least!, detail: `${app!.toFixed(0)} ms against ${least!.toFixed(0)} ms` };
}
