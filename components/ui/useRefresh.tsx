import { useState } from 'react';
import { RefreshControl } from 'react-native';
import { useTheme } from '@/lib/look/theme';

/** Pulling a list down loads it again; the spinner stays until that has ended. `top` keeps it clear of a bar. */
export function useRefresh(load: () => Promise<unknown>, top = 0) {
  const theme = useTheme();
  const [refreshing, setRefreshing] = useState(false);
  const refresh = () => {
    setRefreshing(true);
    load().finally(() => setRefreshing(false));
  };
  return (
    <RefreshControl
      refreshing={refreshing}
      onRefresh={refresh}
      progressViewOffset={top}
      colors={[theme.purple]}
      tintColor={theme.purple}
    />
  );
}
