/*
 * Guides a breathing session: the user picks a pattern and a length, and a circle then moves to
 * the size that each phase asks for. `useBreathing` keeps the session, and the screen follows what
 * it returns. While there is a `breath` it shows the time left and a Stop button, otherwise the
 * choices, together with the outcome of the last session if there is one.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { Screen } from '@/components/ui/Screen';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { radius, space, useTheme } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { formatMinutes } from '@/lib/text/amounts';
import { voiceClock } from '@/lib/time/mediaClock';
import { PATTERNS, RESTING_SCALE } from './breathing';
import { useBreathing } from './useBreathing';

const LENGTHS = [1, 3, 5, 10].map((value) => ({ value, label: `${value} min` }));
const SIZE = 260;
/**
 * How long the circle takes to go back to its resting size once no breath is running, e.g. after
 * Stop.
 */
const SETTLE_SECONDS = 0.4;

export function BreatheScreen() {
  // Holds the whole pattern although the chips deal in keys; the lookup always finds one, because
  // the options are made from the same list.
  const [pattern, setPattern] = useState(PATTERNS[0]!);
  const [minutes, setMinutes] = useState(3);
  const { breath, remaining, result, start, stop } = useBreathing();

  // The label of a running phase comes before any result. After that a completed session reads
  // 'Well done', one that was cut short 'Session saved', and before the first it is 'Ready'.
  return (
    <Screen scroll>
      <Circle size={breath?.phase.scale ?? RESTING_SCALE} seconds={breath?.phase.seconds ?? SETTLE_SECONDS}>
        <Words kind="heading" center aria-live="polite">
          {breath?.phase.label ?? (result ? (result.completed ? 'Well done' : 'Session saved') : 'Ready')}
        </Words>
        {breath && <Words kind="large">{breath.countdown}</Words>}
        {result && <Words>{formatMinutes(result.seconds / 60)} logged</Words>}
      </Circle>
      {breath ? (
        <Column gap="l">
          <Words kind="large" center>
            {voiceClock(remaining)}
          </Words>
          <Button kind="secondary" label="Stop" onPress={stop} />
        </Column>
      ) : (
        <Column>
          <ChipChoice
            label="Pattern"
            options={PATTERNS.map(({ key, name }) => ({ value: key, label: name }))}
            value={pattern.key}
            onChange={(key) => setPattern(PATTERNS.find((each) => each.key === key)!)}
          />
          <Words kind="muted">{pattern.about}</Words>
          <ChipChoice label="Length" options={LENGTHS} value={minutes} onChange={setMinutes} />
          <Button
            icon="play"
            label={result ? 'Go again' : 'Start'}
            onPress={() => start(pattern, minutes)}
            style={styles.start}
          />
          {result && <Button kind="secondary" label="Done" onPress={() => leave('/wellness')} />}
          <Words kind="caption" center>
            Sessions are saved to your private wellness log.
          </Words>
        </Column>
      )}
    </Screen>
  );
}

/** Takes `seconds` to reach each new size. */
function Circle({ size, seconds, children }: { size: number; seconds: number; children: ReactNode }) {
  const { reduceMotion, teal } = useTheme();
  // Made once and kept across renders, since the animation writes to this very object. It begins
  // at the first size, so nothing moves when the screen opens.
  const [scale] = useState(() => new Animated.Value(size));

  // Runs again only for a new size or duration. The countdown renders the screen anew but changes
  // neither, so a movement under way isn't started over.
  useEffect(() => {
    // With reduced motion the circle takes its new size at once, and the words and the countdown
    // still lead through the phase. Otherwise 4 seconds become 4000 ms.
    const duration = reduceMotion ? 0 : seconds * 1000;
    const move = Animated.timing(scale, {
      toValue: size,
      duration,
      easing: Easing.inOut(Easing.ease),
      useNativeDriver: NATIVE_DRIVER,
    });
    move.start();
    // Ends the current movement when the next phase comes early or the screen closes; the next one
    // continues from the size reached so far.
    return move.stop;
  }, [size, seconds]);

  return (
    <View style={styles.stage}>
      <Animated.View style={[styles.circle, { backgroundColor: teal, transform: [{ scale }] }]} />
      {children}
    </View>
  );
}

/**
 * The circle fills the stage without taking room in the layout, so the words are centred over it.
 * The opacity is set on the circle and not on the stage, which would fade the words as well.
 */
const styles = StyleSheet.create({
  stage: {
    width: SIZE,
    height: SIZE,
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    marginVertical: space.xl,
  },
  circle: { ...StyleSheet.absoluteFill, borderRadius: radius.full, opacity: 0.3 },
  start: { marginTop: space.s },
});
