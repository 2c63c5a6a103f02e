/*
 * Draws a listing as one pressable card with a square cover, the price, up to two lines of title
 * and, if there is one, the location. The result of `listingBadge` picks the tag in the corner of
 * the cover. The sold tag is shown to everybody, the hidden tag only where the caller asks for it.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { layout } from '@/components/commerce/layout';
import { formatPrice, listingBadge } from '@/components/commerce/market/listings';
import { openListing } from '@/components/commerce/navigate';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { Picture } from '@/components/ui/pictures/Picture';
import { useSurfaceColors } from '@/lib/look/theme';
import type { ListingRow } from '@/queries/commerce/market';

/** A listing in a grid or a strip. It opens the listing. `showStatus` tells its seller that it is hidden. */
export function ListingCard(props: {
  listing: ListingRow;
  /**
   * Without this a hidden listing is drawn with no tag at all, so screens that show sellers their
   * own items need to set it.
   */
  showStatus?: boolean;
  style?: StyleProp<ViewStyle>;
}) {
  const { listing, showStatus, style } = props;
  const colors = useSurfaceColors();
  const price = formatPrice(listing.price, listing.currency);
  const badge = listingBadge(listing);
  // A listing without photos has no first address, so `Picture` receives undefined along with the
  // icon.
  const cover = (
    <>
      <Picture
        url={listing.image_urls[0]}
        alt=""
        icon="pricetag-outline"
        iconSize={36}
        style={styles.cover}
      />
      {badge === 'sold' && <Pill label="Sold" tone="danger" style={layout.corner} />}
      {badge === 'hidden' && showStatus && <Pill label="Hidden" tone="muted" style={layout.corner} />}
    </>
  );
  // The card's own padding is off so that the cover can reach its edges. `styles.texts` brings the
  // padding for the words instead, and the two need to change together.
  return (
    <Card
      label={`${listing.title}, ${price}`}
      onPress={() => openListing(listing.id)}
      cover={cover}
      padded={false}
      style={style}
    >
      <View style={styles.texts}>
        <Words kind="title" numberOfLines={1}>
          {price}
        </Words>
        <Words numberOfLines={2}>{listing.title}</Words>
        {!!listing.location && (
          <Line gap="xs">
            <Ionicons name="location-outline" size={12} color={colors.muted} />
            <Words kind="caption" numberOfLines={1} style={layout.share}>
              {listing.location}
            </Words>
          </Line>
        )}
      </View>
    </Card>
  );
}

/**
 * The ratio of 1 ties the height to the width: in a card 160 wide the cover is 160 high, whatever
 * the shape of the photo. That keeps covers in a row level.
 */
const styles = StyleSheet.create({
  cover: { width: '100%', aspectRatio: 1 },
  texts: { padding: 10, gap: 2 },
});
