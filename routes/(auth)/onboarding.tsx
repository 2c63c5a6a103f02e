import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import {
  Pressable,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Button } from '@/components/ui/Button';
import { touch } from '@/lib/a11y';
import type { IconName } from '@/lib/icons';
import { finishIntro } from '@/lib/onboarded';
import { radius, space, theme, type } from '@/lib/theme';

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

export default function OnboardingScreen() {
  const router = useRouter();
  const { width } = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const [index, setIndex] = useState(0);
  const list = useRef<ScrollViewInstance>(null);
  const goal = useRef(0);
  const last = index === slides.length - 1;

  // A turned phone or a resized window keeps its slide.
  useEffect(() => list.current?.scrollTo({ x: index * width, animated: false }), [width]);

  const finish = async () => {
    if (await finishIntro()) router.replace('/(auth)/login');
  };
  const handleNext = () => {
    if (last) return finish();
    // A second tap may come while the list still scrolls.
    goal.current = Math.min(Math.max(goal.current, index) + 1, slides.length - 1);
    list.current?.scrollTo({ x: goal.current * width, animated: true });
  };

  return (
    <View style={styles.page}>
      <ScrollView
        ref={list}
        horizontal
        style={styles.slides}
        contentContainerStyle={styles.row}
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={16}
        onScrollBeginDrag={() => {
          goal.current = 0;
        }}
        onScroll={({ nativeEvent }) => {
          const seen = Math.round(nativeEvent.contentOffset.x / width);
          setIndex(Math.max(0, Math.min(slides.length - 1, seen)));
        }}
      >
        {slides.map((slide) => (
          <View key={slide.key} style={[styles.slide, { width }]}>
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
          </View>
        ))}
      </ScrollView>
      <Pressable
        accessibilityRole="button"
        hitSlop={touch(10)}
        onPress={finish}
        style={[styles.skip, { top: insets.top + space.l }]}
      >
        <Text style={styles.skipText}>Skip</Text>
      </Pressable>
      <View style={[styles.footer, { paddingBottom: insets.bottom + space.xl }]}>
        <View style={styles.dots}>
          {slides.map((slide, dot) => (
            <View key={slide.key} style={[styles.dot, dot === index && styles.dotInView]} />
          ))}
        </View>
        <Button label={last ? 'Get started' : 'Next'} icon="arrow-forward" onPress={handleNext} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: theme.dark },
  slides: { flex: 1 },
  row: { minHeight: '100%' },
  slide: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.xl,
    gap: space.l,
  },
  ring: { width: 200, height: 200, borderRadius: radius.full, padding: 10, marginBottom: space.l },
  disc: { flex: 1, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  title: { fontSize: 40, lineHeight: 48, fontWeight: '800', color: theme.white },
  body: { ...type.row, lineHeight: 24, color: '#9CA3AF', textAlign: 'center', maxWidth: 320 },
  skip: { position: 'absolute', right: space.xl },
  skipText: { ...type.row, fontWeight: '600', color: '#9CA3AF' },
  footer: { width: '100%', maxWidth: 440, alignSelf: 'center', paddingHorizontal: space.xl, gap: space.xl },
  dots: { flexDirection: 'row', justifyContent: 'center', gap: space.s },
  dot: { width: 8, height: 8, borderRadius: radius.full, backgroundColor: theme.darkBorder },
  dotInView: { width: 24, backgroundColor: theme.teal },
});
