/*
 * Lists the people connected to one profile under three tabs. The route gives the profile's id and
 * perhaps a first tab and a name; from then on the chosen tab lives in state. That tab picks both
 * the list to load and the words for an empty one, while a second load finds out whether the
 * profile exists at all.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { PersonLink } from '@/components/people/profile/personLinks';
import { Tabs } from '@/components/ui/display/Tabs';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { UnlessMissing } from '@/components/ui/load/UnlessMissing';
import { useLoad } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { type FollowList, listFollowPeople } from '@/queries/people/follows';
import { listUsers } from '@/queries/people/people';

/**
 * These keys go to listFollowPeople as they are and also index EMPTY, so a new tab needs an entry
 * there too.
 */
const TABS = [
  { key: 'followers', label: 'Followers' },
  { key: 'following', label: 'Following' },
  { key: 'likes', label: 'Likes' },
] as const;

const EMPTY = {
  followers: { icon: 'people-outline', title: 'No followers yet.' },
  following: { icon: 'people-outline', title: 'Not following anyone yet.' },
  likes: { icon: 'heart-outline', title: 'No likes yet.' },
} as const;

/** Who follows somebody, whom they follow, and who likes their profile. */
export function FollowsScreen() {
  const { id, tab, name } = useLocalSearchParams<{ id: string; tab?: string; name?: string }>();
  // The tab in the route can be any text, so it counts only if it matches a key; "friends" would
  // open "followers". It is read once, as the starting value.
  const [shown, setShown] = useState<FollowList>(TABS.find(({ key }) => key === tab)?.key ?? 'followers');
  // With the tab in the key, the lists are kept apart and a switch asks for the other one.
  const people = useLoad(['follows', id, shown], () => listFollowPeople(id, shown));
  // An empty list of followers can't tell a missing person from an unpopular one, so the profile
  // itself is looked up: no user for the id means nobody is there.
  const isThere = useLoad(['person-is-there', id], async () => (await listUsers([id])).length > 0);
  return (
    <UnlessMissing load={isThere}>
      <Screen>
        <Stack.Screen options={{ title: name || 'Connections' }} />
        <Tabs tabs={TABS} value={shown} onChange={setShown} />
        <LoadedList
          load={people}
          failure="Could not load these people"
          empty={EMPTY[shown]}
          row={(person) => <PersonLink id={person.id} person={person} />}
        />
      </Screen>
    </UnlessMissing>
  );
}
