import { expect, test, vi } from 'vitest';
import { applyPrefs } from '@/lib/settings/prefs';
import { startAutoStatus } from '@/services/start/startAutoStatus';

const call = vi.hoisted(() => ({ follow: (_: boolean) => {}, told: [] as boolean[] }));
vi.mock('@/lib/calls/callState', () => ({
  isCallActive: () => false,
  subscribeToCallState: (follow: typeof call.follow) => Object.assign(call, { follow }),
}));
vi.mock('@/queries/people/presence', () => ({ setCallStatus: async (on: boolean) => call.told.push(on) }));

startAutoStatus();

test.each([
  ['to show it', true, { auto_status_in_call: true, notify_during_call: true }],
  ['to hold pushes back', true, { auto_status_in_call: false, notify_during_call: false }],
  ['for nothing', false, { auto_status_in_call: false, notify_during_call: true }],
])('the backend hears of a call %s: %s', (_, hears, prefs) => {
  applyPrefs(prefs);
  call.told = [];
  call.follow(true);
  call.follow(false);
  expect(call.told).toEqual(hears ? [true, false] : [false]);
});
