import { containsPattern } from '@/lib/backend/containsPattern';
import { slices } from '@/lib/backend/pages';
import { changed, made, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { UserBrief } from '@/queries/people/people';

/** A group of players. It has nothing to do with the communities of the same name. */
export interface GameDrel {
  id: string;
  name: string;
  tag: string | null;
  description: string | null;
  founder_id: string;
  game_id: string | null;
  created_at: string;
  game: { id: string; name: string } | null;
  member_count: number;
}

export interface DrelMember {
  drel_id: string;
  user_id: string;
  role: string;
  joined_at: string;
  /** `null` for somebody who hides from me. */
  user: UserBrief | null;
}

const drels = () =>
  supabase
    .from('game_drels')
    .select(
      'id, name, tag, description, founder_id, game_id, created_at, game:games (id, name), drel_members (count)',
    );

const toDrel = ({
  drel_members,
  ...drel
}: Omit<GameDrel, 'member_count'> & { drel_members: { count: number }[] }): GameDrel => ({
  ...drel,
  member_count: drel_members[0]?.count ?? 0,
});

/** By name. */
export async function listMyDrels(userId: string): Promise<GameDrel[]> {
  const memberships = await unwrap(supabase.from('drel_members').select('drel_id').eq('user_id', userId));
  const ids = memberships.map(({ drel_id }) => drel_id);
  const found = await Promise.all(slices(ids).map((some) => unwrap(drels().in('id', some))));
  return found
    .flat()
    .map(toDrel)
    .sort((a, b) => a.name.localeCompare(b.name));
}

/** The newest whose name or tag holds the text. */
export async function listDrels(query = '', limit = 40): Promise<GameDrel[]> {
  const pattern = containsPattern(query.trim());
  const newest = (column: 'name' | 'tag') =>
    unwrap(drels().ilike(column, pattern).order('created_at', { ascending: false }).limit(limit));
  // Two reads: inside an either-or filter, commas, brackets and quotes would have a meaning of their own.
  const found = await Promise.all([newest('name'), query.trim() ? newest('tag') : []]);
  return [...new Map(found.flat().map((row) => [row.id, toDrel(row)])).values()]
    .sort((a, b) => (a.created_at < b.created_at ? 1 : -1))
    .slice(0, limit);
}

export async function getDrel(id: string): Promise<GameDrel | null> {
  const row = await unwrap(drels().eq('id', id).maybeSingle());
  return row && toDrel(row);
}

/** The backend makes the founder its leader. */
export const createDrel = (
  founderId: string,
  drel: { name: string; tag: string; description: string; gameId: string | null },
  id?: string,
) =>
  madeRow(
    id,
    supabase
      .from('game_drels')
      .insert({
        id,
        name: drel.name.trim(),
        tag: drel.tag.trim().toUpperCase() || null,
        description: drel.description.trim() || null,
        game_id: drel.gameId,
        founder_id: founderId,
      })
      .select('id')
      .single(),
  );

export const deleteDrel = (id: string) =>
  changed(supabase.from('game_drels').delete().eq('id', id).select('id'));

export const listDrelMembers = (drelId: string): Promise<DrelMember[]> =>
  unwrap(
    supabase
      .from('drel_members')
      .select('drel_id, user_id, role, joined_at, user:users (id, display_name, username, avatar_url)')
      .eq('drel_id', drelId)
      .order('joined_at'),
  );

/** Being in it already, from another device or an earlier try, is no failure. */
export const joinDrel = (drelId: string, userId: string) =>
  made(supabase.from('drel_members').insert({ drel_id: drelId, user_id: userId }));

export const removeDrelMember = (drelId: string, userId: string) =>
  changed(
    supabase.from('drel_members').delete().eq('drel_id', drelId).eq('user_id', userId).select('user_id'),
  );
