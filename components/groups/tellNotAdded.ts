import { showAlert } from '@/lib/feedback/alerts';

/** Says how many of the chosen people were left out of a group, if any were. */
export function tellNotAdded(count: number): void {
  if (!count) return;
  const people = count === 1 ? 'person doesn’t' : 'people don’t';
  showAlert('Some not added', `${count} ${people} allow being added to groups by you.`);
}
