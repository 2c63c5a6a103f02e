/*
 * Adds a commerce section to a profile: a card that leads to the creator page, and a sideways
 * strip of listings for sale. The two come from separate loads and appear independently, each as
 * soon as it has something to show. Whose profile it is changes the wording of the card, not what
 * is loaded.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { router } from 'expo-router';
import { ScrollView, StyleSheet } from 'react-native';
import { tierSummary } from '@/components/commerce/creators/tiers';
import { ListingCard } from '@/components/commerce/market/ListingCard';
import { openCreator } from '@/components/commerce/navigate';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { useLoad } from '@/components/ui/load/useLoad';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { listTiers } from '@/queries/commerce/creators';
import { listSellerActive } from '@/queries/commerce/market';

/** On a profile: the person's creator page and what they sell. Nothing where there is neither, or no answer. */
export function ProfileCommerce({ userId, isYou }: { userId: string; isYou: boolean }) {
  const colors = useSurfaceColors();
  // Falling back to an empty list makes loading, failure and "has none" look the same, so a
  // profile never shows an error or a spinner for this section. The user id in each key keeps one
  // profile's answer from standing in for another's.
  const tiers = useLoad(['open tiers', userId], () => listTiers(userId)).data ?? [];
  const listings = useLoad(['for sale', userId], () => listSellerActive(userId)).data ?? [];
  // This return must stay below the hooks, as React needs them called in the same order on each
  // render. Without it an empty column would remain, which could still take up a gap in the
  // profile's layout.
  if (!tiers.length && !listings.length) return null;

  return (
    <Column gap="s">
      {tiers.length > 0 && (
        <Card row onPress={() => openCreator(userId)}>
          <Ionicons name="star" size={22} color={colors.star} />
          <Column gap="xs" grow>
            <Words kind="title">{isYou ? 'Your creator page' : 'Creator page'}</Words>
            <Words kind="muted">{tierSummary(tiers)}</Words>
          </Column>
          <Pill label={isYou ? 'View' : 'Subscribe'} />
        </Card>
      )}
      {listings.length > 0 && (
        <>
          <SectionLabel
            style={styles.heading}
            right={<Button small kind="link" label="Market" onPress={() => router.push('/market')} />}
          >
            For sale
          </SectionLabel>
          <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.strip}>
            {listings.map((listing) => (
              <ListingCard key={listing.id} listing={listing} style={styles.card} />
            ))}
          </ScrollView>
        </>
      )}
    </Column>
  );
}

/**
 * The strip scrolls sideways, so the cards need a fixed width.
 */
const styles = StyleSheet.create({
  heading: { marginTop: 0, marginBottom: 0 },
  strip: { gap: space.s },
  card: { width: 140 },
});
