/*
 * Pages sideways through a list of pictures, one per window width. The route params are parsed
 * into photos and a starting index, and `current` then drives the segments, the counter and the
 * arrows. A swipe updates it through the viewability callback, while an arrow scrolls the list and
 * sets it directly. With no photos a blank panel takes the place of the list.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { type ComponentRef, useMemo, useRef, useState } from 'react';
import { FlatList, type FlatListProps, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { photosFrom, startIndex } from '@/components/people/profile/photoParams';
import { IconButton } from '@/components/ui/IconButton';
import { Picture } from '@/components/ui/pictures/Picture';
import { useEscape } from '@/components/ui/useEscape';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme, type } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';

/**
 * From this window width up, arrows join swiping as a way to move.
 */
const WIDE = 700;
/**
 * Kept outside the component because FlatList doesn't accept a viewability config that changes
 * while it is mounted.
 */
const viewability = { itemVisiblePercentThreshold: 60 };

/** Profile photos and other galleries, full screen. */
export function AvatarViewerScreen() {
  const params = useLocalSearchParams<{ url?: string; urls?: string; index?: string }>();
  // Keyed on the two strings, so the list keeps its identity when the index or the state changes.
  const photos = useMemo(() => photosFrom(params), [params.url, params.urls]);
  const start = startIndex(params.index, photos.length);
  const [current, setCurrent] = useState(start);
  const insets = useSafeAreaInsets();
  const { width, height } = useWindowDimensions();
  const pager = useRef<ComponentRef<typeof FlatList<string>>>(null);
  // FlatList refuses a new callback after mounting, so the ref keeps the first one. That is fine
  // because it relies on nothing but `setCurrent`, which React keeps the same. The type check lets
  // index 0 through and stops null.
  const onViewable = useRef<FlatListProps<string>['onViewableItemsChanged']>(({ viewableItems }) => {
    const first = viewableItems[0]?.index;
    if (typeof first === 'number') setCurrent(first);
  }).current;
  const close = () => leave('/');
  useEscape(close);
  const several = photos.length > 1;
  const last = photos.length - 1;

  // Expects an index within the list. The arrows see to that, as each is drawn only when there is
  // a photo on its side.
  const goTo = (index: number) => {
    pager.current?.scrollToIndex({ index, animated: true });
    setCurrent(index);
  };

  // The width is the list's key, so a resize or rotation mounts it again at `current` with fresh
  // offsets: the third photo starts at 800 when the width is 400, and at 1600 when it is 800. Item
  // keys include the index, so the same picture may appear twice.
  return (
    <View style={styles.screen}>
      <Stack.Screen options={{ headerShown: false }} />
      <StatusBar style="light" />
      {photos.length > 0 ? (
        <FlatList
          key={width}
          ref={pager}
          data={photos}
          horizontal
          pagingEnabled
          showsHorizontalScrollIndicator={false}
          initialScrollIndex={Math.min(current, last)}
          getItemLayout={(_, index) => ({ length: width, offset: width * index, index })}
          keyExtractor={(url, index) => `${index} ${url}`}
          viewabilityConfig={viewability}
          onViewableItemsChanged={onViewable}
          renderItem={({ item }) => (
            <Picture url={item} alt="" contentFit="contain" style={{ width, height }} />
          )}
        />
      ) : (
        <View style={[styles.blank, { width, height }]} />
      )}
      <View style={[styles.bar, { top: insets.top + 8 }]}>
        {several ? (
          <>
            <View style={styles.segments}>
              {photos.map((_, index) => (
                <View key={index} style={[styles.segment, index === current && styles.currentSegment]} />
              ))}
            </View>
            <Text style={styles.counter}>
              {current + 1} of {photos.length}
            </Text>
          </>
        ) : (
          <View style={styles.segments} />
        )}
        <IconButton icon="close" label="Close" size={28} color={theme.white} onPress={close} />
      </View>
      {several && width >= WIDE && (
        <>
          {current > 0 && (
            <Arrow
              label="Previous photo"
              icon="chevron-back"
              onPress={() => goTo(current - 1)}
              style={styles.left}
            />
          )}
          {current < last && (
            <Arrow
              label="Next photo"
              icon="chevron-forward"
              onPress={() => goTo(current + 1)}
              style={styles.right}
            />
          )}
        </>
      )}
    </View>
  );
}

function Arrow(props: { label: string; icon: IconName; onPress: () => void; style: object }) {
  return (
    <IconButton
      icon={props.icon}
      label={props.label}
      size={26}
      color={theme.white}
      onPress={props.onPress}
      style={[styles.arrow, props.style]}
    />
  );
}

/**
 * The bar lies over the photos, and `box-none` lets touches on its empty parts reach the list. The
 * arrow's top margin is minus half its height of 48, which centres it on the 50% line.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000000' },
  blank: { backgroundColor: theme.darkCard },
  bar: {
    position: 'absolute',
    left: space.l,
    right: space.l,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    pointerEvents: 'box-none',
  },
  segments: { flex: 1, flexDirection: 'row', gap: space.xs, pointerEvents: 'none' },
  segment: { flex: 1, height: 3, borderRadius: 2, backgroundColor: 'rgba(255,255,255,0.35)' },
  currentSegment: { backgroundColor: theme.white },
  counter: { ...type.small, fontWeight: '600', color: theme.white },
  arrow: {
    position: 'absolute',
    top: '50%',
    marginTop: -24,
    width: 48,
    height: 48,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,0.18)',
  },
  left: { left: space.l },
  right: { right: space.l },
});
