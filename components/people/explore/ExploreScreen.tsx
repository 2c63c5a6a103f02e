/*
 * Puts together the page for discovering people, channels, communities and events. Five loads feed
 * its sections, and two of them depend on the user's preferences. The page holds back all sections
 * until none of these loads is still on its first reading, then shows them together. A load that
 * failed no longer holds up the others and is left to its own section. People nearby are not among
 * the five, so that section never delays the page.
 */
import { router, Stack } from 'expo-router';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SponsoredAdCard } from '@/components/commerce/ads/SponsoredAdCard';
import { BoostedPill } from '@/components/commerce/boosts/BoostedPill';
import { openPerson } from '@/components/people/profile/personLinks';
import { ring, StripItem } from '@/components/people/profile/Strip';
import { Avatar } from '@/components/ui/Avatar';
import { Column } from '@/components/ui/display/layout';
import { Waiting } from '@/components/ui/load/Loaded';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { space, theme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { personName } from '@/lib/user/personName';
import { listLiveAds } from '@/queries/commerce/ads';
import { listActiveBoosts } from '@/queries/commerce/boosts';
import { getForYou, getPeopleYouMayKnow, getTrending } from '@/queries/people/discovery';
import { getUsersByIds, listUsers, type UserBrief } from '@/queries/people/people';
import { forYouLine, trendingLine } from './exploreLines';
import { PeopleNearbySection } from './PeopleNearbySection';
import { EmptyLine, ItemCard, Rail, SectionFailure, SectionHeader, SuggestionCard } from './rails';

/**
 * Boosts carry only user ids, so the people are fetched in a second step. At most 40 boosts are
 * asked for.
 */
const getFeatured = async () => listUsers((await listActiveBoosts(40)).map(({ user_id }) => user_id));

/**
 * Joins ads with their owners, since an ad has just the owner's id. The owners are fetched in one
 * call for all ads instead of one by one.
 */
async function getSponsored() {
  const ads = await listLiveAds(30);
  const owners = await getUsersByIds(ads.map(({ owner_id }) => owner_id));
  // An owner who wasn't found becomes null and the ad stays in the list, in the order it came.
  return ads.map((ad) => ({ ad, owner: owners[ad.owner_id] ?? null }));
}

/** People, channels, communities and events that I don't know yet. */
export function ExploreScreen() {
  // The first two decide whether a section is loaded and shown at all. The third changes only the
  // hint under "FOR YOU" here.
  const {
    show_for_you_feed: showsForYou,
    show_trending: showsTrending,
    personalize_with_history,
  } = usePrefs();
  // The five loads share "explore" as the first part of their key, which is what the refresh below
  // names. A new section needs the same start to be reloaded along with them.
  const featured = useLoad(['explore', 'featured'], getFeatured);
  // Switched off, the feed is neither requested nor drawn; the same preference guards its section
  // below.
  const forYou = useLoad(['explore', 'for-you'], getForYou, { enabled: showsForYou });
  const trending = useLoad(['explore', 'trending'], getTrending, { enabled: showsTrending });
  // Suggestions have no preference of their own and are requested on every visit, like the
  // featured people and the ads.
  const suggestions = useLoad(['explore', 'people'], getPeopleYouMayKnow);
  const sponsored = useLoad(['explore', 'sponsored'], getSponsored);
  // Pulling down doesn't bring back the waiting state for sections that have data, because only a
  // load without data or error is waited for.
  const refresh = useRefresh(() => reloadAll(['explore']));
  // The sections come together, so that none pushes another down.
  const awaited = [featured, forYou, trending, suggestions, sponsored].find(
    (load) => load.isReading && !load.data && !load.error,
  );

  // The boost row stands outside the waiting part, so it can be used at once. In the sponsored
  // section, missing data and an empty list differ: without data the failure takes the place of
  // the cards, while an empty list draws no cards and gets its own line.
  return (
    <Screen>
      <Stack.Screen options={{ title: 'Explore' }} />
      <ScrollView refreshControl={refresh} contentContainerStyle={styles.page}>
        <Section>
          <Row
            icon="rocket"
            iconColor={theme.teal}
            title="Boost my profile"
            subtitle="Get featured here"
            onPress={() => router.push('/(app)/boost')}
          />
        </Section>
        {awaited ? (
          <Waiting load={awaited} failure="Could not load Explore" />
        ) : (
          <>
            <SectionHeader title="FEATURED PEOPLE" />
            <Rail
              load={featured}
              empty="No boosted profiles right now — boost yours to be the first."
              card={(person) => <FeaturedPerson key={person.id} person={person} />}
            />
            {showsForYou && (
              <>
                <SectionHeader
                  title="FOR YOU"
                  hint={personalize_with_history ? 'Your interests + what you joined' : 'Your interests'}
                />
                <Rail
                  load={forYou}
                  empty="Nothing to suggest yet. Public channels, communities and events will show up here as they appear."
                  card={(item) => <ItemCard key={item.id} item={item} line={forYouLine(item)} />}
                />
              </>
            )}
            {showsTrending && (
              <>
                <SectionHeader title="TRENDING" hint="Last 3 days" />
                <Rail
                  load={trending}
                  empty="Nothing's trending yet. Public channels, communities and events with lots of new joins and posts show up here."
                  card={(item) => <ItemCard key={item.id} item={item} line={trendingLine(item)} />}
                />
              </>
            )}
            <SectionHeader title="PEOPLE YOU MAY KNOW" />
            <Rail
              load={suggestions}
              empty="No suggestions yet. Join groups or find your contacts to see people you may know."
              card={(person) => <SuggestionCard key={person.id} person={person} />}
            />
            <SectionHeader title="PEOPLE NEARBY" />
            <PeopleNearbySection />
            <SectionHeader title="SPONSORED" />
            <Column>
              {sponsored.data?.map((card) => <SponsoredAdCard key={card.ad.id} {...card} />) ?? (
                <SectionFailure load={sponsored} />
              )}
              {sponsored.data?.length === 0 && <EmptyLine text="No ads right now. Yours could be here." />}
            </Column>
          </>
        )}
      </ScrollView>
    </Screen>
  );
}

/**
 * A person in the featured rail, with a coloured ring around the picture and a pill below. A tap
 * opens the profile.
 */
function FeaturedPerson({ person }: { person: UserBrief }) {
  // Serves the picture, the caption and the label; the label adds "boosted", which the caption
  // leaves to the pill.
  const name = personName(person);
  return (
    <StripItem
      picture={
        <View style={ring(theme.teal)}>
          <Avatar url={person.avatar_url} name={name} size={64} />
        </View>
      }
      name={name}
      label={`${name}, boosted`}
      onPress={() => openPerson(person.id)}
    >
      <BoostedPill />
    </StripItem>
  );
}

/**
 * The wide space at the bottom keeps the last ad clear of the edge when scrolled to the end.
 */
const styles = StyleSheet.create({ page: { paddingHorizontal: space.l, paddingBottom: space.xxl } });
