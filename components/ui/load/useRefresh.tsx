import { useState } from 'react';
import { toast } from '@/components/ui/Toast';
import { isOnline } from '@/lib/backend/connectivity';
import { NO_INTERNET } from '@/lib/backend/friendlyError';
import { useTheme } from '@/lib/look/theme';
import { RefreshControl } from '@/platform/refresh';

/**
 * The `refreshControl` of a list: pulling it down loads it again, and the spinner stays until that has ended.
 * `reload` answers `false` when it failed. `top` keeps the spinner clear of a bar.
 */
export function useRefresh(reload: () => Promise<unknown>, top = 0) {
  const theme = useTheme();
  const [refreshing, setRefreshing] = useState(false);
  async function refresh() {
    setRefreshing(true);
    const worked = await reload().finally(() => setRefreshing(false));
    if (worked === false) toast(isOnline() ? 'Could not refresh' : NO_INTERNET, 'error');
  }
  return (
    <RefreshControl
      refreshing={refreshing}
      onRefresh={refresh}
      progressViewOffset={top}
      colors={[theme.purple]}
      tintColor={theme.purple}
      progressBackgroundColor={theme.surfaceMuted}
    />
  );
}
