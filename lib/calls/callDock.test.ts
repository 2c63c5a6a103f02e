/*
 * Runs the shared dock through opening, closing, minimising and slot reports, checking the state
 * it keeps and how often it notifies. The tests share one store and one listener, subscribed once
 * for the whole run, so each relies on the reset before it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { callDock } from './callDock';

const listener = vi.fn();
callDock.subscribe(listener);

// Closing needs the key of whatever session is left over. The reset itself notifies, so the
// counter is cleared last.
beforeEach(() => {
  const session = callDock.current();
  if (session) callDock.close(session.key);
  callDock.clearSlot('chat');
  listener.mockClear();
});

test('opening the same call again keeps its parameters and only changes its size', () => {
  callDock.open('call', { id: 'a', type: 'voice' });
  expect(callDock.isFullScreen()).toBe(true);
  callDock.open('call', { id: 'a', type: 'video' }, { minimized: true });
  expect(callDock.current()).toEqual({ kind: 'call', key: 'call:a', params: { id: 'a', type: 'voice' } });
  expect(callDock.isFullScreen()).toBe(false);
});

test('a view that was replaced cannot close the newer session', () => {
  callDock.open('call', { id: 'a' });
  callDock.open('live-chat', { id: 'b' });
  callDock.close('call:a');
  expect(callDock.current()?.key).toBe('live-chat:b');
  callDock.close('live-chat:b');
  expect(callDock.isActive()).toBe(false);
});

test('parameters without an id still give a key', () => {
  callDock.open('call', {});
  expect(callDock.current()?.key).toBe('call:');
});

// Opening and both minimisings count, which makes three, since minimising again still writes. The
// first slot makes four; its equal copy and the unchanged height of 64 add nothing.
test('listeners hear real changes, not repeated measurements', () => {
  callDock.minimize();
  expect(listener).not.toHaveBeenCalled();
  callDock.open('call', { id: 'a' });
  callDock.minimize();
  callDock.minimize();
  expect(listener).toHaveBeenCalledTimes(3);
  const slot = { key: 'chat', x: 0, y: 1, w: 2, h: 3 };
  callDock.setSlot(slot);
  callDock.setSlot({ ...slot });
  callDock.setDockedHeight(64);
  expect(listener).toHaveBeenCalledTimes(4);
  callDock.clearSlot('another chat');
  expect(listener).toHaveBeenCalledTimes(4);
});
