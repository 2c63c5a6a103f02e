/*
 * Draws one answer of a poll as a pressable row: a marker, the text and, where results are
 * visible, a few voters' faces, a percentage and a bar. It keeps no state; the view and the
 * parent's flags decide how it looks, and a press goes back through onPress. The marker and the
 * bar take their colours from the same right and wrong checks, so the two have to be changed
 * together.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useContext } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { HoldContext } from '@/components/message/bubbles/CardRow';
import { Avatar } from '@/components/ui/Avatar';
import type { CardColors } from '@/lib/look/cardColors';
import type { IconName } from '@/lib/look/icons';
import { type } from '@/lib/look/theme';
import type { PollOptionView, PollView } from '@/queries/interactive/polls';
import { shareOf, votes } from './pollCard';

const RIGHT = '#10B981';
const WRONG = '#EF4444';
const FACES = 3;

/** One answer of a poll, with its result as far as I may see it. */
export function PollOption(props: {
  option: PollOptionView;
  view: PollView;
  /**
   * What is ticked on screen, which may be a multi-choice selection not sent yet; isMyVote stands
   * for a recorded vote.
   */
  isChosen: boolean;
  isMyVote: boolean;
  canVote: boolean;
  busy: boolean;
  colors: CardColors;
  onPress: () => void;
}) {
  const { option, view, isChosen, isMyVote, canVote, busy, colors, onPress } = props;
  // These props are spread first on the Pressable, so the row's own onPress, disabled and style
  // win where both set the same one.
  const hold = useContext(HoldContext);
  // A quiz counts as revealed once the view carries the right answer; before that no option is
  // marked right or wrong.
  const isRevealed = view.is_quiz && !!view.correct_option_id;
  const isRight = isRevealed && option.id === view.correct_option_id;
  // Only my own recorded vote can be marked wrong; other wrong answers keep the plain marker.
  const isWrong = isRevealed && isMyVote && !isRight;
  // The first match wins, so a result outranks a tick. In a revealed single-choice quiz with b
  // right and my vote on a, b gets the green check, a the red cross and c an empty circle.
  const marker: [IconName, string] = isRight
    ? ['checkmark-circle', RIGHT]
    : isWrong
      ? ['close-circle', WRONG]
      : view.allow_multi
        ? [isChosen ? 'checkbox' : 'square-outline', isChosen ? colors.accent : colors.muted]
        : [isChosen ? 'radio-button-on' : 'radio-button-off', isChosen ? colors.accent : colors.muted];
  // Each option is rounded by itself, so the sum can miss 100: three options with one vote each
  // show 33% three times. The string is also the bar's width, and `as const` keeps the template
  // type that a percentage width needs.
  const percent = `${Math.round(shareOf(option, view) * 100)}%` as const;
  const shows = view.results_visible;
  return (
    <Pressable
      {...hold}
      onPress={onPress}
      disabled={!canVote || busy}
      accessibilityRole={view.allow_multi ? 'checkbox' : 'radio'}
      aria-checked={isChosen}
      aria-disabled={!canVote}
      accessibilityLabel={shows ? `${option.text}, ${votes(option.votes ?? 0)}` : option.text}
      style={({ pressed }) => [styles.option, pressed && styles.pressed]}
    >
      <View style={styles.line}>
        <Ionicons name={marker[0]} size={20} color={marker[1]} />
        <Text style={[styles.text, { color: colors.text }]} numberOfLines={3}>
          {option.text}
        </Text>
        {shows && (
          <>
            <View style={styles.faces}>
              {option.voters?.slice(0, FACES).map((voter, index) => (
                <View key={voter.id ?? index} style={index > 0 && styles.overlap}>
                  <Avatar url={voter.avatar_url} name={voter.name} size={16} color={colors.accent} />
                </View>
              ))}
            </View>
            <Text style={[styles.percent, { color: colors.text }]}>{percent}</Text>
          </>
        )}
      </View>
      {shows && (
        <View style={[styles.track, { backgroundColor: colors.fill }]}>
          <View
            style={[
              styles.bar,
              { width: percent, backgroundColor: isRight ? RIGHT : isWrong ? WRONG : colors.accent },
            ]}
          />
        </View>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  option: { paddingVertical: 6 },
  pressed: { opacity: 0.7 },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 9 },
  text: { ...type.body, flex: 1 },
  faces: { flexDirection: 'row', marginTop: 2 },
  overlap: { marginLeft: -5 },
  percent: { ...type.small, fontWeight: '700', fontVariant: ['tabular-nums'], marginTop: 1 },
  track: { height: 5, borderRadius: 3, overflow: 'hidden', marginTop: 5, marginLeft: 29 },
  bar: { height: 5, borderRadius: 3 },
});
