import { formatCalendarDate, formatClock, formatInboxTime } from '@/lib/time/time';
import type { ProposalRow } from '@/queries/groups/proposals';

type Timing = Pick<ProposalRow, 'status' | 'closes_at'>;

export const isVotingOpen = ({ status, closes_at }: Timing, now = Date.now()): boolean =>
  status === 'open' && (!closes_at || Date.parse(closes_at) > now);

export const voteCount = ({ counts }: Pick<ProposalRow, 'counts'>): number =>
  counts.reduce((sum, count) => sum + count, 0);

/** Each option's share in whole percent, and whether it won: nothing has while voting goes on, or without votes. */
export function resultsOf(proposal: Timing & Pick<ProposalRow, 'counts'>, now = Date.now()) {
  const total = voteCount(proposal);
  const top = Math.max(1, ...proposal.counts);
  const isOver = !isVotingOpen(proposal, now);
  return proposal.counts.map((count) => ({
    count,
    share: total ? Math.round((count * 100) / total) : 0,
    won: isOver && count === top,
  }));
}

export function statusText(proposal: ProposalRow): string {
  if (proposal.status !== 'open')
    return `Closed ${formatInboxTime(proposal.closed_at ?? proposal.created_at)}`;
  if (!isVotingOpen(proposal)) return 'Voting ended';
  if (!proposal.closes_at) return 'Voting open';
  const end = new Date(proposal.closes_at);
  return `Voting open until ${formatCalendarDate(end, false)}, ${formatClock(end)}`;
}

/** Why these can't be voted on, as a dialog's title and message; `null` when they can. */
export function faultOfOptions(typed: string[]): [title: string, message: string] | null {
  const options = typed.map((option) => option.trim().toLowerCase()).filter(Boolean);
  if (options.length < 2) return ['Add options', 'A proposal needs at least two options to vote on.'];
  if (new Set(options).size < options.length) return ['Options repeat', 'Each option needs to be different.'];
  return null;
}
