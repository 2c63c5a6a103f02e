/*
 * Shows the news cards after an update, or when the user asks for them, as a carousel in a modal.
 * The host asks once per mount whether cards are due, keeps them as pending, and hands them to the
 * shared store when the screen is free; the carousel is drawn from that store, so cards opened by
 * hand take the same path. Inside the carousel, `index` drives the dots and buttons, while the
 * pager's offset follows it or leads it, depending on whether a button or a finger started the
 * move. Every way out goes through `dismiss`, which empties the store.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useRef, useState } from 'react';
import {
  Modal,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Pressable,
  ScrollView,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Page } from '@/components/shell/news/WhatsNewPage';
import { useWhatsNew, type WhatsNewContent, whatsNew } from '@/components/shell/news/whatsNew';
import { Button } from '@/components/ui/Button';
import { useDockSession } from '@/lib/calls/callDock';
import { touch } from '@/lib/look/a11y';
import { radius, space, theme, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { useWindowLayer } from '@/lib/navigation/backLayers';
import { useHold, useScreenBusy } from '@/lib/tips/pageTips';

/** Tells after an update what is new, when it is its turn. Mounted once, above the signed-in screens. */
export function WhatsNewHost() {
  // What the store holds now, whether it came from the effect below or from `whatsNew.open`.
  const showing = useWhatsNew();
  const busy = useScreenBusy('whats-new');
  const { session } = useDockSession();
  // `undefined` until it is decided whether there is something to tell.
  const [pending, setPending] = useState<WhatsNewContent | null>();

  useEffect(() => {
    // Guards against an answer that arrives after unmount. A failed lookup becomes `null`, which
    // also ends the hold below; without the catch, `pending` would stay `undefined` and keep the
    // others waiting.
    let gone = false;
    whatsNew
      .due()
      .catch(() => null)
      .then((content) => !gone && setPending(content));
    return () => {
      gone = true;
      whatsNew.dismiss(); // else the cards would greet whoever signs in next, on top of their terms
    };
  }, []);

  // Runs again whenever one of its conditions changes, so pending cards come up as soon as the
  // screen is free and the call is over. Cards the user opened by hand also make them wait. `show`
  // marks the build as seen right away, so even skipped cards don't return at the next start.
  useEffect(() => {
    if (!pending || busy || session || showing) return;
    whatsNew.show(pending);
    setPending(null);
  }, [pending, busy, session, showing]);

  // Others wait while this one may still come.
  useHold('whats-new', pending !== null || showing !== null);

  // The key gives other content a fresh carousel, which starts at its first card instead of
  // keeping the old index.
  return showing && <WhatsNewCarousel key={`${showing.build} ${showing.auto}`} showing={showing} />;
}

/** Where the cards stand: the whole screen on a phone, a box in the middle of a large window. */
function useFrame() {
  const { width, height } = useWindowDimensions();
  const insets = useSafeAreaInsets();
  // Both sides must be large enough: a phone on its side, 844 by 390, stays full screen.
  if (width >= 640 && height >= 600) {
    // A window of 1280 by 800 gives a box of 440 by 700 with a hero of 322; at the least height of
    // 600 the box is 552 high and the hero 254.
    const boxHeight = Math.min(700, height - 48);
    return {
      boxed: true,
      width: Math.min(440, width - 48),
      height: boxHeight,
      heroH: Math.round(0.46 * boxHeight),
      top: 0,
      bottom: 18,
    };
  }
  // The hero takes 44 percent of the height up to 420: 371 on a screen 844 high, 420 from about
  // 955 on. The bottom space is 44 over an inset of 34, and 20 where there is no inset.
  const heroH = Math.round(Math.min(0.44 * height, 420));
  return { boxed: false, width, height, heroH, top: insets.top, bottom: Math.max(insets.bottom, 10) + 10 };
}

