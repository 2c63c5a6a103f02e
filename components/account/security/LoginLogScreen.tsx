import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { FlatList, Text } from 'react-native';
import { EmptyState } from '@/components/ui/EmptyState';
import { LoadView } from '@/components/ui/LoadView';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { useLatest } from '@/lib/async/latest';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { myUserId } from '@/lib/user/session';
import { LOGIN_LOG_PAGE_SIZE, type LoginLogRow, listLoginLog } from '@/queries/account/loginLog';

export function LoginLogScreen() {
  const colors = useSurfaceColors();
  const [rows, setRows] = useState<LoginLogRow[] | null>();
  const [loadingMore, setLoadingMore] = useState(false);
  const hasMore = useRef(true);
  const loads = useLatest();

  const load = useCallback(async () => {
    const isLatest = loads.start();
    const me = await myUserId();
    const { data } = me ? await listLoginLog(me) : { data: null };
    if (!isLatest()) return;
    hasMore.current = data?.length === LOGIN_LOG_PAGE_SIZE;
    setLoadingMore(false);
    // What was read before is better than nothing.
    setRows((before) => data ?? before ?? null);
  }, [loads]);
  useFocusEffect(useCallback(() => void load(), [load]));

  const loadMore = async () => {
    const last = rows?.at(-1);
    if (!last || loadingMore || !hasMore.current) return;
    const isLatest = loads.start();
    setLoadingMore(true);
    const { data } = await listLoginLog(last.user_id, { before: last.occurred_at });
    if (!isLatest()) return;
    hasMore.current = data?.length === LOGIN_LOG_PAGE_SIZE;
    setLoadingMore(false);
    if (data) setRows([...rows!, ...data]);
  };

  return (
    <Screen>
      <LoadView value={rows} failure="Could not load your login activity" onRetry={load}>
        {(shown) => (
          <FlatList
            data={shown}
            keyExtractor={({ id }) => id}
            renderItem={({ item }) => <LoginRow row={item} />}
            onEndReached={loadMore}
            onEndReachedThreshold={0.5}
            contentContainerStyle={{ flexGrow: 1, paddingVertical: space.s }}
            ListEmptyComponent={<EmptyState icon="time-outline" title="No login activity yet" />}
            ListFooterComponent={
              loadingMore ? (
                <Text style={[type.small, { color: colors.muted, textAlign: 'center', padding: space.l }]}>
                  Loading…
                </Text>
              ) : undefined
            }
          />
        )}
      </LoadView>
    </Screen>
  );
}

const LoginRow = ({ row }: { row: LoginLogRow }) => (
  <Row
    icon={row.platform === 'web' ? 'desktop-outline' : 'phone-portrait-outline'}
    title={row.device_label || 'Device'}
    subtitle={[formatInboxTime(row.occurred_at), row.app_version && `v${row.app_version}`]
      .filter(Boolean)
      .join(' · ')}
  />
);
