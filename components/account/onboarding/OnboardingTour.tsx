/*
 * Leads a new account through the tour, records it as finished and moves on to the privacy setup.
 * Paging belongs to the shared slide component, which is told when the finish is being saved so
 * that its buttons lock. Two slides get working controls, chosen by their key; the others show an
 * icon, text and, where given, a row of chips.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Slides } from '@/components/account/onboarding/Slides';
import { PermissionActions, PhotoAction } from '@/components/account/onboarding/TourActions';
import { TOUR_SLIDES, type TourSlide } from '@/components/account/onboarding/tourSlides';
import { whatsNew } from '@/components/shell/news/whatsNew';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, space, theme, type } from '@/lib/look/theme';
import { peekMyUserId } from '@/lib/user/session';
import { finishTour } from '@/queries/people/users';

/** The first look around of a new account. */
export function OnboardingTour() {
  const router = useRouter();
  const [finishing, run] = useBusy();

  // Whoever sees everything for the first time has missed no news.
  useEffect(() => void whatsNew.markSeen(), []);

  // Skipping counts as finishing, since Skip and the last button both end up here.
  const finish = () =>
    run(async () => {
      const me = peekMyUserId();
      const { error } = me ? await finishTour(me) : { error: null };
      // After an error the tour stays open at its slide, so the person can try again. Otherwise
      // the route is replaced, which keeps the tour off the way back.
      if (error) showAlert('Could not finish', error.message);
      else router.replace('/(app)/privacy-setup');
    });

  return (
    <>
      <StatusBar style="light" />
      <Slides
        slides={TOUR_SLIDES}
        lastLabel="Start using Vantiro"
        busy={finishing}
        busyLabel="Setting up…"
        onFinish={finish}
      >
        {(slide) => <SlideView slide={slide} />}
      </Slides>
    </>
  );
}

/**
 * Draws the content of one page; its size and spacing come from the slide component. 'profile' and
 * 'permissions' must match the keys in the slide data. The types don't tie them together, as `key`
 * is a plain string, so a renamed slide would lose its controls without a type error.
 */
function SlideView({ slide }: { slide: TourSlide }) {
  // Chips use their label as key, so the labels within one slide must differ.
  return (
    <>
      <LinearGradient
        colors={slide.accent}
        start={theme.gradientStart}
        end={theme.gradientEnd}
        style={styles.ring}
      >
        <View style={styles.disc}>
          <Ionicons name={slide.icon} size={72} color={theme.white} />
        </View>
      </LinearGradient>
      <Text accessibilityRole="header" style={styles.title}>
        {slide.title}
      </Text>
      <Text style={styles.body}>{slide.body}</Text>
      {slide.key === 'profile' && <PhotoAction />}
      {slide.key === 'permissions' && <PermissionActions />}
      {slide.highlights && (
        <View style={styles.chips}>
          {slide.highlights.map(([icon, label]) => (
            <View key={label} style={styles.chip}>
              <Ionicons name={icon} size={16} color={theme.white} />
              <Text style={styles.chipText}>{label}</Text>
            </View>
          ))}
        </View>
      )}
    </>
  );
}

/**
 * The disc is a half-clear dark layer on the gradient: the slide's accent shows dimmed behind the
 * icon and at full strength in the 10 points around it.
 */
const styles = StyleSheet.create({
  ring: { width: 180, height: 180, borderRadius: radius.full, padding: 10, marginBottom: space.s },
  disc: {
    flex: 1,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(13,13,26,0.45)',
  },
  title: { fontSize: 30, lineHeight: 38, fontWeight: '800', color: theme.white, textAlign: 'center' },
  body: { ...type.row, lineHeight: 24, color: '#9CA3AF', textAlign: 'center', maxWidth: 340 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: space.s, maxWidth: 360 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.full,
    backgroundColor: theme.darkCard,
  },
  chipText: { ...type.small, fontWeight: '600', color: theme.white },
});