function WhatsNewCarousel({ showing }: { showing: WhatsNewContent }) {
  const colors = useSurfaceColors();
  const { reduceMotion } = useTheme();
  const router = useRouter();
  const frame = useFrame();
  const pager = useRef<React.ComponentRef<typeof ScrollView>>(null);
  const [index, setIndex] = useState(0);
  // Where a scroll that a button started is going: the pages it passes are not the current one.
  const target = useRef<number | null>(null);
  const last = showing.cards.length - 1;
  // Keeps the index on a card that exists, also when the pager bounces past its first or last
  // page.
  const clamp = (card: number) => Math.min(last, Math.max(0, card));

  // Moves the dots and buttons at once and lets the pager catch up. Going from card 0 to card 4 at
  // a width of 390, the animation passes 390, 780 and 1170; without `target`, `onScroll` would set
  // the index back to each of those cards on the way.
  const goTo = (wanted: number) => {
    const card = clamp(wanted);
    if (card === index) return;
    setIndex(card);
    if (!reduceMotion) {
      target.current = card;
      // Frees the index if no scroll event lands close enough to the target. The comparison leaves
      // the target of a later tap to another card alone.
      setTimeout(() => {
        if (target.current === card) target.current = null;
      }, 700);
    }
    pager.current?.scrollTo({ x: card * frame.width, animated: !reduceMotion });
  };

  // With no target, the nearest page wins: at a width of 390, an offset of 580 is still card 1 and
  // 590 is card 2. With one, the index stays put until the offset is within 2 of the goal, since
  // it may not land on the exact number.
  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { x } = nativeEvent.contentOffset;
    if (target.current === null) setIndex(clamp(Math.round(x / frame.width)));
    else if (Math.abs(x - target.current * frame.width) <= 2) target.current = null;
  };

  // A turned phone or a resized window keeps its card.
  useEffect(() => {
    // Offset 780 is card 2 at a width of 390 but nearer to card 1 at 844, so the pager jumps to
    // 1688. `index` is left out of the dependencies because a run on each change would cut off the
    // animation that `goTo` starts.
    pager.current?.scrollTo({ x: index * frame.width, animated: false });
  }, [frame.width]);

  const onRequestClose = useWindowLayer(true, whatsNew.dismiss);

  const tryIt = (href: string) => {
    // The host sits above the screens and stays mounted, so without this the modal would cover the
    // page that opens.
    whatsNew.dismiss();
    router.push(href);
  };
  // Shown on all cards but the last, where Done takes its place.
  const leave = showing.auto ? 'Skip' : 'Close';

  return (
    <Modal
      visible
      transparent
      animationType={frame.boxed ? 'fade' : 'slide'}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onRequestClose}
    >
      {!frame.boxed && <StatusBar style="light" />}
      <View style={styles.layer}>
        {frame.boxed && (
          <Pressable
            accessibilityLabel="Close what's new"
            onPress={whatsNew.dismiss}
            style={[styles.backdrop, colors.opaque]}
          />
        )}
        <View
          accessibilityViewIsModal
          style={[
            { width: frame.width, height: frame.height, backgroundColor: colors.sheet },
            frame.boxed && styles.box,
          ]}
        >
          <ScrollView
            ref={pager}
            horizontal
            pagingEnabled
            showsHorizontalScrollIndicator={false}
            scrollEventThrottle={16}
            onScroll={onScroll}
            onScrollBeginDrag={() => {
              target.current = null;
            }}
            style={styles.pager}
          >
            {showing.cards.map((card) => (
              <Page
                key={card.title}
                card={card}
                width={frame.width}
                heroH={frame.heroH}
                top={frame.top}
                onTry={tryIt}
              />
            ))}
          </ScrollView>
          <View style={[styles.labels, { top: frame.top + 14 }]}>
            <View style={styles.pill}>
              <Ionicons name="sparkles" size={13} color={theme.white} />
              <Text style={styles.label}>What's new</Text>
            </View>
            <Text style={styles.label}>Build {showing.build}</Text>
          </View>
          <View style={[styles.footer, { paddingBottom: frame.bottom }]}>
            <View style={styles.side}>
              {index < last && (
                <Pressable
                  accessibilityRole="button"
                  accessibilityLabel={`${leave} what's new`}
                  hitSlop={touch(10)}
                  onPress={whatsNew.dismiss}
                >
                  <Text style={[styles.leave, { color: colors.muted }]}>{leave}</Text>
                </Pressable>
              )}
            </View>
            <View style={styles.dots}>
              {last > 0 &&
                showing.cards.map((card, at) => (
                  <Pressable
                    key={card.title}
                    accessibilityRole="button"
                    accessibilityLabel={`Card ${at + 1} of ${last + 1}`}
                    aria-selected={at === index}
                    hitSlop={touch(6)}
                    onPress={() => goTo(at)}
                    style={[
                      styles.dot,
                      { backgroundColor: colors.border },
                      at === index && styles.currentDot,
                    ]}
                  />
                ))}
            </View>
            <View style={[styles.side, styles.right]}>
              <Button
                label={index < last ? 'Next' : 'Done'}
                icon={index < last ? 'arrow-forward' : undefined}
                iconAtEnd
                accessibilityLabel={index < last ? 'Next card' : 'Done'}
                onPress={() => (index < last ? goTo(index + 1) : whatsNew.dismiss())}
              />
            </View>
          </View>
        </View>
      </View>
    </Modal>
  );
}

/**
 * The two sides of the footer have the same width, which keeps the dots in the middle whether or
 * not the leave button is there. The labels lie over the pager and let touches through, so a swipe
 * that starts on them still turns the page.
 */
const styles = StyleSheet.create({
  layer: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.55)' },
  box: { borderRadius: radius.l, overflow: 'hidden' },
  pager: { flex: 1 },
  labels: {
    position: 'absolute',
    left: space.l,
    right: space.l,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    pointerEvents: 'none',
  },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: space.m,
    paddingVertical: 5,
    borderRadius: radius.full,
    backgroundColor: 'rgba(255,255,255,0.2)',
  },
  label: { ...type.small, fontWeight: '600', color: theme.white },
  footer: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: space.l, paddingTop: space.s },
  side: { width: 104, alignItems: 'flex-start' },
  right: { alignItems: 'stretch' },
  leave: { ...type.body, fontWeight: '600' },
  dots: { flex: 1, flexDirection: 'row', justifyContent: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  currentDot: { width: 22, backgroundColor: theme.teal },
});
