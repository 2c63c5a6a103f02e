import { useWrite } from '@/components/ui/load/useWrite';

/** `useWrite` for a form that tells its refusals by itself, beside its fields. */
export function useBusy(): [boolean, (work: () => Promise<void>) => Promise<void>] {
  const { write, busy } = useWrite();
  return [busy, async (work) => void (await write('Error', work))];
}
