/*
 * Shows one profile's connections under three tabs, one list at a time. The route gives the
 * profile and optionally the first tab; after that the local `shown` state drives everything.
 * Changing the tab makes a new `load`, which reruns the focus effect and fetches that list, and
 * coming back to the screen fetches it again. Each request is marked through `useLatest`, so a
 * slow answer for an earlier tab cannot overwrite the current one.
 */
import { Stack, useFocusEffect, useLocalSearchParams, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { EmptyState } from '@/components/ui/EmptyState';
import { LoadView } from '@/components/ui/LoadView';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { useLatest } from '@/lib/async/latest';
import { type, useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { type FollowList, listFollowPeople } from '@/queries/people/follows';
import type { UserBrief } from '@/queries/people/people';

/**
 * The key order is also the order of the tabs on screen, and `in TABS` is the check for a tab
 * named in the route.
 */
const TABS: Record<FollowList, { label: string; empty: string }> = {
  followers: { label: 'Followers', empty: 'No followers yet.' },
  following: { label: 'Following', empty: 'Not following anyone yet.' },
  likes: { label: 'Likes', empty: 'No likes yet.' },
};

/** Who follows somebody, whom they follow, and who likes their profile. */
export function FollowsScreen() {
  // The type argument is a claim about the address, not a check at run time, which is why `tab` is
  // tested again before use.
  const { id, tab, name } = useLocalSearchParams<{ id: string; tab?: FollowList; name?: string }>();
  const router = useRouter();
  const colors = useSurfaceColors();
  const requests = useLatest();
  // The route's tab counts for the first render only; a later change of the parameter does not
  // switch the list. A missing or unknown tab starts on followers.
  const [shown, setShown] = useState<FollowList>(tab && tab in TABS ? tab : 'followers');
  // Undefined until the first answer, null after a failed one, otherwise the list. An empty array
  // is a success and gets the empty text of its tab.
  const [people, setPeople] = useState<UserBrief[] | null | undefined>();

  // Its identity changes with `id` and `shown`, and the focus effect depends on that to fetch
  // again. The earlier list is not cleared at the start, so it stays up until the answer arrives.
  const load = useCallback(async () => {
    const isLatest = requests.start();
    const found = await listFollowPeople(id, shown).catch(() => null);
    // Say Followers is asked for first and Likes second, but Followers answers last: its
    // `isLatest()` is then false and the Likes list stays. A failure goes through the same check,
    // so an outdated one cannot replace a good list.
    if (isLatest()) setPeople(found);
  }, [id, shown, requests]);
  useFocusEffect(
    useCallback(() => {
      // The braces matter: returning the promise of `load` would hand the effect something that is
      // not a cleanup function.
      load();
    }, [load]),
  );

  return (
    <Screen>
      <Stack.Screen options={{ title: name || 'Connections' }} />
      <View style={[styles.tabs, { borderBottomColor: colors.border }]}>
        {(Object.keys(TABS) as FollowList[]).map((list) => (
          <Pressable
            key={list}
            accessibilityRole="tab"
            aria-selected={list === shown}
            onPress={() => setShown(list)}
            style={[styles.tab, list === shown && { borderBottomColor: colors.accent }]}
          >
            <Text style={[styles.label, { color: list === shown ? colors.accent : colors.muted }]}>
              {TABS[list].label}
            </Text>
          </Pressable>
        ))}
      </View>
      <LoadView value={people} failure="Could not load these people" onRetry={load}>
        {(found) => (
          <FlatList
            data={found}
            keyExtractor={(person) => person.id}
            ListEmptyComponent={
              <EmptyState
                icon={shown === 'likes' ? 'heart-outline' : 'people-outline'}
                title={TABS[shown].empty}
              />
            }
            renderItem={({ item }) => {
              // Computed once, so the row's title and the name given to the avatar agree.
              const title = personName(item);
              return (
                <Row
                  title={title}
                  subtitle={item.username ? `@${item.username}` : undefined}
                  leading={<Avatar url={item.avatar_url} name={title} size={46} />}
                  onPress={() =>
                    router.push({ pathname: '/(app)/user/[id]', params: { id: item.id } } as never)
                  }
                />
              );
            }}
          />
        )}
      </LoadView>
    </Screen>
  );
}

/**
 * Every tab carries the 2-point bottom border, transparent unless chosen, so the labels don't
 * shift when the colour moves to another tab.
 */
const styles = StyleSheet.create({
  tabs: { flexDirection: 'row', borderBottomWidth: StyleSheet.hairlineWidth },
  tab: {
    flex: 1,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderBottomWidth: 2,
    borderBottomColor: 'transparent',
  },
  label: { ...type.body, fontWeight: '600' },
});
