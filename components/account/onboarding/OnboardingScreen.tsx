/*
 * Shows a fixed set of introduction slides and then leads to the login screen. The shared slide
 * component owns the paging and the buttons, while this code supplies the data, the look of a
 * single slide and the step at the end. Skip and the last button take the same way out.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { Slides } from '@/components/account/onboarding/Slides';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme, type } from '@/lib/look/theme';
import { finishIntro } from '@/lib/user/onboarded';

/**
 * `key` must be unique, as the slide component uses it to tell pages and dots apart. `accent`
 * fills the disc behind the icon.
 */
type Slide = { key: string; title: string; body: string; icon: IconName; accent: string };

const slides: Slide[] = [
  {
    key: 'chat',
    title: 'Chat',
    body: 'Send messages, photos and videos to anyone, instantly.',
    icon: 'chatbubble-ellipses',
    accent: theme.teal,
  },
  {
    key: 'connect',
    title: 'Connect',
    body: 'Find friends, create groups and stay in touch wherever you are.',
    icon: 'people',
    accent: theme.purple,
  },
  {
    key: 'call',
    title: 'Call',
    body: 'Make voice and video calls, or open a room to talk with a group. It’s all built in.',
    icon: 'videocam',
    accent: theme.blue,
  },
];

export function OnboardingScreen() {
  const router = useRouter();
  const finish = async () => {
    // Moves on only after a truthy answer; otherwise the slides stay and the button can be pressed
    // again. Replacing the route keeps the introduction off the way back.
    if (await finishIntro()) router.replace('/(auth)/login');
  };
  // The full stop after the title is added while drawing, so the titles in the data go without
  // one.
  return (
    <Slides slides={slides} lastLabel="Get started" onFinish={finish}>
      {(slide) => (
        <>
          <LinearGradient
            colors={theme.gradientColors}
            start={theme.gradientStart}
            end={theme.gradientEnd}
            style={styles.ring}
          >
            <View style={[styles.disc, { backgroundColor: slide.accent }]}>
              <Ionicons name={slide.icon} size={72} color={theme.white} />
            </View>
          </LinearGradient>
          <Text accessibilityRole="header" style={styles.title}>
            {slide.title}.
          </Text>
          <Text style={styles.body}>{slide.body}</Text>
        </>
      )}
    </Slides>
  );
}

/**
 * The ring has no border of its own: it is the gradient left visible by the 10 points of padding
 * around the disc.
 */
const styles = StyleSheet.create({
  ring: { width: 200, height: 200, borderRadius: radius.full, padding: 10, marginBottom: space.l },
  disc: { flex: 1, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  title: { fontSize: 40, lineHeight: 48, fontWeight: '800', color: theme.white },
  body: { ...type.row, lineHeight: 24, color: '#9CA3AF', textAlign: 'center', maxWidth: 320 },
});
