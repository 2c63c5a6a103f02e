/*
 * Plays one phone: the app's services share a single client, one set of preferences and one local
 * storage. Cara signs up, saves settings, fills in her profile, uploads a file and signs out; then
 * dan joins on what she left behind. He must start with defaults and reach nothing private of
 * hers, and she must find her settings again on return. Each step builds on the one before, so it
 * is all one test.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { startBackend } from '../support/backend.ts';

// Two people, one after the other, on one phone: the app's own services against the real backend.

const backend = await startBackend();
// The address has to be set before the services load. Static imports would run ahead of this line,
// hence the awaited ones.
vi.stubEnv('EXPO_PUBLIC_SUPABASE_URL', backend.url);
const { signIn, signOut, signUp } = await import('@/services/account/account');
const { getPrefs } = await import('@/lib/settings/prefs');
const { loadPrefs, savePrefs, startPrefs } = await import('@/services/settings/prefsSync');
const { getCurrentUser, peekMyUserId } = await import('@/lib/user/session');
const { supabase } = await import('@/lib/backend/supabase');
const { isOurMedia, uploadChatMedia } = await import('@/queries/upload');
const { DEFAULT_PRIVACY } = await import('@/lib/settings/userPrefs');
const users = await import('@/queries/people/users');

// The client's refresh timer and live connection are stopped first, so that they don't go on
// calling a backend that is gone.
afterAll(async () => {
  supabase.auth.stopAutoRefresh();
  supabase.realtime.disconnect();
  await backend.stop();
});

const PASSWORD = 'Sunflower-42x';
const join = async (name: string) => {
  const { error } = await signUp(`${name}@example.com`, PASSWORD, name, '1990-05-04', '3');
  expect(error).toBeNull();
  // Signing up also signs in, so the current user is the new one.
  return (await getCurrentUser()).data.user!.id;
};

it('a person signs up, settles in and leaves; the next one starts afresh', async () => {
  startPrefs();
  const cara = await join('Cara');
  expect(peekMyUserId()).toBe(cara);

  // Every setting has its column, of a kind that holds the default.
  const stored = await users.getPrivacySettings(cara);
  expect(stored.error).toBeNull();
  expect(Object.keys(stored.data!).sort()).toEqual(Object.keys(DEFAULT_PRIVACY).sort());
  const whole = await users.updatePrivacySettings(cara, { ...DEFAULT_PRIVACY });
  expect(whole.error).toBeNull();

  expect(await savePrefs({ text_size: 'xl', quick_reactions: ['🎉'], voice_playback_speed: 1.25 })).toEqual({
    synced: true,
  });
  await loadPrefs();
  // What was saved lies over the defaults; a setting that wasn't touched keeps its default.
  expect(getPrefs()).toEqual({
    ...DEFAULT_PRIVACY,
    text_size: 'xl',
    quick_reactions: ['🎉'],
    voice_playback_speed: 1.25,
  });

  const profile = { username: ' Cara ', display_name: 'Cara C', bio: 'Hi', avatar_url: '', phone: '+49 1' };
  expect((await users.upsertProfile(cara, profile)).error).toBeNull();
  expect((await users.getProfile(cara)).data).toMatchObject({ username: 'cara', bio: 'Hi', phone: '+49 1' });
  expect(
    (
      await users.updateExtendedProfile(cara, {
        occupation: 'Baker',
        interests: ['bread'],
        profile_views_count: 99,
      })
    ).error,
  ).toBeNull();
  // The forged view count of 99 was dropped without an error, while the fields beside it were
  // stored.
  expect(await users.getExtendedProfile(cara)).toMatchObject({
    occupation: 'Baker',
    interests: ['bread'],
    birthday: '1990-05-04',
    profile_views_count: 0,
  });

  const photo = URL.createObjectURL(new Blob(['not really a photo'], { type: 'image/gif' }));
  const { url, error } = await uploadChatMedia(cara, photo, 'image/gif');
  expect(error).toBeNull();
  expect(isOurMedia(url)).toBe(true);
  expect(await (await fetch(url!)).text()).toBe('not really a photo');

  await signOut();
  expect(peekMyUserId()).toBeNull();

  const dan = await join('dan');
  await loadPrefs();
  expect(getPrefs()).toEqual(DEFAULT_PRIVACY);
  // Searches every stored value for cara's id, so a cache that outlives the sign-out is noticed
  // whichever key it uses.
  expect(
    JSON.stringify(
      Array.from({ length: localStorage.length }, (_, i) => localStorage.getItem(localStorage.key(i)!)),
    ),
  ).not.toContain(cara);
  expect(await users.isUsernameAvailable('CARA', dan)).toBe(false);
  expect(await users.isUsernameAvailable('carla', dan)).toBe(true);
  // Others see neither number nor birthday, and can't change anything.
  expect((await users.getProfile(cara)).data).toMatchObject({ display_name: 'Cara C', phone: null });
  expect((await users.getExtendedProfile(cara)).birthday).toBeNull();
  // The answer isn't checked here. The proof comes at the end, when cara's text size is still
  // "xl".
  await users.updatePrivacySettings(cara, { text_size: 'small' });
  expect((await uploadChatMedia(cara, photo, 'image/gif')).error).not.toBeNull();
  await signOut();

  await signIn('cara@example.com', PASSWORD);
  await loadPrefs();
  expect(getPrefs().text_size).toBe('xl');
});
