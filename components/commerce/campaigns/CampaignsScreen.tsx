/*
 * Shows campaigns as a grid under three tabs: published ones, the user's own and those the user
 * has backed. The chosen tab picks the query, the empty state and part of the load key, so
 * switching tabs runs through the same path each time. readTab gets the campaigns, then joins each
 * organizer's name onto its row, and LoadedList draws a CampaignCard per row. The header button
 * and two of the empty states share one action that opens the edit route.
 */
import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { CampaignCard } from '@/components/commerce/campaigns/CampaignCard';
import { layout } from '@/components/commerce/layout';
import { Tabs } from '@/components/ui/display/Tabs';
import { HeaderIcon } from '@/components/ui/IconButton';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { listBackedCampaigns, listMyCampaigns, listPublishedCampaigns } from '@/queries/commerce/campaigns';
import { getUsersByIds } from '@/queries/people/people';

/**
 * `as const` keeps the keys as literals, so Tab is derived from this list and a new entry here
 * makes the compiler ask for its texts in EMPTY.
 */
const TABS = [
  { key: 'discover', label: 'Discover' },
  { key: 'mine', label: 'My campaigns' },
  { key: 'backed', label: 'Backed' },
] as const;
type Tab = (typeof TABS)[number]['key'];

const start = () => router.push('/campaigns/edit');
const START = { action: 'Start a campaign', onAction: start };

const EMPTY: Record<Tab, EmptyWords> = {
  discover: {
    icon: 'heart-circle-outline',
    title: 'No campaigns yet',
    body: 'Start one for a cause, a project or someone who needs help.',
    ...START,
  },
  mine: {
    icon: 'flag-outline',
    title: 'You haven’t started a campaign',
    body: 'Set a goal in coins and share it with your friends.',
    ...START,
  },
  backed: {
    icon: 'gift-outline',
    title: 'You haven’t backed a campaign yet',
    body: 'Campaigns you give coins to show up here.',
  },
};

/**
 * Works in two steps because the organizer ids are known only once the campaigns are there. One
 * batched lookup then serves the whole list.
 */
async function readTab(tab: Tab, me: string) {
  const read = {
    // Wrapped so that the user id passed to `read` below is dropped here, while the other two
    // readers receive it.
    discover: () => listPublishedCampaigns(),
    mine: listMyCampaigns,
    backed: listBackedCampaigns,
  }[tab];
  const campaigns = await read(me);
  const people = await getUsersByIds(campaigns.map((campaign) => campaign.organizer_id));
  return campaigns.map((campaign) => ({
    ...campaign,
    organizer: personName(people[campaign.organizer_id], ''),
  }));
}

export function CampaignsScreen() {
  const me = useMyUserId() ?? '';
  const { width } = useWindowDimensions();
  const [tab, setTab] = useState<Tab>('discover');
  // Tab and user both change what is read, so both are in the key. Without one of them, two
  // different lists would share a key.
  const load = useLoad(['campaigns', tab, me], () => readTab(tab, me));
  // A width of 700 gives 2 columns and 1000 gives 3. The count is also in the list's key, so
  // crossing a threshold mounts a new list instead of changing numColumns on a mounted one.
  const columns = width >= 1000 ? 3 : width >= 680 ? 2 : 1;

  return (
    <Screen width={1200}>
      <Stack.Screen
        options={{ headerRight: () => <HeaderIcon icon="add" label="Start a campaign" onPress={start} /> }}
      />
      <Tabs tabs={TABS} value={tab} onChange={setTab} />
      <LoadedList
        key={`${tab} ${columns}`}
        load={load}
        failure="Could not load campaigns"
        empty={EMPTY[tab]}
        numColumns={columns}
        contentContainerStyle={layout.grid}
        row={(campaign) => <CampaignCard campaign={campaign} organizer={campaign.organizer} />}
      />
    </Screen>
  );
}
