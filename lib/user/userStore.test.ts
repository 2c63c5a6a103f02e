/*
 * Tests that a person's data stays theirs when users change on one phone, and that stores keep the
 * newest value while reads and writes are still under way. `launch` gives a new module with nobody
 * known yet, while `localStorage` carries over within a test. `setStoreUser` changes memory before
 * it returns, and its promise settles once the phone has been cleared, so whether a test awaits it
 * matters.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';

// Each test starts like a launch of the app: fresh memory, the phone as the last run left it.
async function launch() {
  vi.resetModules();
  return import('@/lib/user/userStore');
}

beforeEach(() => localStorage.clear());

describe('a second person on the same phone', () => {
  it('finds nothing of the first, in memory and stored', async () => {
    const { setStoreUser, userStore, userKv } = await launch();
    const notes = userStore({ key: 'zelko:notes', initial: () => [] as string[] });
    await setStoreUser('ann');
    notes.set(['from ann']);
    await userKv.setItem('tolvek:draft:1', 'dear …');
    localStorage.setItem('tolvek:onboarded', '1');

    // Signed out by other means than the menu: nothing purged anything.
    setStoreUser(null);
    // Read without awaiting, since memory must be empty as soon as `setStoreUser` returns. Storage
    // is only cleared when ben arrives and the noted owner, ann, differs.
    expect(notes.get()).toEqual([]);
    await setStoreUser('ben');
    expect(await notes.load()).toEqual([]);
    expect(localStorage.getItem('zelko:notes')).toBeNull();
    expect(localStorage.getItem('tolvek:draft:1')).toBeNull();
    expect(localStorage.getItem('tolvek:onboarded')).toBe('1');
  });

  it('finds nothing either when the app was closed in between', async () => {
    const first = await launch();
    await first.setStoreUser('ann');
    first.userStore({ key: 'zelko:notes', initial: () => '' }).set('from ann');
    // `set` gives no promise for its write; awaiting another call on the same store lets it get to
    // storage before the second launch.
    await first.userKv.getItem('x');

    const second = await launch();
    const notes = second.userStore({ key: 'zelko:notes', initial: () => '' });
    // The screen reads before anybody knows who is signed in.
    await notes.load();
    // The early `load` has already put ann's text in memory. The first `setStoreUser` of a launch
    // doesn't empty memory itself; that happens once the noted owner turns out to be ann.
    await second.setStoreUser('ben');
    expect(notes.get()).toBe('');
    expect(await notes.load()).toBe('');
    expect(localStorage.getItem('zelko:notes')).toBeNull();
  });

  it("keeps what was written right after signing in, while the former person's data goes", async () => {
    const { setStoreUser, userStore } = await launch();
    const notes = userStore({ key: 'zelko:notes', initial: () => '' });
    await setStoreUser('ann');
    notes.set('from ann');
    // Not awaited, so `set` runs while the purge is pending. The write has to queue behind it, or
    // ben's text would be removed along with ann's.
    setStoreUser('ben');
    notes.set('from ben');
    await vi.waitFor(() => expect(localStorage.getItem('zelko:notes')).toBe('"from ben"'));
  });

  it('never gets an answer that was meant for the first', async () => {
    const { setStoreUser, stillSignedIn, userKv } = await launch();
    await setStoreUser('ann');
    const samePerson = stillSignedIn();
    // Begun as ann but still waiting when ben takes over, so the check after the wait drops it.
    const write = userKv.setItem('tolvek:draft:1', 'late');
    setStoreUser('ben');
    await write;
    expect(samePerson()).toBe(false);
    expect(localStorage.getItem('tolvek:draft:1')).toBeNull();
  });
});

describe('the same person', () => {
  it('finds unsent things again after a session that ran out', async () => {
    const { setStoreUser, userStore } = await launch();
    const notes = userStore({ key: 'zelko:notes', initial: () => '' });
    await setStoreUser('ann');
    await notes.load();
    notes.set('unsent');
    await vi.waitFor(() => expect(localStorage.getItem('zelko:notes')).toBe('"unsent"'));
    setStoreUser(null);
    expect(notes.get()).toBe('');
    await setStoreUser('ann');
    // Ann is still the noted owner, so nothing was purged. The store reads again by itself because
    // it had been loaded before, hence the wait.
    await vi.waitFor(() => expect(notes.get()).toBe('unsent'));
  });

  it('loses nothing that was stored when something is added before it was read', async () => {
    localStorage.setItem('zelko:notes', '["old"]');
    const { userStore } = await launch();
    const notes = userStore({ key: 'zelko:notes', initial: () => [] as string[] });
    await notes.update((now) => [...now, 'new']);
    expect(notes.get()).toEqual(['old', 'new']);
  });

  it('keeps a newer value when the read of the phone ends late', async () => {
    localStorage.setItem('zelko:notes', '"old"');
    const { userStore } = await launch();
    const notes = userStore({ key: 'zelko:notes', initial: () => '' });
    const read = notes.load();
    // `set` marks the value as read, so the pending read discards "old" when it arrives.
    notes.set('new');
    expect(await read).toBe('new');
  });
});
