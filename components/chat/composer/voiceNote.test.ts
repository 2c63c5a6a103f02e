/*
 * Runs the voice note recorder against a fake clock and a fake audio platform, and checks the
 * clock text for recorded lengths. The hoisted `phone` object is the shared state: tests set the
 * permission and the file in it, and the mock writes back how often a recording was stopped and
 * what the audio is set up for. `start` opens a note and gathers what its handlers receive, so the
 * tests can compare states and sent notes after moving the time on.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { voiceClock } from '@/lib/time/mediaClock';
import { type RecordedNote, recordVoiceNote, type VoiceNoteState } from './voiceNote';

/**
 * Vitest lifts `vi.mock` above the imports, so the object its functions close over has to be
 * lifted with it.
 */
const phone = vi.hoisted(() => ({
  allowed: true,
  file: { uri: 'blob:note', mimeType: 'audio/mp4' } as { uri: string; mimeType: string } | null,
  stops: 0,
  use: 'playback',
}));
vi.mock('@/platform/audio', () => ({
  askForMicrophone: async () => phone.allowed,
  setAudioUse: async (use: string) => {
    phone.use = use;
  },
  startRecording: async () => ({
    pause() {},
    resume() {},
    stop: async () => {
      phone.stops++;
      return phone.file;
    },
  }),
}));

beforeEach(() => {
  vi.useFakeTimers();
  Object.assign(phone, { allowed: true, file: { uri: 'blob:note', mimeType: 'audio/mp4' }, stops: 0 });
});
afterEach(() => vi.useRealTimers());

async function start() {
  const sent: RecordedNote[] = [];
  const seen = { phase: 'preparing', ms: 0, cancelled: 0 };
  const note = recordVoiceNote({
    onState: ({ phase, ms }: VoiceNoteState) => Object.assign(seen, { phase, ms }),
    onSend: (recorded) => sent.push(recorded),
    onCancel: () => seen.cancelled++,
  });
  // Advancing by zero lets the pending promises run: permission, audio setup and the recorder's
  // start. The fake clock stays put, so a granted note begins at exactly 0 ms.
  await vi.advanceTimersByTimeAsync(0);
  return { note, sent, seen };
}

it.each([
  [400, 1],
  [1500, 2],
  [12_400, 12],
])('%i ms are %i seconds', async (ms, seconds) => {
  // 400 ms round to 0 and are raised to 1; 1500 ms round up to 2; 12,400 ms round down to 12. The
  // second `send` finds the first one busy and returns, hence a single entry.
  const { note, sent } = await start();
  await vi.advanceTimersByTimeAsync(ms);
  await Promise.all([note.send(), note.send()]);
  expect(sent).toEqual([{ uri: 'blob:note', mimeType: 'audio/mp4', seconds }]);
});

it('leaves pauses out, and sends what was heard', async () => {
  const { note, sent, seen } = await start();
  await vi.advanceTimersByTimeAsync(3000);
  note.pauseOrResume();
  // The ticks go on during the pause, yet the time stays at 3000 because no running stretch is
  // being counted.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(seen).toMatchObject({ phase: 'paused', ms: 3000 });
  note.pauseOrResume();
  await vi.advanceTimersByTimeAsync(2000);
  await note.review();
  expect(seen.phase).toBe('review');
  await note.send();
  // 3000 + 2000 ms make 5 seconds. `review` has already stopped the recorder and let go of it, so
  // sending must not stop it again.
  expect([sent[0]?.seconds, phone.stops]).toEqual([5, 1]);
});

it('gives up without a microphone or a file, and frees the microphone when thrown away', async () => {
  phone.allowed = false;
  expect((await start()).seen.cancelled).toBe(1);
  phone.allowed = true;
  phone.file = null;
  const { note, seen, sent } = await start();
  await note.send();
  expect([seen.cancelled, sent]).toEqual([1, []]);
  phone.stops = 0;
  // `discard` calls `stop` before it returns, so the count can be checked without waiting.
  (await start()).note.discard();
  expect(phone.stops).toBe(1);
});

it.each([
  [7, '0:07'],
  [750, '12:30'],
  [4503, '75:03'],
])('%i seconds read %s', (seconds, text) => expect(voiceClock(seconds)).toBe(text));

it.each([0, 1, 2, 3])(
  'gives the microphone back when it is thrown away %i steps into its start',
  async (steps) => {
    const note = recordVoiceNote({ onState() {}, onSend() {}, onCancel() {} });
    // Each awaited promise lets the start get a little further, so the note is thrown away at
    // different points between asking for permission and recording.
    for (let step = 0; step < steps; step++) await Promise.resolve();
    note.discard();
    await vi.advanceTimersByTimeAsync(0);
    expect(phone.use).toBe('playback');
  },
);
