/*
 * Handles invitations to play a game, from sending to answering or cancelling. Both lists come
 * from one query that differs only in the column matched against the user, and they hold pending
 * invitations only, so an answered one leaves both. Answering goes through a database function,
 * while sending and cancelling write to the table directly.
 */
import { changed, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { UserBrief } from '@/queries/people/people';

export interface GameInvite {
  id: string;
  from_user: string;
  to_user: string;
  message: string | null;
  created_at: string;
  game: { id: string; name: string } | null;
  sender: UserBrief | null;
  recipient: UserBrief | null;
}

const PERSON = 'id, display_name, username, avatar_url';

/**
 * `side` names the column to match. The table points to `users` twice, so each embedded person has
 * to name its foreign key, or the backend couldn't tell sender from recipient.
 */
const listPending = (side: 'to_user' | 'from_user', userId: string): Promise<GameInvite[]> =>
  unwrap(
    supabase
      .from('game_invites')
      .select(
        `id, from_user, to_user, message, created_at, game:games (id, name), sender:users!game_invites_from_user_fkey (${PERSON}), recipient:users!game_invites_to_user_fkey (${PERSON})`,
      )
      .eq(side, userId)
      .eq('status', 'pending')
      .order('created_at', { ascending: false }),
  );

export const listIncomingInvites = (userId: string) => listPending('to_user', userId);

export const listSentInvites = (userId: string) => listPending('from_user', userId);

export const createGameInvite = (fromUser: string, toUser: string, gameId: string, message: string) =>
  supabase.from('game_invites').insert({ from_user: fromUser, to_user: toUser, game_id: gameId, message });

export const respondToInvite = (inviteId: string, accept: boolean) =>
  supabase.rpc('respond_game_invite', { p_invite: inviteId, p_accept: accept });

export const cancelInvite = (id: string) =>
  changed(supabase.from('game_invites').delete().eq('id', id).select('id'));
