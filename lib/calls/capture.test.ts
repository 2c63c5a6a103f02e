/*
 * Checks how preferences become microphone and camera wishes, and that a capture stopped while
 * permission is pending keeps nothing. The first tests call pure functions; the last uses a fake
 * browser API and a promise it settles by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DEFAULT_PRIVACY, type UserPrefs } from '@/lib/settings/userPrefs';
import { createCapture, microphoneWishes, pictureHeight } from './capture';

// Ending a track goes straight to its own stop, which lets the last test observe it.
vi.mock('@/platform/rtc', () => ({
  addressOf: () => 'address',
  endTrack: (track: MediaStreamTrack) => track.stop(),
}));
afterEach(() => vi.unstubAllGlobals());

const prefs = (changes: Partial<UserPrefs>) => ({ ...DEFAULT_PRIVACY, ...changes });

// Results are listed as echo, noise, gain. In a room the two call switches are ignored, and
// without the boost all three are off.
test.each([
  [{}, 'call', [true, true, true]],
  [{ call_noise_suppression: false }, 'call', [true, false, true]],
  [{ call_noise_suppression: false, call_auto_gain: false }, 'room', [true, true, true]],
  [{ voice_clarity_boost: false }, 'call', [false, false, false]],
  [{ voice_clarity_boost: false }, 'room', [false, false, false]],
] as const)('clean-up with %o in a %s', (changes, place, expected) => {
  const { echoCancellation, noiseSuppression, autoGainControl } = microphoneWishes(prefs(changes), place);
  expect([echoCancellation, noiseSuppression, autoGainControl]).toEqual(expected);
});

test('saving data wins over the chosen quality', () => {
  expect(pictureHeight(prefs({ call_quality: 'fhd' }), 'call')).toBe(1080);
  expect(pictureHeight(prefs({ call_quality: 'fhd', call_data_saver: true }), 'call')).toBe(360);
});

// Opening takes turn 2 for audio and stopping moves it to 3, so the late track is ended before it
// is stored. Nothing was recorded before, so no change is reported either.
test('a microphone that is allowed only after the call has ended is switched off again', async () => {
  const track = { stop: vi.fn() };
  const asked = Promise.withResolvers();
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: () => asked.promise } });
  const onChange = vi.fn();
  const capture = createCapture('call', onChange);
  const opening = capture.open('microphone');
  capture.stop();
  asked.resolve({ getTracks: () => [track] });
  await opening;
  expect(track.stop).toHaveBeenCalled();
  expect(onChange).not.toHaveBeenCalled();
});
