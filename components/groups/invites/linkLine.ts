/*
 * Sums up an invite link in one line of text, taking its state from inviteLinkState and the counts
 * from the row.
 */
import { formatCalendarDate } from '@/lib/time/time';
import { type InviteLinkRow, inviteLinkState } from '@/queries/groups/invites';

/** How a link is doing: who came through it, and when it ends. */
export function linkLine(link: InviteLinkRow, now = Date.now()): string {
  const state = inviteLinkState(link, now);
  if (state === 'revoked') return 'Revoked';
  const { uses, usage_limit: limit, expires_at: end, requires_approval: asks, pending } = link;
  // Parts that are false, null or 0 drop out in the filter, so pending 0 shows nothing. With
  // approval, 4 uses and 2 pending give "4 approved · 2 waiting · Needs approval", and the limit
  // isn't mentioned.
  return [
    asks ? `${uses} approved` : limit === null ? `${uses} joined` : `${uses} of ${limit} used`,
    asks && pending && `${pending} waiting`,
    state === 'expired'
      ? 'Expired'
      : state === 'used_up'
        ? 'Limit reached'
        : end && `Expires ${formatCalendarDate(new Date(end))}`,
    asks && 'Needs approval',
  ]
    .filter(Boolean)
    .join(' · ');
}
