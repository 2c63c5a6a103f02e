/*
 * Turns one activity row into an English sentence from the reader's side. Ids are first resolved
 * to words, then all the known sentences are built and the one for the entry's action is picked.
 */
import { personName } from '@/lib/user/personName';
import type { OrgActivityRow } from '@/queries/groups/organizations';
import type { UserBrief } from '@/queries/people/people';

export const asRole = (role?: string) => (role === 'admin' ? 'an admin' : 'a member');

/** What happened in an organisation, as I read it. */
export function activitySentence(
  entry: OrgActivityRow,
  me: string,
  people: Record<string, UserBrief>,
): string {
  // No id gives the 'someone' word and my own id the 'you' word; an id that people doesn't hold
  // reads 'Member'.
  const name = (id: string | null, you: string, someone: string) =>
    !id ? someone : id === me ? you : personName(people[id], 'Member');
  const actor = name(entry.actor_id, 'You', 'Someone');
  // The same person as target, capitalised for sentences that begin with them.
  const subject = name(entry.target, 'You', 'Someone');
  const target = name(entry.target, 'you', 'someone');
  const role = asRole(entry.metadata?.role);
  const sentences: Record<string, string> = {
    created: `${actor} created the organisation`,
    invited: `${actor} invited ${target} as ${role}`,
    joined: `${subject} joined`,
    role_changed:
      entry.metadata?.role === 'owner' ? `${subject} became the owner` : `${actor} made ${target} ${role}`,
    left: `${subject} left`,
    declined: `${subject} declined the invitation`,
    invite_cancelled: `${actor} cancelled the invitation for ${target}`,
    removed: `${actor} removed ${target}`,
  };
  // An unlisted action falls back to its own name: 'logo_changed' by me reads 'You: logo changed'.
  return sentences[entry.action] ?? `${actor}: ${entry.action.replaceAll('_', ' ')}`;
}
