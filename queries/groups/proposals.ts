import { changed, made, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { uuid } from '@/platform/random';
import type { UserBrief } from '@/queries/people/people';

export interface ProposalRow {
  id: string;
  community_id: string;
  proposer_id: string | null;
  title: string;
  body: string | null;
  options: string[];
  status: 'open' | 'closed';
  closes_at: string | null;
  closed_at: string | null;
  created_at: string;
  /** The votes for each option, counted by the backend. */
  counts: number[];
  /** The place of my option; the first is 0. */
  myVote: number | null;
}

export interface ProposalCommentRow {
  id: string;
  user_id: string;
  body: string;
  created_at: string;
  users: UserBrief | null;
}

const PROPOSAL_COLUMNS =
  'id, community_id, proposer_id, title, body, options, status, closes_at, closed_at, created_at, counts, myVote:my_vote';

/** The newest fifty. */
export const listCommunityProposals = (communityId: string): Promise<ProposalRow[]> =>
  unwrap(
    supabase
      .from('governance_tallies')
      .select(PROPOSAL_COLUMNS)
      .eq('community_id', communityId)
      .order('created_at', { ascending: false })
      .limit(50)
      .overrideTypes<ProposalRow[], { merge: false }>(),
  );

export const getProposal = (id: string): Promise<ProposalRow | null> =>
  unwrap(
    supabase.from('governance_tallies').select(PROPOSAL_COLUMNS).eq('id', id).maybeSingle<ProposalRow>(),
  );

export async function createProposal(
  communityId: string,
  me: string,
  proposal: { title: string; body?: string; options: string[]; closesAt?: Date | null },
  id?: string,
) {
  const row = {
    id,
    community_id: communityId,
    proposer_id: me,
    title: proposal.title.trim(),
    body: proposal.body?.trim() || null,
    options: proposal.options.map((option) => option.trim()).filter(Boolean),
    closes_at: proposal.closesAt?.toISOString() ?? null,
  };
  return unwrap(madeRow(id, supabase.from('governance_proposals').insert(row).select('id').single()));
}

export const deleteProposal = (id: string) =>
  changed(supabase.from('governance_proposals').delete().eq('id', id).select('id'));

export const closeProposal = async (id: string) =>
  supabase.rpc('close_governance_proposal', { p_proposal: id });

export async function castVote(proposalId: string, me: string, optionIndex: number) {
  const { error } = await supabase
    .from('governance_votes')
    .insert({ proposal_id: proposalId, user_id: me, option_index: optionIndex });
  return { error: error?.code === '23505' ? { message: 'You’ve already voted on this.' } : error };
}

/** The newest two hundred, oldest first: a comment that was just posted is always among them. */
export async function listComments(proposalId: string): Promise<ProposalCommentRow[]> {
  const newest = await unwrap(
    supabase
      .from('governance_proposal_comments')
      .select('id, user_id, body, created_at, users(id, display_name, username, avatar_url)')
      .eq('proposal_id', proposalId)
      .order('created_at', { ascending: false })
      .limit(200)
      .overrideTypes<ProposalCommentRow[], { merge: false }>(),
  );
  return newest.reverse();
}

export const addComment = (proposalId: string, me: string, text: string, id = uuid()) =>
  made(
    supabase
      .from('governance_proposal_comments')
      .insert({ id, proposal_id: proposalId, user_id: me, body: text.trim() }),
  );

export const deleteComment = (id: string) =>
  changed(supabase.from('governance_proposal_comments').delete().eq('id', id).select('id'));
