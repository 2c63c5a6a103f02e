/*
 * Shows a listing's photos in a sideways pager, with a dot for each when there are several and a
 * tag when the item is sold or hidden. The frame is measured first, the pages are then drawn at
 * that size, and scrolling updates the page that the dots mark. Pressing a photo opens the whole
 * set at that position. Without photos an icon fills the frame.
 */
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { layout } from '@/components/commerce/layout';
import { listingBadge } from '@/components/commerce/market/listings';
import { openPhotos } from '@/components/people/profile/personLinks';
import { Pill } from '@/components/ui/display/Pill';
import { Picture } from '@/components/ui/pictures/Picture';
import { radius, space, theme } from '@/lib/look/theme';
import type { ListingRow } from '@/queries/commerce/market';

/** A listing's photos, one a page. */
export function ListingGallery({ listing }: { listing: ListingRow }) {
  // Zero until the first layout. The pager waits for a width above 0, because each page is drawn
  // at exactly this size and the scroll offset is divided by the width.
  const [size, setSize] = useState({ width: 0, height: 0 });
  // The offset divided by the width and rounded, so the dot changes halfway. With a width of 400,
  // an offset of 190 gives 0.475 and page 0, and 210 gives 0.525 and page 1.
  const [page, setPage] = useState(0);
  // The addresses serve as keys for both pages and dots, so they need to be distinct within a
  // listing.
  const photos = listing.image_urls;
  const badge = listingBadge(listing);

  return (
    <View
      style={styles.gallery}
      onLayout={({
        nativeEvent: {
          layout: { width, height },
        },
      }) => setSize({ width, height })}
    >
      {!photos.length && (
        <Picture url={null} alt="" icon="pricetag-outline" iconSize={64} style={StyleSheet.absoluteFill} />
      )}
      {size.width > 0 && (
        <ScrollView
          horizontal
          pagingEnabled
          showsHorizontalScrollIndicator={false}
          scrollEventThrottle={50}
          onScroll={({ nativeEvent }) => setPage(Math.round(nativeEvent.contentOffset.x / size.width))}
        >
          {photos.map((url, index) => (
            <Pressable
              key={url}
              accessibilityRole="button"
              accessibilityLabel="Open photo"
              onPress={() => openPhotos(photos, index)}
            >
              <Picture url={url} alt="" style={size} />
            </Pressable>
          ))}
        </ScrollView>
      )}
      {photos.length > 1 && (
        <View style={styles.dots}>
          {photos.map((url, index) => (
            <View key={url} style={[styles.dot, index !== page && styles.otherDot]} />
          ))}
        </View>
      )}
      {badge === 'sold' && <Pill label="Sold" tone="danger" style={layout.corner} />}
      {badge === 'hidden' && <Pill label="Hidden from the market" tone="muted" style={layout.corner} />}
    </View>
  );
}

/**
 * The height is the width divided by 1.25, so the limit of 460 takes effect from a width of 575.
 * The dots lie over the photos and ignore touches, which lets a press on them reach the photo
 * below.
 */
const styles = StyleSheet.create({
  gallery: { width: '100%', aspectRatio: 1.25, maxHeight: 460 },
  dots: {
    position: 'absolute',
    bottom: space.m,
    alignSelf: 'center',
    flexDirection: 'row',
    gap: 6,
    pointerEvents: 'none',
  },
  dot: { width: 8, height: 8, borderRadius: radius.full, backgroundColor: theme.white },
  otherDot: { opacity: 0.45 },
});
