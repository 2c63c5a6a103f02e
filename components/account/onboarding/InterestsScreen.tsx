/*
 * Lets a person choose interests and saves them to the profile before moving into the app. The
 * picked names live in one array, which drives the chips, the count in the footer and the state of
 * the button. Saving goes through the busy wrapper, and only a save without an error leaves the
 * screen, so a failed one keeps the choice for another try.
 */
import { Stack, useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Screen } from '@/components/ui/Screen';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { success, tap } from '@/lib/feedback/haptics';
import { DarkTheme, radius, space, theme, type } from '@/lib/look/theme';
import { peekMyUserId } from '@/lib/user/session';
import { updateExtendedProfile } from '@/queries/people/users';

/**
 * Each name is label, React key and saved value at once, so it must be unique, and rewording one
 * changes what is saved from then on.
 */
const INTERESTS = [
  'Music',
  'Gaming',
  'Movies & TV',
  'Sports',
  'Football',
  'Fashion',
  'Technology',
  'Crypto',
  'Business',
  'Art & Design',
  'Photography',
  'Travel',
  'Food & Cooking',
  'Fitness',
  'Health',
  'Books',
  'News & Politics',
  'Comedy',
  'Science',
  'Education',
  'Cars',
  'Faith',
  'Relationships',
  'Pets',
  'Dancing',
  'Anime',
  'Beauty',
  'DIY & Crafts',
];
/**
 * The hint, the footer and the button all work from this number.
 */
const LEAST = 3;

/** What a new person is into, in the order they picked it. */
export function InterestsScreen() {
  const router = useRouter();
  const [picked, setPicked] = useState<string[]>([]);
  const [saving, run] = useBusy();
  // Two with one name picked, but -2 with five, so it is compared with 0 instead of being tested
  // for truth. The comparison also keeps the footer right: React draws `false` as nothing, but
  // would print a bare 0.
  const missing = LEAST - picked.length;

  const toggle = (interest: string) => {
    tap();
    // The updater reads the latest list, so quick taps don't undo one another. A name that is
    // dropped and picked again moves to the end: from ['Music', 'Pets'], two taps on Music give
    // ['Pets', 'Music'].
    setPicked((now) => (now.includes(interest) ? now.filter((one) => one !== interest) : [...now, interest]));
  };

  const save = () =>
    run(async () => {
      const me = peekMyUserId();
      // The update is addressed by user id, so without one this ends before any request and the
      // screen stays.
      if (!me) return;
      const { error } = await updateExtendedProfile(me, { interests: picked });
      // The query hands its failure back in the result. Returning here keeps the haptic and the
      // change of screen for a save that worked.
      if (error) {
        showAlert('Could not save', `${error.message}\n\nCheck your connection and try again.`);
        return;
      }
      success();
      // Replaces the route, so that going back doesn't lead to this screen again.
      router.replace('/(app)/');
    });

  return (
    <DarkTheme>
      <Stack.Screen options={{ headerShown: false }} />
      <StatusBar style="light" />
      <Screen
        top
        padded
        width={560}
        footer={
          <View style={styles.footer}>
            <Text accessibilityLiveRegion="polite" style={styles.text}>
              {picked.length} selected{missing > 0 && ` · pick ${missing} more`}
            </Text>
            <Button label={saving ? 'Saving…' : 'Continue'} disabled={saving || missing > 0} onPress={save} />
          </View>
        }
      >
        <Text accessibilityRole="header" style={styles.title}>
          What are you into?
        </Text>
        <Text style={styles.text}>Pick at least {LEAST} so we can show you content you’ll love.</Text>
        <ScrollView style={styles.fill} contentContainerStyle={styles.chips}>
          {INTERESTS.map((interest) => {
            // One flag sets both the colour and the checkbox state, since a screen reader can't
            // tell the choice from the colour.
            const chosen = picked.includes(interest);
            return (
              <Pressable
                key={interest}
                accessibilityRole="checkbox"
                accessibilityLabel={interest}
                aria-checked={chosen}
                onPress={() => toggle(interest)}
                style={[styles.chip, chosen && styles.chosen]}
              >
                <Text style={styles.chipText}>{interest}</Text>
              </Pressable>
            );
          })}
        </ScrollView>
      </Screen>
    </DarkTheme>
  );
}

/**
 * `chosen` is applied after `chip` and changes colours only, so a tap doesn't shift the chips
 * around it.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  title: { ...type.large, fontWeight: '800', color: theme.white, marginTop: space.xl, marginBottom: space.s },
  text: { ...type.body, color: '#9CA3AF' },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, paddingVertical: space.xl },
  chip: {
    minHeight: 42,
    justifyContent: 'center',
    paddingHorizontal: space.l,
    borderRadius: radius.full,
    borderWidth: 1,
    borderColor: theme.darkBorder,
    backgroundColor: theme.darkCard,
  },
  chosen: { borderColor: theme.purple, backgroundColor: theme.purple },
  chipText: { ...type.body, fontWeight: '600', color: theme.white },
  footer: {
    gap: space.m,
    paddingTop: space.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: theme.darkBorder,
  },
});
