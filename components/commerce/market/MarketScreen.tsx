/*
 * Shows the market as one list under four tabs, with a search box and category chips above it
 * while browsing. Two loaders stand side by side, and the chosen tab decides which one is enabled
 * and handed to the list: a paged one for browsing, a plain one for the lists that belong to the
 * user. Typed words reach the paged query only once they have settled, and the query's key holds
 * both those words and the category.
 */
import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import { layout } from '@/components/commerce/layout';
import { ListingCard } from '@/components/commerce/market/ListingCard';
import { ChipChoice } from '@/components/ui/Chip';
import { Tabs } from '@/components/ui/display/Tabs';
import { HeaderIcon } from '@/components/ui/IconButton';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { usePages } from '@/components/ui/load/usePages';
import { useSettled } from '@/components/ui/load/useSettled';
import { Screen } from '@/components/ui/Screen';
import { SearchBox } from '@/components/ui/TextField';
import { space } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import {
  LISTINGS_PAGE_SIZE,
  type ListingRow,
  listActiveProducts,
  listCategories,
  listMyListings,
  listMyPurchases,
  listSavedListings,
} from '@/queries/commerce/market';

const TABS = [
  { key: 'browse', label: 'Browse' },
  { key: 'saved', label: 'Saved' },
  { key: 'selling', label: 'Selling' },
  { key: 'bought', label: 'Bought' },
] as const;
/**
 * The union of the keys in TABS. EMPTY is a Record over it, so a tab added to TABS does not
 * compile until it has its own empty words.
 */
type Tab = (typeof TABS)[number]['key'];

const TYPING_PAUSE_MS = 350;

const sell = () => router.push('/market/edit');
/**
 * Spread into two of the empty states below, so their button leads to the same place as the plus
 * in the header.
 */
const SELL = { action: 'Sell something', onAction: sell };

/**
 * Takes the place of the browse words when a search or category is set, because an empty list then
 * says nothing about the whole market.
 */
const NO_MATCH: EmptyWords = {
  icon: 'search-outline',
  title: 'Nothing matches',
  body: 'Try another word or category.',
};
const EMPTY: Record<Tab, EmptyWords> = {
  browse: {
    icon: 'storefront-outline',
    title: 'Nothing for sale yet',
    body: 'Be the first to sell something.',
    ...SELL,
  },
  saved: {
    icon: 'heart-outline',
    title: 'No saved items',
    body: 'Tap the heart on an item to keep it here.',
  },
  selling: {
    icon: 'pricetags-outline',
    title: 'You’re not selling anything',
    body: 'Post photos and a price, and buyers can message you.',
    ...SELL,
  },
  bought: {
    icon: 'bag-handle-outline',
    title: 'No purchases yet',
    body: 'When a seller marks an item as sold to you, it shows up here and you can review it.',
  },
};

/** What was bought twice shows twice, so a listing's id alone can't be its key. */
type Cell = ListingRow & { key?: string };

/**
 * Must not be called for 'browse': the last line serves 'bought' by elimination. The loader below
 * is disabled while browsing, which keeps to that.
 */
async function readTab(tab: Tab, me: string): Promise<Cell[]> {
  if (tab === 'saved') return listSavedListings(me);
  if (tab === 'selling') return listMyListings(me);
  // A purchase holds its listing inside, so it is flattened to be drawn by the same row as the
  // other tabs. Two orders of one listing become two cells with different keys.
  return (await listMyPurchases(me)).map(({ listing, order_id }) => ({ ...listing, key: order_id }));
}

export function MarketScreen() {
  const me = useMyUserId() ?? '';
  const { width } = useWindowDimensions();
  const [tab, setTab] = useState<Tab>('browse');
  const [categoryId, setCategoryId] = useState<string | null>(null);
  const [typed, setTyped] = useState('');
  // Trimmed before it settles, so "bike" and "bike " are the same search and share one query key.
  const search = useSettled(typed.trim(), TYPING_PAUSE_MS);
  const isBrowsing = tab === 'browse';
  // The limits belong to the wider layout: 699 gives 2 columns, 700 gives 3 and 1100 gives 4. The
  // count is also part of the list's key, so crossing a limit mounts a new list.
  const columns = width >= 1100 ? 4 : width >= 700 ? 3 : 2;

  const categories = useLoad(['market categories'], listCategories).data ?? [];
  // A page is asked for by the created_at of the last row already held; with no such row, `before`
  // is undefined and the newest page is meant. Category and search must stay in the key, or rows
  // of one filter would be taken for another's.
  const market = usePages<Cell>(
    ['market', categoryId, search],
    (last) => listActiveProducts({ before: last?.created_at, categoryId, search }),
    LISTINGS_PAGE_SIZE,
    { enabled: isBrowsing },
  );
  // The tab is in the key because one loader serves three different lists, and the user id because
  // each of them is personal.
  const mine = useLoad(['my market', tab, me], () => readTab(tab, me), { enabled: !isBrowsing });

  return (
    <Screen width={1200}>
      <Stack.Screen
        options={{ headerRight: () => <HeaderIcon icon="add" label="Sell something" onPress={sell} /> }}
      />
      <Tabs tabs={TABS} value={tab} onChange={setTab} />
      {isBrowsing && (
        <>
          <SearchBox
            value={typed}
            onChangeText={setTyped}
            placeholder="Search the market"
            maxLength={60}
            style={styles.search}
          />
          <ChipChoice
            scroll
            options={[
              { value: null, label: 'All' },
              ...categories.map(({ id, name }) => ({ value: id, label: name })),
            ]}
            value={categoryId}
            onChange={(id) => setCategoryId(id === categoryId ? null : id)}
          />
        </>
      )}
      <LoadedList
        key={`${tab} ${columns}`}
        load={isBrowsing ? market : mine}
        failure="Could not load the market"
        empty={isBrowsing && (search || categoryId) ? NO_MATCH : EMPTY[tab]}
        numColumns={columns}
        contentContainerStyle={layout.grid}
        row={(listing: Cell) => (
          <ListingCard listing={listing} showStatus={tab === 'selling'} style={layout.cell} />
        )}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  search: { marginHorizontal: space.l, marginTop: space.m },
});
