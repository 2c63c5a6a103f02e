import { useLoad } from '@/components/ui/load/useLoad';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { getUsersByIds, type UserBrief } from '@/queries/people/people';

/** Pictures and names for ids that a screen shows. Until they are there, and for who is gone, `otherwise` stands in. */
export function usePeople(ids: readonly (string | null | undefined)[], otherwise = 'Member') {
  const me = useMyUserId();
  const wanted = [...new Set(ids.flatMap((id) => id ?? []))].sort();
  const { data: people } = useLoad(['people', wanted], () => getUsersByIds(wanted), { keepShown: true });
  const get = (id: string | null): UserBrief | undefined => (id ? people?.[id] : undefined);
  return { get, nameOf: (id: string | null) => (id === me ? 'You' : personName(get(id), otherwise)) };
}

export type People = ReturnType<typeof usePeople>;
