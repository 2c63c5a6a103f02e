/*
 * Reveals a text unit by unit, with a caret or as ink that rises and fades in. The plan fixes the
 * loop's length and the points where the reveal ends and the fade begins. Each unit compares its
 * index with the revealed count at the shared t and sets its own opacity, so the layout stays put
 * while the text appears. When on is 0, the units are fully shown and the carets hidden.
 */
import { memo, useMemo } from 'react';
import { StyleSheet, type TextStyle } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { emojiNodes } from '@/components/message/emoji/emojiNodes';
import { fadeOut, type RevealPlan, revealed, revealPlan } from '@/components/message/styledText/textMotion';
import type { EmojiStyle } from '@/lib/settings/emojiStyle';
import { Flow, usePieces } from './Flow';
import { bySide, type LookContext } from './look';
import { type Loop, useLoop } from './useLoop';

type RevealMode = 'type' | 'write';

const RISE = 3;
const BLINK_MS = 530;

/** A text that appears letter by letter, or word by word: typed behind a caret, or written in ink. */
export function RevealFlow({ c, mode }: { c: LookContext; mode: RevealMode }) {
  const { pieces, perLetter, count } = usePieces(c);
  const { speed } = c.fx;
  const plan = useMemo(() => revealPlan(count, mode, perLetter, speed), [count, mode, perLetter, speed]);
  // The speed is already an input to the plan, so the cycle isn't divided by it here.
  const loop = useLoop(plan.cycle, c.active);
  const height = Math.round(c.fontSize * 1.15);
  // Held in a memo because it is a prop of memoised units; a fresh object would make them render
  // each time.
  const caret = useMemo(
    () => ({
      height,
      top: Math.max(0, (c.lineHeight - height) / 2),
      backgroundColor: bySide(c, 'rgba(255,255,255,0.8)', 'rgba(255,255,255,0.65)', 'rgba(17,24,39,0.6)'),
    }),
    [height, c.lineHeight, c.isMine, c.dark],
  );
  return (
    <Flow
      c={c}
      pieces={pieces}
      unit={(text, index) => (
        <RevealUnit
          text={text}
          index={index}
          count={count}
          plan={plan}
          loop={loop}
          caret={mode === 'type' ? caret : null}
          textStyle={c.textStyle}
          emojiStyle={c.emojiStyle}
          fontSize={c.fontSize}
        />
      )}
    />
  );
}

interface CaretProps {
  loop: Loop;
  index: number;
  count: number;
  plan: RevealPlan;
  caret: { height: number; top: number; backgroundColor: string };
}

interface RevealUnitProps extends Omit<CaretProps, 'caret'> {
  text: string;
  /** Only a typed text has one. */
  caret: CaretProps['caret'] | null;
  textStyle: TextStyle;
  emojiStyle: EmojiStyle;
  fontSize: number;
}

const RevealUnit = memo(function RevealUnit(props: RevealUnitProps) {
  const { text, index, count, plan, loop, caret, textStyle, emojiStyle, fontSize } = props;
  const { t, on } = loop;
  const isTyped = !!caret;
  const { revealEnd, fadeStart } = plan;
  const style = useAnimatedStyle(() => {
    // At most 0 before the unit's turn, 1 or more when it is done. For index 4 and 4.5 revealed it
    // is 0.5: a typed letter is fully there, a written one half inked and 1.5 points low.
    const seen = revealed(t.value, count, revealEnd) - index;
    if (isTyped) return { opacity: 1 - on.value * (seen > 0 ? 0 : 1) };
    const ink = Math.min(Math.max(seen, 0), 1);
    return {
      opacity: 1 - on.value * (1 - ink * fadeOut(t.value, fadeStart)),
      transform: [{ translateY: (1 - ink) * RISE * on.value }],
    };
  });
  return (
    <>
      <Animated.Text style={[textStyle, style]}>
        {emojiNodes(text, { style: emojiStyle, fontSize })}
      </Animated.Text>
      {caret && <Caret index={index} count={count} plan={plan} loop={loop} caret={caret} />}
    </>
  );
});

/** Stands behind the newest letter, and blinks behind the last. Each unit has one, so that none has to travel. */
const Caret = memo(function Caret({ index, count, plan, loop, caret }: CaretProps) {
  const { t, on } = loop;
  const { revealEnd, cycle } = plan;
  const style = useAnimatedStyle(() => {
    const seen = revealed(t.value, count, revealEnd);
    // 4.3 revealed puts the caret at index 4, and 0 gives -1, so no caret shows before the first
    // letter. Once all are revealed, the last caret shows for the first half of each 530 ms.
    const isHere =
      seen < count
        ? index === Math.ceil(seen) - 1
        : index === count - 1 && Math.sin((2 * Math.PI * t.value * cycle) / BLINK_MS) > 0;
    return { opacity: isHere ? on.value : 0 };
  });
  return <Animated.View style={[styles.caret, caret, style]} />;
});

/**
 * Left margin 1, width 2 and right margin -3 add up to 0, so a caret takes no room in the line and
 * can't push the letters.
 */
const styles = StyleSheet.create({
  caret: { width: 2, marginRight: -3, marginLeft: 1, borderRadius: 1, pointerEvents: 'none' },
});
