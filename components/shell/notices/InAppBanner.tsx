/*
 * Shows whatever useAlerts last handed over as a card that slides in, waits and leaves. An arrival
 * goes into show, which stores the item and starts a timer; the timer, a tap, the close button or
 * a visit to the chat then leads to dismiss. That moves the card out first and clears the item
 * afterwards, which unmounts it. Both waits share one timer ref, so starting one cancels the
 * other.
 */
import type { Session } from '@supabase/supabase-js';
import { usePathname, useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { type BannerItem, useAlerts } from '@/components/shell/notices/useAlerts';
import { useLastSeen } from '@/components/shell/start/useLastSeen';
import { Avatar } from '@/components/ui/Avatar';
import { IconButton } from '@/components/ui/IconButton';
import { radius, space, type, useTheme } from '@/lib/look/theme';
import { useBackLayer } from '@/lib/navigation/backLayers';
import { MovingView } from '@/platform/motion';

const SHOWN_MS = 4500;
const LEAVE_MS = 250;

const slideIn = {
  animationName: { from: { transform: [{ translateY: -120 }] }, to: { transform: [{ translateY: 0 }] } },
  animationDuration: 320,
  animationTimingFunction: 'ease-out',
} as const;

/** Tells about new messages, streams and voice chats at the top of whatever screen is in view. */
export default function InAppBanner({ session }: { session: Session | null }) {
  const me = session?.user.id ?? null;
  const router = useRouter();
  const path = usePathname();
  const current = useTheme();
  const insets = useSafeAreaInsets();
  const [item, setItem] = useState<BannerItem | null>(null);
  // True while the card slides out. The item has to stay set meanwhile, or there would be nothing
  // left to animate.
  const [leaving, setLeaving] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  // An untouched banner is gone 4750 ms after it came: 4500 in view, then 250 to leave. With
  // reduced motion the card jumps away at once, but the item is still cleared after those 250 ms.
  const dismiss = () => {
    clearTimeout(timer.current);
    setLeaving(true);
    timer.current = setTimeout(() => setItem(null), LEAVE_MS);
  };
  const show = (next: BannerItem) => {
    // A banner that is just leaving has a timer pending that sets the item to null. Left running,
    // it would wipe out the new item.
    clearTimeout(timer.current);
    setLeaving(false);
    setItem(next);
    timer.current = setTimeout(dismiss, SHOWN_MS);
  };
  const handleTap = () => {
    // The card can still be pressed while it slides out; without this check a second tap would
    // push the same route twice.
    if (!item || leaving) return;
    dismiss();
    router.push(item.route);
  };

  useEffect(() => () => clearTimeout(timer.current), []);
  // Whoever opened the chat by another way has read it.
  const isRead = item !== null && path === `/chat/${item.route.params.id}`;
  // The path carries no route group, so a banner for chat "c1" matches "/chat/c1" although its
  // route names "/(app)/chat/[id]".
  useEffect(() => {
    if (isRead) dismiss();
  }, [isRead]);
  useLastSeen(me);
  useAlerts(me, show);
  useBackLayer(item !== null, dismiss);
  // Stays below the hooks, which React needs in the same order in every render, with or without an
  // item.
  if (!item) return null;

  const dark = current.scheme === 'dark';
  return (
    <View style={[styles.layer, { top: insets.top + 6 }]}>
      <MovingView
        style={[
          styles.card,
          {
            backgroundColor: current.surfaceElevated,
            borderColor: dark ? current.divider : 'transparent',
            transform: [{ translateY: leaving ? -140 : 0 }],
            transitionProperty: 'transform',
            transitionDuration: current.reduceMotion ? 0 : LEAVE_MS,
          },
          !current.reduceMotion && slideIn,
        ]}
      >
        <Pressable accessibilityRole="button" onPress={handleTap} style={styles.content}>
          {item.avatarUrl && <Avatar url={item.avatarUrl} name={item.title} size={36} />}
          <View accessibilityLiveRegion="polite" style={styles.words}>
            <Text numberOfLines={1} style={[styles.title, { color: current.text }]}>
              {item.title}
            </Text>
            {item.preview !== '' && (
              <Text numberOfLines={1} style={[type.small, { color: current.textMuted }]}>
                {item.preview}
              </Text>
            )}
          </View>
        </Pressable>
        <IconButton icon="close" label="Dismiss" size={18} onPress={dismiss} style={styles.close} />
      </MovingView>
    </View>
  );
}

/**
 * "box-none" lets touches beside the card reach the screen underneath, while the card itself still
 * takes them.
 */
const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    left: space.m,
    right: space.m,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  card: {
    width: '100%',
    maxWidth: 480,
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: radius.m,
    borderWidth: StyleSheet.hairlineWidth,
    boxShadow: '0 6px 20px rgba(0, 0, 0, 0.18)',
  },
  content: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.m, padding: space.m },
  words: { flex: 1, gap: 2 },
  title: { ...type.body, fontWeight: '700' },
  close: { padding: space.m },
});
