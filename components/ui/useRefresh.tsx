import { useState } from 'react';
import { RefreshControl } from 'react-native';
import { useTheme } from '@/lib/theme';

/** Pulling a list down loads it again; the spinner stays until that has ended. */
export function useRefresh(load: () => Promise<unknown>) {
  const theme = useTheme();
  const [refreshing, setRefreshing] = useState(false);
  const refresh = () => {
    setRefreshing(true);
    load().finally(() => setRefreshing(false));
  };
  return <RefreshControl refreshing={refreshing} onRefresh={refresh} tintColor={theme.purple} />;
}
