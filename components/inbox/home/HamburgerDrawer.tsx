/*
 * Shows the side menu in a modal and carries out what is tapped in it. One animated value,
 * `shown`, runs between 0 and 1 and drives both the fade of the backdrop and the sideways shift of
 * the panel. The parent owns `visible`, and the drawer asks for a change only through `onClose`.
 * Its own `mounted` flag keeps the modal on screen after `visible` has gone false, until the
 * closing slide has ended. Entries that lead elsewhere close the drawer first and act after a
 * short wait, while signing out starts at once.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useRef, useState } from 'react';
import { Animated, Dimensions, Modal, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Avatar } from '@/components/ui/Avatar';
import { Divider } from '@/components/ui/display/layout';
import { useFrameMargin } from '@/components/ui/Frame';
import { Picture } from '@/components/ui/pictures/Picture';
import { isHovered } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { theme as palette, space, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { useRightToLeft } from '@/lib/look/useRightToLeft';
import { useWindowLayer } from '@/lib/navigation/backLayers';
import { coverScreen } from '@/lib/tips/pageTips';
import { signOut } from '@/services/account/account';

/**
 * Each field may be missing or null, and the whole profile may be null too, so the header below
 * works out a fallback for whatever it shows.
 */
interface DrawerProfile {
  display_name?: string | null;
  username?: string | null;
  phone?: string | null;
  avatar_url?: string | null;
  cover_url?: string | null;
}

/**
 * 20 ms longer than OPEN_AFTER_MS, so the next screen is asked for just before the slide ends.
 * Under reduced motion the slide takes 0 ms, but the wait before navigation stays as it is.
 */
const SLIDE_MS = 260;
/** The drawer is nearly out of sight when the next screen comes. */
const OPEN_AFTER_MS = 240;
/**
 * Worked out once when the module loads, so a later resize or rotation doesn't change it. A window
 * 360 wide gives 302.4; from about 381 upwards the cap of 320 holds.
 */
const WIDTH = Math.min(320, Dimensions.get('window').width * 0.84);

/**
 * The route has no leading slash, because goTo puts `/(app)/` before it. It is also the React key
 * of its row, so it must be unique within its group, and the label of a group's first entry is the
 * key of that group.
 */
type Destination = [icon: IconName, label: string, route: string];

/** Entries between dividers. */
const DESTINATIONS: Destination[][] = [
  [
    ['compass-outline', 'Explore', 'explore'],
    ['apps-outline', 'Apps', 'apps'],
    ['people-outline', 'Contacts', 'discover'],
    ['call-outline', 'Calls', 'calls'],
    ['radio-outline', 'Live', 'live'],
    ['mic-outline', 'Voice rooms', 'voice-rooms'],
    ['videocam-outline', 'Video rooms', 'video-rooms'],
    ['megaphone-outline', 'Channels', 'channels'],
    ['people-circle-outline', 'Communities', 'communities'],
    ['calendar-outline', 'Events', 'events'],
    ['folder-outline', 'Chat folders', 'folders'],
    ['star-outline', 'Starred', 'starred'],
    ['heart-outline', 'Favourites', 'favourites'],
    ['document-text-outline', 'Drafts', 'drafts'],
    ['flash-outline', 'Saved replies', 'saved-replies'],
    ['time-outline', 'Activity', 'activity'],
    ['alarm-outline', 'Reminders', 'reminders'],
    ['link-outline', 'Saved URLs', 'saved-urls'],
    ['book-outline', 'Journal', 'journal'],
    ['basket-outline', 'Shopping lists', 'shopping'],
    ['restaurant-outline', 'Recipes', 'recipes'],
    ['home-outline', 'Household', 'household'],
    ['document-text-outline', 'Notebook', 'notebook'],
    ['cash-outline', 'Coins', 'coins'],
    ['rocket-outline', 'Boost profile', 'boost'],
  ],
  [
    ['qr-code-outline', 'My QR Code', 'my-qr'],
    ['scan-outline', 'Scan QR', 'scan-qr'],
    ['link-outline', 'Join by link', 'join'],
  ],
  [
    ['person-circle-outline', 'Profile', 'profile'],
    ['settings-outline', 'Settings', 'settings'],
  ],
];

