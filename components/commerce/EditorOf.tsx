/*
 * Loads the thing to be edited and hands it to the form given as `children`, or explains and
 * leaves when there is nothing to edit.
 */
import type { Href } from 'expo-router';
import { type ReactNode, useEffect } from 'react';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { showAlert } from '@/lib/feedback/alerts';
import { leave } from '@/lib/navigation/leave';

/** Reads what an editor is to change. Without it (`read` gives `null`) the person is told so and sent back. */
export function EditorOf<T>(props: {
  what: 'item' | 'campaign';
  read: () => Promise<T | null>;
  home: Href;
  children: (thing: NonNullable<T>) => ReactNode;
}) {
  const { what, read, home, children } = props;
  const load = useLoadOnce([what], read);
  // The strict `null` matters: data that is still undefined, as before an answer, is no refusal.
  const isRefused = load.data === null || load.isMalformed;

  // Runs again when `home` changes, so pass a string or a stable object; a fresh object on each
  // render would repeat the alert.
  useEffect(() => {
    if (!isRefused) return;
    showAlert(`Can’t edit this ${what}`, 'It was removed, or it isn’t yours.');
    leave(home);
  }, [isRefused, what, home]);

  return (
    <Screen scroll>
      <Loaded<T | null> load={load} failure="Could not load">
        {children}
      </Loaded>
    </Screen>
  );
}
