import Ionicons from '@expo/vector-icons/Ionicons';
import { FlashList, type FlashListRef } from '@shopify/flash-list';
import { Stack, useLocalSearchParams } from 'expo-router';
import { useEffect, useMemo, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import {
  columnsFor,
  endOfMonth,
  type SharedRow,
  sharedRows,
  tileSize,
} from '@/components/chat/sharedMedia/sharedMediaRows';
import { Button } from '@/components/ui/Button';
import { Tabs } from '@/components/ui/display/Tabs';
import { EmptyState } from '@/components/ui/EmptyState';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { useBlockScreenshots } from '@/lib/device/useBlockScreenshots';
import { space, type, useTheme } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { getSharedAccess, type SharedAccess, type SharedKind } from '@/queries/chat/sharedMedia';
import { warmLinkPreviews } from '@/queries/message/linkPreviews';
import { MediaTile } from './MediaTile';
import { MonthSheet } from './MonthSheet';
import { FileRow, LinkRow, VoiceRow } from './SharedRows';
import { TABS, useSharedTabs } from './sharedTabs';
import { useItemMenu } from './useItemMenu';

const GAP = 2;
/** Until the chat's rights are read, what others sent counts as protected. */
const UNKNOWN: SharedAccess = { locked: true, type: null, otherUserId: null };

/** What was shared in one chat: photos and videos, files, links and voice messages, by month. */
export function SharedMediaScreen() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  const theme = useTheme();
  const list = useRef<FlashListRef<SharedRow>>(null);
  const [kind, setKind] = useState<SharedKind>('media');
  const [width, setWidth] = useState(0);
  const [choosesMonth, setChoosesMonth] = useState(false);
  const me = useMyUserId()!;
  const access = useLoadOnce(['shared-access', id], () => getSharedAccess(id, me)).data ?? UNKNOWN;
  const { tabs, tab } = useSharedTabs(id, kind, me);
  const menu = useItemMenu({ id, title, kind, access, me });
  useBlockScreenshots(access.locked);

  // Links that have none kept load their own.
  useEffect(() => void warmLinkPreviews().catch(() => {}), []);

  useEffect(() => {
    const { items, loading } = tabs.store.getState()[kind];
    if (!items && !loading) tabs.load(kind);
  }, [tabs, kind]);

  const columns = columnsFor(width);
  const rows = useMemo(() => sharedRows(tab.items ?? [], kind, columns), [tab.items, kind, columns]);
  const months = useMemo(() => rows.flatMap((row, index) => (row.kind === 'month' ? [index] : [])), [rows]);

  const goToMonth = (month: string) => {
    setChoosesMonth(false);
    const index = rows.findIndex((row) => row.kind === 'month' && row.key === month);
    if (index >= 0) list.current?.scrollToIndex({ index, animated: true });
    else tabs.load(kind, endOfMonth(month));
  };

  const renderRow = ({ item: row }: { item: SharedRow }) => {
    if (row.kind === 'month') return <MonthHeader label={row.label} onPress={() => setChoosesMonth(true)} />;
    if (row.kind === 'tiles')
      return (
        <View style={styles.tiles}>
          {row.items.map((item) => (
            <MediaTile
              key={item.id}
              item={item}
              size={tileSize(width, columns, GAP)}
              locked={menu.isLocked(item)}
              onPress={menu.openMedia}
              onLongPress={menu.show}
            />
          ))}
        </View>
      );
    const { item, url } = row;
    const presses = { onLongPress: () => menu.show(item, url) };
    if (url) return <LinkRow item={item} url={url} onPress={() => menu.openUrl(url)} {...presses} />;
    if (kind === 'voice')
      return (
        <VoiceRow
          item={item}
          isMine={item.sender_id === me}
          onShow={() => menu.showInChat(item)}
          {...presses}
        />
      );
    return (
      <FileRow item={item} locked={menu.isLocked(item)} onPress={() => menu.openFile(item)} {...presses} />
    );
  };

  return (
    <Screen>
      <Stack.Screen options={{ title: 'Shared media' }} />
      <Tabs tabs={TABS} value={kind} onChange={setKind} />
      {tab.jumped && (
        <Button
          kind="cancel"
          icon="arrow-up"
          label="Back to newest"
          onPress={() => tabs.load(kind)}
          style={styles.newest}
        />
      )}
      <View style={styles.fill} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
        {width > 0 &&
          (rows.length ? (
            <FlashList
              key={`${kind} ${columns}`}
              ref={list}
              data={rows}
              renderItem={renderRow}
              keyExtractor={(row) => row.key}
              getItemType={(row) => row.kind}
              stickyHeaderIndices={months}
              onEndReached={tab.failed ? undefined : () => tabs.loadMore(kind)}
              onEndReachedThreshold={0.6}
              ListFooterComponent={
                tab.loadingMore ? (
                  <Text style={[styles.more, { color: theme.textMuted }]}>Loading…</Text>
                ) : tab.failed ? (
                  <Button
                    kind="secondary"
                    label="Could not load more. Try again"
                    onPress={() => tabs.loadMore(kind)}
                    style={styles.newest}
                  />
                ) : null
              }
            />
          ) : (
            <Nothing kind={kind} ready={!!tab.items} failed={tab.failed} onRetry={() => tabs.load(kind)} />
          ))}
      </View>
      <MonthSheet
        visible={choosesMonth}
        conversationId={id}
        kind={kind}
        onChoose={goToMonth}
        onClose={() => setChoosesMonth(false)}
      />
    </Screen>
  );
}

function Nothing(props: { kind: SharedKind; ready: boolean; failed: boolean; onRetry: () => void }) {
  const { icon, label, empty } = TABS.find(({ key }) => key === props.kind)!;
  if (!props.ready)
    return (
      <View style={styles.loading}>
        <ZelkoLoader />
      </View>
    );
  return props.failed ? (
    <EmptyState
      icon={icon}
      title="Couldn’t load this"
      body="Check your connection and try again."
      action="Try again"
      onAction={props.onRetry}
    />
  ) : (
    <EmptyState icon={icon} title={`No ${label.toLowerCase()} yet`} body={empty} />
  );
}

function MonthHeader({ label, onPress }: { label: string; onPress: () => void }) {
  const theme = useTheme();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${label}. Jump to another month`}
      onPress={onPress}
      style={[styles.month, { backgroundColor: theme.surface }]}
    >
      <Text style={[styles.monthText, { color: theme.text }]}>{label}</Text>
      <Ionicons name="chevron-down" size={15} color={theme.textMuted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  newest: { margin: space.s },
  tiles: { flexDirection: 'row', gap: GAP, marginBottom: GAP },
  loading: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  more: { ...type.small, textAlign: 'center', padding: space.l },
  month: { flexDirection: 'row', alignItems: 'center', gap: 5, paddingHorizontal: space.l, minHeight: 42 },
  monthText: { ...type.body, fontWeight: '700' },
});