/** The menu that slides in from the left. */
export function HamburgerDrawer(props: {
  /**
   * Turning this false only starts the closing slide; the modal itself goes when the slide is
   * over.
   */
  visible: boolean;
  onClose: () => void;
  /**
   * Called OPEN_AFTER_MS after onClose, not at the moment of the tap.
   */
  onSaved: () => void;
  profile: DrawerProfile | null;
}) {
  const { visible, onClose, onSaved, profile } = props;
  const router = useRouter();
  const theme = useTheme();
  const { opaque } = useSurfaceColors();
  const insets = useSafeAreaInsets();
  const margin = useFrameMargin();
  // A shift by the full width, to the left or, in a right-to-left layout, to the right. It is the
  // position of the panel when `shown` is 0.
  const outside = useRightToLeft() ? WIDTH : -WIDTH;
  // Lags behind `visible` on the way out: true as soon as the drawer opens, false only when a
  // closing slide has run to its end.
  const [mounted, setMounted] = useState(visible);
  const shown = useRef(new Animated.Value(0)).current;

  // Whatever coverScreen returns becomes the cleanup of the effect, so it runs when `visible` goes
  // false or the drawer unmounts. It follows `visible` and not `mounted`, and so doesn't wait for
  // the slide.
  useEffect(() => (visible ? coverScreen() : undefined), [visible]);
  useEffect(() => {
    if (visible) setMounted(true);
    // Starts from wherever the value stands. Closing a drawer that is only at 0.6 runs from 0.6 to
    // 0, without a jump to 1 first.
    const slide = Animated.timing(shown, {
      toValue: visible ? 1 : 0,
      duration: theme.reduceMotion ? 0 : SLIDE_MS,
      useNativeDriver: NATIVE_DRIVER,
    });
    // `finished` is false when the slide was stopped early. Without that check, opening the drawer
    // again during its closing slide would let the old callback unmount it.
    slide.start(({ finished }) => finished && !visible && setMounted(false));
    // Runs before the effect for the new `visible`, so two slides never pull at the same value.
    return () => slide.stop();
  }, [visible]);

  // Takes a bare route name: 'calls' becomes `/(app)/calls`. The close comes first so that the
  // slide is under way before the new screen is pushed.
  const goTo = (route: string) => {
    onClose();
    setTimeout(() => router.push(`/(app)/${route}`), OPEN_AFTER_MS);
  };

  // Goes back to the bottom of the stack instead of pushing another screen. canDismiss is asked
  // when the timer fires, and if there is nothing to dismiss, the tap just closes the drawer.
  const openChats = () => {
    onClose();
    setTimeout(() => router.canDismiss() && router.dismissAll(), OPEN_AFTER_MS);
  };

  const openSaved = () => {
    onClose();
    setTimeout(onSaved, OPEN_AFTER_MS);
  };

  // Asks for the close before signing out, so the drawer doesn't stay open while signOut is
  // awaited.
  const leave = async () => {
    onClose();
    await signOut();
  };

  // Has to stay above the early return, as hooks must run in the same order on each render.
  const onRequestClose = useWindowLayer(visible, onClose);

  // Tests `mounted`, not `visible`; otherwise the modal would vanish at once and the closing slide
  // would never be seen.
  if (!mounted) return null;
  // `||` also passes over empty strings, which `??` would keep. A display name of two spaces trims
  // to nothing, so with the username "ana" the name is "ana"; without either it is "You".
  const name = profile?.display_name?.trim() || profile?.username || 'You';
  // A phone number stands in without the @ when there is no username. With neither, the line is
  // left out.
  const handle = profile?.username ? `@${profile.username}` : profile?.phone;
  // With a width of 320 and `shown` at 0.5, the panel stands at -160, or at 160 in a right-to-left
  // layout.
  const slide = shown.interpolate({ inputRange: [0, 1], outputRange: [outside, 0] });
  return (
    <Modal visible transparent animationType="none" statusBarTranslucent onRequestClose={onRequestClose}>
      <StatusBar style="light" />
      <Animated.View style={[styles.backdrop, opaque, { opacity: shown }]}>
        <Pressable style={styles.fill} onPress={onClose} accessibilityLabel="Close menu" />
      </Animated.View>
      <View style={[styles.track, { left: margin }]}>
        <Animated.View
          accessibilityViewIsModal
          style={[styles.fill, { backgroundColor: theme.surface, transform: [{ translateX: slide }] }]}
        >
          <Pressable
            onPress={() => goTo('profile')}
            accessibilityRole="button"
            style={{ height: Math.max(insets.top, 24) + 132 }}
          >
            <LinearGradient
              colors={palette.gradientColors}
              start={palette.gradientStart}
              end={palette.gradientEnd}
              style={StyleSheet.absoluteFill}
            />
            {profile?.cover_url && (
              <Picture url={profile.cover_url} alt="" fallback={null} style={StyleSheet.absoluteFill} />
            )}
            <LinearGradient
              colors={['transparent', 'rgba(0,0,0,0.12)', 'rgba(0,0,0,0.55)']}
              locations={[0, 0.45, 1]}
              style={StyleSheet.absoluteFill}
            />
            <View style={styles.person}>
              <View style={styles.ring}>
                <Avatar url={profile?.avatar_url} name={name} size={60} />
              </View>
              <Text style={styles.name} numberOfLines={1}>
                {name}
              </Text>
              {!!handle && (
                <Text style={styles.handle} numberOfLines={1}>
                  {handle}
                </Text>
              )}
            </View>
          </Pressable>
          <ScrollView
            contentContainerStyle={{ paddingVertical: space.s, paddingBottom: insets.bottom + space.l }}
          >
            <DrawerItem icon="chatbubbles-outline" label="Chats" onPress={openChats} />
            <DrawerItem icon="bookmark-outline" label="Saved Messages" onPress={openSaved} />
            {DESTINATIONS.map((group) => (
              <View key={group[0]?.[1]}>
                {group !== DESTINATIONS[0] && <Divider />}
                {group.map(([icon, label, route]) => (
                  <DrawerItem key={route} icon={icon} label={label} onPress={() => goTo(route)} />
                ))}
              </View>
            ))}
            <Divider />
            <DrawerItem icon="log-out-outline" label="Sign out" onPress={leave} destructive />
          </ScrollView>
        </Animated.View>
      </View>
    </Modal>
  );
}

