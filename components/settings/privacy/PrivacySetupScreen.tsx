/*
 * Walks the user through a fixed list of steps, one at a time, under a gradient header with
 * progress dots. The exported component only supplies SettingsProvider; the inner one holds the
 * step index and reads `changed` and `save` from that provider. Next and Back move the index and
 * save nothing. Skip and the last button share one `finish`, which saves pending changes, marks
 * the setup as done and then leaves the screen.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { StatusBar } from 'expo-status-bar';
import { type ComponentType, useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { SettingsProvider, useSettings } from '@/components/settings/page/SettingsProvider';
import {
  AlertsStep,
  ContactStep,
  SecurityStep,
  VisibilityStep,
} from '@/components/settings/privacy/CheckupSteps';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { READABLE_WIDTH, radius, space, theme, type } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { markPrivacySetupDone, pageTips } from '@/lib/tips/pageTips';
import { peekMyUserId } from '@/lib/user/session';

/**
 * The closing page has nothing to edit, but the screen renders a Step for whichever entry is
 * current, so it needs a component too.
 */
const DoneStep = () => (
  <EmptyState
    icon="shield-checkmark"
    title="Settings → Privacy → Privacy checkup brings you back here any time."
  />
);

/**
 * The order is the order of the walk, and the last entry is special by position: it gets the
 * finishing button and neither Skip nor Back. The dots and the last-step test follow the length of
 * this list, so a new step needs only an entry here. Titles are the React keys of the dots and
 * must stay unique.
 */
const STEPS: { title: string; body: string; icon: IconName; Step: ComponentType }[] = [
  {
    title: 'Who sees you',
    body: 'Choose what other people can see about you.',
    icon: 'eye-outline',
    Step: VisibilityStep,
  },
  {
    title: 'Who can reach you',
    body: 'Decide who can message you, call you and add you to groups.',
    icon: 'chatbubbles-outline',
    Step: ContactStep,
  },
  {
    title: 'Lock it down',
    body: 'Keep your chats safe if someone else picks up your phone.',
    icon: 'lock-closed-outline',
    Step: SecurityStep,
  },
  {
    title: 'Never miss a message',
    body: 'Turn on notifications so messages and calls reach you even when the app is closed.',
    icon: 'notifications-outline',
    Step: AlertsStep,
  },
  {
    title: "You're all set",
    body: 'You can change any of this later in Settings → Privacy.',
    icon: 'checkmark-circle-outline',
    Step: DoneStep,
  },
];

/** The settings that matter most for privacy, one step at a time. */
export function PrivacySetupScreen() {
  // The split in two is needed because a component can't read a context from a provider that it
  // renders itself; PrivacySetup has to sit below it to call useSettings.
  return (
    <SettingsProvider>
      <PrivacySetup />
    </SettingsProvider>
  );
}

function PrivacySetup() {
  const { changed, save } = useSettings();
  const [index, setIndex] = useState(0);
  const { write, busy: finishing } = useWrite();
  // The `!` holds because the index stays within the list: it starts at 0, Back shows only above
  // 0, and Next gives way to `finish` on the last entry. With five entries it runs from 0 to 4.
  const { title, body, icon, Step } = STEPS[index]!;
  const isLast = index === STEPS.length - 1;

  useEffect(() => {
    // Held while this screen is mounted and released by the cleanup. Both calls must use the same
    // key, or the hold would outlast the screen.
    pageTips.hold('privacy-setup', true);
    return () => pageTips.hold('privacy-setup', false);
  }, []);

  // Skipping keeps what was changed on the way.
  const finish = () =>
    write('Could not save', async () => {
      // The order matters: if saving throws, the lines below don't run, so the setup is not marked
      // as done and the screen stays open with the user's changes. With nothing changed, the save
      // is skipped.
      if (changed) await save();
      // Read when the user finishes, not while rendering. Without an id there is nobody to mark,
      // but the screen is still left.
      const me = peekMyUserId();
      if (me) await markPrivacySetupDone(me);
      leave('/');
    });

  // `key={index}` makes React build a new Screen for each step, so one step's scroll position
  // doesn't carry over to the next. Chosen settings survive this because the provider sits above.
  return (
    <View style={styles.fill}>
      <StatusBar style="light" />
      <Head index={index} title={title} body={body} icon={icon} onSkip={isLast ? null : finish} />
      <Screen
        key={index}
        scroll
        footer={
          <View style={styles.buttons}>
            {index > 0 && !isLast && (
              <Button kind="cancel" label="Back" onPress={() => setIndex(index - 1)} style={styles.button} />
            )}
            <Button
              label={!isLast ? 'Next' : finishing ? 'Saving…' : 'Start chatting'}
              disabled={finishing}
              onPress={isLast ? finish : () => setIndex(index + 1)}
              style={styles.button}
            />
          </View>
        }
      >
        <Step />
      </Screen>
    </View>
  );
}

function Head(props: {
  /**
   * Counts from zero; the dots up to and including this one are filled.
   */
  index: number;
  title: string;
  body: string;
  icon: IconName;
  /**
   * Null hides the Skip button, as on the last step.
   */
  onSkip: (() => unknown) | null;
}) {
  const { index, title, body, icon, onSkip } = props;
  // The gradient reaches up behind the status bar, and this inset pushes the header's content
  // below it.
  const insets = useSafeAreaInsets();
  return (
    <LinearGradient
      colors={theme.gradientColors}
      start={theme.gradientStart}
      end={theme.gradientEnd}
      style={{ paddingTop: insets.top + space.l }}
    >
      <View style={styles.head}>
        <View style={styles.top}>
          <Text style={styles.label}>PRIVACY & SECURITY</Text>
          {onSkip && (
            <Pressable accessibilityRole="button" hitSlop={touch(10)} onPress={() => onSkip()}>
              <Text style={styles.skip}>Skip</Text>
            </Pressable>
          )}
        </View>
        <View style={styles.tile}>
          <Ionicons name={icon} size={28} color={theme.white} />
        </View>
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
        <Text style={styles.body}>{body}</Text>
        <View style={styles.dots}>
          {STEPS.map((step, dot) => (
            <View
              key={step.title}
              style={[styles.dot, dot <= index && styles.past, dot === index && styles.current]}
            />
          ))}
        </View>
      </View>
    </LinearGradient>
  );
}

/**
 * The dot styles are layered, later ones overriding earlier ones. At index 2, dots 0 and 1 are
 * white, dot 2 is white and 24 wide, and dots 3 and 4 stay faint and 8 wide.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  head: {
    width: '100%',
    maxWidth: READABLE_WIDTH,
    alignSelf: 'center',
    paddingHorizontal: space.xl,
    paddingBottom: space.xl,
    gap: space.s,
  },
  top: { flexDirection: 'row', justifyContent: 'space-between', minHeight: 24 },
  label: { ...type.caption, fontWeight: '700', letterSpacing: 1, color: 'rgba(255,255,255,0.85)' },
  skip: { ...type.row, fontWeight: '600', color: theme.white },
  tile: {
    width: 52,
    height: 52,
    borderRadius: radius.m,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,0.18)',
    marginTop: space.s,
  },
  title: { ...type.large, fontWeight: '800', color: theme.white },
  body: { ...type.body, color: 'rgba(255,255,255,0.9)' },
  dots: { flexDirection: 'row', gap: 6, marginTop: space.s },
  dot: { width: 8, height: 8, borderRadius: radius.full, backgroundColor: 'rgba(255,255,255,0.35)' },
  past: { backgroundColor: theme.white },
  current: { width: 24 },
  buttons: { flexDirection: 'row', gap: space.m },
  button: { flex: 1 },
});
