import { EmptyState } from '@/components/ui/EmptyState';
import { Waiting } from '@/components/ui/load/Loaded';
import type { usePeopleSearch } from '@/components/ui/pickers/usePeopleSearch';

/** Why a search for people shows nobody: too little is typed, it failed, or there is no such person. */
export function NoPeople({ of, nobody }: { of: ReturnType<typeof usePeopleSearch>; nobody: string }) {
  if (!of.isSearch) {
    return (
      <EmptyState
        icon="person-add-outline"
        title="Who are you looking for?"
        body="Type at least 2 letters of a name or username."
      />
    );
  }
  if (!of.foundNobody) return null;
  if (of.found.error) return <Waiting load={of.found} failure="Could not search" />;
  return <EmptyState icon="search-outline" title={nobody} />;
}