/**
 * `destructive` changes only the colour of icon and text; it asks for no confirmation. Pressing
 * and hovering share one tint.
 */
function DrawerItem(props: { icon: IconName; label: string; onPress: () => void; destructive?: boolean }) {
  const { icon, label, onPress, destructive } = props;
  const theme = useTheme();
  const color = destructive ? theme.danger : theme.text;
  return (
    <Pressable
      onPress={onPress}
      accessibilityRole="button"
      style={(state) => [
        styles.item,
        (state.pressed || isHovered(state)) && { backgroundColor: theme.purpleTint },
      ]}
    >
      <Ionicons name={icon} size={22} color={color} />
      <Text style={[styles.label, { color }]}>{label}</Text>
    </Pressable>
  );
}

/**
 * Keeps white text readable over a bright cover picture. The cast to `object` hides `textShadow`
 * from the type checker when it is spread into the text styles.
 */
const shadow = { textShadow: '0 1px 3px rgba(0,0,0,0.5)' } as object;

/**
 * `track` is as wide as the panel and clips it, so a panel shifted out by WIDTH can't be seen in
 * the margin beside the app's column.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.45)' },
  // The drawer comes out of the edge of the app's column, wherever that stands.
  track: { position: 'absolute', top: 0, bottom: 0, width: WIDTH, overflow: 'hidden' },
  person: { position: 'absolute', left: 14, right: 14, bottom: 12 },
  ring: {
    alignSelf: 'flex-start',
    borderWidth: 2,
    borderColor: palette.white,
    borderRadius: 34,
    marginBottom: 6,
  },
  name: { color: palette.white, fontSize: 17, fontWeight: '700', ...shadow },
  handle: { color: palette.white, fontSize: 13.5, ...shadow },
  item: { flexDirection: 'row', alignItems: 'center', gap: 18, paddingHorizontal: 18, paddingVertical: 12 },
  label: { fontSize: 15, fontWeight: '500' },
});
