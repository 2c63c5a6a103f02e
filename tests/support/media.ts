import type { Page } from 'playwright-core';

declare global {
  interface Window {
    watched: { connections: RTCPeerConnection[]; recorded: MediaStreamTrack[]; microphoneWishes?: unknown };
  }
}

/** From now on, keeps every connection that the page makes and every track that it records. */
export async function watchMedia(page: Page): Promise<void> {
  // Without these the browser hides its address behind a name that nothing here can look up.
  await page.context().grantPermissions(['microphone', 'camera']);
  await page.evaluate(() => {
    window.watched = { connections: [], recorded: [] };
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration);
        window.watched.connections.push(this);
      }
    };
    const record = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wishes) => {
      if (wishes?.audio) window.watched.microphoneWishes = wishes.audio;
      // Every window's microphone hears the same tune, which the clean-up may take for an echo of the others.
      const raw = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };
      const stream = await record({ ...wishes, audio: !!wishes?.audio && raw });
      window.watched.recorded.push(...stream.getTracks());
      return stream;
    };
  });
}

/** What each connection that stands has received, by its own statistics. */
export const arrivals = (page: Page) =>
  page.evaluate(() =>
    Promise.all(
      window.watched.connections
        .filter(({ connectionState }) => connectionState === 'connected')
        .map(async (connection) => {
          const report = await connection.getStats();
          const all = [...report.values()];
          const inbound = (kind: string) =>
            all.find((one) => one.type === 'inbound-rtp' && one.kind === kind);
          const pair = report.get(all.find(({ type }) => type === 'transport')?.selectedCandidatePairId);
          const sound = connection.getReceivers().find(({ track }) => track.kind === 'audio');
          return {
            /** Silence, and sound that isn't played, add nothing. */
            loudness: sound?.track.enabled ? ((inbound('audio')?.totalAudioEnergy ?? 0) as number) : 0,
            frames: (inbound('video')?.framesDecoded ?? 0) as number,
            relayed: report.get(pair?.localCandidateId)?.candidateType === 'relay',
          };
        }),
    ),
  );

const PATIENCE_MS = 40_000;
/** A silent line still hisses a little. */
const NOISE = 0.001;

/** Waits until more sound, or more frames, have come on so many connections. */
export async function keepsArriving(page: Page, what: 'loudness' | 'frames', connections = 1): Promise<void> {
  let before = await arrivals(page);
  for (const end = Date.now() + PATIENCE_MS; Date.now() < end; ) {
    await page.waitForTimeout(200);
    const now = await arrivals(page);
    if (now.length !== before.length) before = now;
    if (now.filter((one, i) => one[what] > before[i]![what] + NOISE).length >= connections) return;
  }
  throw new Error(`No ${what} on ${connections} connections: ${JSON.stringify(await arrivals(page))}`);
}

/** Waits until microphone and camera are off and every connection is closed. */
export const allIsOff = (page: Page) =>
  page.waitForFunction(
    () =>
      window.watched.recorded.every(({ readyState }) => readyState === 'ended') &&
      window.watched.connections.every(({ signalingState }) => signalingState === 'closed'),
  );

export const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click();
export const sees = (page: Page, text: string | RegExp) =>
  page.getByText(text, { exact: true }).last().waitFor();
