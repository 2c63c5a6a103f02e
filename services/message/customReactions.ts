import { useEffect, useSyncExternalStore } from 'react';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { getPrefs } from '@/lib/settings/prefs';
import { recentCache } from '@/lib/user/recentCache';
import { onUserChange } from '@/lib/user/userStore';
import { pickMedia } from '@/platform/mediaPicker';
import {
  type CustomReaction,
  deleteCustomReaction,
  getReactionPictures,
  installReaction,
  listInstalledReactions,
  listMyReactions,
  type ReactionPicture,
  uninstallReaction,
  uploadCustomReaction,
} from '@/queries/message/customReactions';
import { uploadChatMedia } from '@/queries/upload';

// A picture as a reaction travels as "custom:" and its id. Whoever draws it looks the picture up here.

export const CUSTOM_PREFIX = 'custom:';
const LONGEST_NAME = 100;
const GATHER_MS = 60;
const IS_ID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

export const isCustomReaction = (value: string): boolean => value.startsWith(CUSTOM_PREFIX);
const customReactionId = (value: string): string => value.slice(CUSTOM_PREFIX.length);
/** A reaction in words, for those who hear the screen. */
export const spokenReaction = (value: string): string =>
  isCustomReaction(value) ? (peekGlyph(customReactionId(value))?.name ?? '✨') : value;
export const customReactionsOn = (): boolean => getPrefs().custom_reactions_enabled !== false;

// ---------------------------------------------------------------------------------------------- pictures by id

const pictures = recentCache<ReactionPicture, ReactionPicture>({
  key: 'zelko:customReactions:v1',
  most: 300,
  store: (_id, picture) => picture,
  revive: (picture) => (typeof picture?.id === 'string' ? [picture.id, picture] : null),
});
const listeners = new Set<() => void>();
const wanted = new Set<string>();
let timer: ReturnType<typeof setTimeout> | undefined;

const tell = () => {
  for (const listener of [...listeners]) listener();
};
onUserChange(() => {
  wanted.clear();
  clearTimeout(timer);
  timer = undefined;
  tell();
});

function rememberGlyphs(rows: readonly ReactionPicture[]): void {
  for (const { id, name, image_url } of rows) pictures.set(id, { id, name, image_url });
  if (rows.length) tell();
}

export const peekGlyph = (id: string): ReactionPicture | null => pictures.get(id) ?? null;

/** All that a chat shows at once is asked for in one request. */
export async function lookUpGlyph(id: string): Promise<void> {
  // Anybody may write anything behind the prefix, and one wrong id would spoil the request for all.
  if (!IS_ID.test(id)) return;
  await pictures.warm();
  if (pictures.has(id)) return tell();
  wanted.add(id);
  timer ??= setTimeout(fetchWanted, GATHER_MS);
}

async function fetchWanted() {
  timer = undefined;
  const ids = [...wanted].filter((id) => !pictures.has(id));
  wanted.clear();
  if (ids.length) rememberGlyphs(await getReactionPictures(ids).catch(() => []));
}

/** The picture of a custom reaction; `null` while it isn't known, and for an emoji. */
export function useCustomGlyph(value: string): ReactionPicture | null {
  const id = isCustomReaction(value) ? customReactionId(value) : null;
  const read = () => (id ? peekGlyph(id) : null);
  const picture = useSyncExternalStore(subscribe, read, read);
  useEffect(() => {
    if (id && !pictures.has(id)) lookUpGlyph(id);
  }, [id]);
  return picture;
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

// ---------------------------------------------------------------------------------------------- my reactions

/** Everything I may react with: my own first, then what I took over from others. */
export async function listUsableReactions(userId: string): Promise<CustomReaction[]> {
  const [own, installed] = await Promise.all([listMyReactions(userId), listInstalledReactions(userId)]);
  const taken = new Set(own.map(({ id }) => id));
  const usable = [...own, ...installed.filter(({ id }) => !taken.has(id))];
  rememberGlyphs(usable);
  return usable;
}

/** Makes a reaction of a local picture and gives its id. Throws when that fails. */
export async function createCustomReaction(
  userId: string,
  uri: string,
  mimeType: string,
  name: string,
): Promise<string> {
  const { url, error: uploadError } = await uploadChatMedia(userId, uri, mimeType);
  if (!url) throw uploadError ?? new Error('Upload failed');
  const called = name.trim().slice(0, LONGEST_NAME) || 'Reaction';
  const { data, error } = await uploadCustomReaction(userId, {
    name: called,
    image_url: url,
    is_public: true,
  });
  if (error || !data) throw error ?? new Error('Could not save');
  rememberGlyphs([{ id: data.id, name: called, image_url: url }]);
  return data.id;
}

/** Asks for a photo and makes a reaction of it. `null` when there is none in the end; what failed was told. */
export async function addReactionFromPhoto(userId: string): Promise<string | null> {
  const [photo] = await pickMedia({ aspect: [1, 1], quality: 0.6 }).catch(() => []);
  if (!photo) return null;
  const name = photo.fileName?.replace(/\.[A-Za-z0-9]+$/, '') || 'Custom reaction';
  try {
    return await createCustomReaction(userId, photo.uri, photo.mimeType, name);
  } catch (error) {
    showAlert('Could not add it', friendlyError((error as Error).message));
    return null;
  }
}

/** Deletes my own, or lets go of somebody else's. Messages that carry it keep it. */
export const removeCustomReaction = (userId: string, reaction: Pick<CustomReaction, 'id' | 'owner_id'>) =>
  reaction.owner_id === userId ? deleteCustomReaction(reaction.id) : uninstallReaction(userId, reaction.id);

/** Takes over the reaction that somebody used; nothing for an emoji. */
export async function saveOthersReaction(userId: string, value: string) {
  return isCustomReaction(value) ? installReaction(userId, customReactionId(value)) : undefined;
}
