/*
 * Hands a person's picture and name to the avatar; undefined is accepted for someone not loaded.
 */
import { Avatar } from '@/components/ui/Avatar';
import { personName } from '@/lib/user/personName';
import type { UserBrief } from '@/queries/people/people';

export function Face({ person, size }: { person: UserBrief | undefined; size: number }) {
  return <Avatar url={person?.avatar_url} name={personName(person)} size={size} />;
}
