/*
 * Reads and writes the pictures people use as reactions, and the list of those each person took
 * over from others. Made reactions live in `custom_reactions`; taking one over adds just a link
 * row in `user_installed_reactions`, so removing it there leaves the picture itself in place. The
 * writes resolve to Supabase's own answer, so callers must look at its `error`.
 */
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** A picture that somebody made a reaction of. */
export interface CustomReaction {
  id: string;
  owner_id: string;
  name: string;
  image_url: string;
  is_animated: boolean;
  is_public: boolean;
  created_at: string;
}

export type ReactionPicture = Pick<CustomReaction, 'id' | 'name' | 'image_url'>;

const COLUMNS = 'id, owner_id, name, image_url, is_animated, is_public, created_at';
/**
 * The ids of an `in` filter travel in the request's address, whose length is limited; 250 ids
 * therefore go out as three requests of 100, 100 and 50.
 */
const IDS_AT_ONCE = 100;

/** Those that I made, the newest first. */
export async function listMyReactions(userId: string): Promise<CustomReaction[]> {
  return unwrap(
    supabase
      .from('custom_reactions')
      .select(COLUMNS)
      .eq('owner_id', userId)
      .order('created_at', { ascending: false }),
  );
}

/** Those that I took over from others. */
export async function listInstalledReactions(userId: string): Promise<CustomReaction[]> {
  const rows = await unwrap(
    supabase
      .from('user_installed_reactions')
      .select(`reaction_id, custom_reactions (${COLUMNS})`)
      .eq('user_id', userId),
  );
  // A link whose reaction did not come along has `null` here; the empty array makes `flatMap` drop
  // it.
  return rows.flatMap(({ custom_reactions: reaction }) => reaction ?? []);
}

/** Whoever made them: reactions of strangers must be drawn, too. */
export async function getReactionPictures(ids: string[]): Promise<ReactionPicture[]> {
  const found: ReactionPicture[] = [];
  for (let from = 0; from < ids.length; from += IDS_AT_ONCE) {
    const { data } = await supabase
      .from('custom_reactions')
      .select('id, name, image_url')
      .in('id', ids.slice(from, from + IDS_AT_ONCE));
    // A batch that could not be read adds nothing, while the others still count. The result can be
    // shorter than `ids` and in another order, so match by `id`, not by position.
    found.push(...(data ?? []));
  }
  return found;
}

export const uploadCustomReaction = async (
  ownerId: string,
  reaction: Pick<CustomReaction, 'name' | 'image_url'> &
    Partial<Pick<CustomReaction, 'is_animated' | 'is_public'>>,
) =>
  supabase
    .from('custom_reactions')
    .insert({
      owner_id: ownerId,
      name: reaction.name.trim(),
      image_url: reaction.image_url,
      is_animated: reaction.is_animated ?? false,
      is_public: reaction.is_public ?? false,
    })
    .select('id')
    .single();

/**
 * A Supabase query is sent once something awaits it; being `async`, this sends it even if the
 * caller ignores the promise.
 */
export const deleteCustomReaction = async (id: string) =>
  supabase.from('custom_reactions').delete().eq('id', id);

/** Saving twice does no harm. */
export const installReaction = async (userId: string, reactionId: string) =>
  supabase
    .from('user_installed_reactions')
    .upsert(
      { user_id: userId, reaction_id: reactionId },
      { onConflict: 'user_id,reaction_id', ignoreDuplicates: true },
    );

export const uninstallReaction = async (userId: string, reactionId: string) =>
  supabase.from('user_installed_reactions').delete().eq('user_id', userId).eq('reaction_id', reactionId);
