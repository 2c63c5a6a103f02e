/*
 * Draws a poll inside its message and lets the reader vote, retract, add an option or close it.
 * Until usePollView yields a view, only the question and options from the message are drawn, with
 * nothing to press; after that the card takes over. On each render the card hands the view, its
 * own clock and any unsent choice to readPoll and draws from the answer. Writes share one
 * useWrite, whose busy flag holds back the options, the submit button and the links that write.
 * Single-choice votes go out on the tap, while multi-choice ones gather in local state until they
 * are submitted.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { tap } from '@/lib/feedback/haptics';
import { touch } from '@/lib/look/a11y';
import { type CardColors, useCardColors } from '@/lib/look/cardColors';
import { space, type } from '@/lib/look/theme';
import {
  addPollOption,
  closePoll,
  MAX_POLL_OPTIONS,
  type MessagePoll,
  type PollView,
  pollTimeLeft,
  usePollView,
  votePoll,
  votePollOption,
} from '@/queries/interactive/polls';
import { PollOption } from './PollOption';
import { byPosition, readPoll, votes } from './pollCard';
import { VotersSheet } from './VotersSheet';

/**
 * An open card can lag behind its closing time by up to this long, as its clock only moves on a
 * tick or when the view's closing data changes.
 */
const TICK_MS = 30_000;

interface PollBubbleProps {
  poll: MessagePoll;
  currentUserId: string;
  isMine: boolean;
}

/** A poll or quiz in its message. */
export function PollBubble({ poll, currentUserId, isMine }: PollBubbleProps) {
  const view = usePollView(poll.id);
  const colors = useCardColors(isMine);
  // The key ties the card's state to one poll: with another id React mounts a new card, so an
  // unsent choice or an open sheet can't carry over to a different poll.
  if (view) return <PollCard key={view.id} view={view} me={currentUserId} colors={colors} />;
  return (
    <View style={styles.card}>
      <Header label="POLL" colors={colors} />
      <Text style={[styles.question, { color: colors.text }]}>{poll.question}</Text>
      {byPosition(poll.poll_options).map((option) => (
        <View key={option.id} style={styles.placeholder}>
          <Ionicons name="radio-button-off" size={20} color={colors.muted} />
          <Text style={[styles.placeholderText, { color: colors.text }]} numberOfLines={3}>
            {option.text}
          </Text>
        </View>
      ))}
    </View>
  );
}

function PollCard({ view, me, colors }: { view: PollView; me: string; colors: CardColors }) {
  // Date.now is passed, not called, so React uses it only for the initial value; later values come
  // from the effect below.
  const [now, setNow] = useState(Date.now);
  // null means nothing is being chosen here and the recorded votes show. An empty set is a real
  // choice, namely to have no votes, and submitting it retracts them.
  const [unsent, setUnsent] = useState<ReadonlySet<string> | null>(null);
  const { write, busy } = useWrite();
  // One value for both overlays, so at most one of them is visible.
  const [open, setOpen] = useState<'voters' | 'option' | null>(null);
  const poll = readPoll(view, me, now, unsent);
  const { closed, closes_at } = view;

  // A poll that is closed or has no closing time needs no timer. The clock is set once at the
  // start, because a closing time may arrive long after the first render. `closed` is the view's
  // own flag, so the timer keeps running after the time has passed until the view says closed too.
  useEffect(() => {
    if (closed || !closes_at) return;
    setNow(Date.now());
    const timer = setInterval(() => setNow(Date.now()), TICK_MS);
    return () => clearInterval(timer);
  }, [closed, closes_at]);

  // A choice that was recorded elsewhere is newer than the one being made here.
  const recorded = view.my_option_ids.join();
  // The joined string compares by content. The array itself could be a new object with the same
  // ids after a refresh, and as a dependency it would then wipe a choice still being made.
  useEffect(() => setUnsent(null), [recorded]);

  // Fits the poll calls, which resolve to a string or null, to the { error } shape given to write,
  // and turns the outcome into a boolean that tells callers whether to drop their local state.
  const run = async (title: string, action: () => Promise<string | null>) =>
    !!(await write(title, async () => ({ error: await action() })));
  // Voting for an empty list is how a vote is withdrawn; the footer link and an emptied
  // multi-choice selection both end here.
  const retract = () => run("Couldn't take the vote back", () => votePoll(view.id, [], me));

  const choose = (id: string) => {
    if (!poll.canVote || busy) return;
    tap();
    if (!view.allow_multi) return run("Couldn't vote", () => votePollOption(view.id, id, me));
    // Starts from what is shown, recorded votes included, so the first tap edits the existing vote
    // instead of starting from nothing. It is a copy because the shown set may be the current
    // state.
    const next = new Set(poll.selection);
    // delete returns false when the id was not there, and then it is added: from {a, b}, tapping b
    // gives {a} and tapping c gives {a, b, c}.
    if (!next.delete(id)) next.add(id);
    setUnsent(next);
  };
  const submit = async () => {
    // With nothing ticked the vote is taken back. `unsent` stays an empty set meanwhile; the
    // effect above resets it once the recorded ids change.
    if (!unsent?.size) return retract();
    // The choice is dropped only when the write went through. After a failure it stays ticked, so
    // it can be submitted again.
    if (await run("Couldn't vote", () => votePoll(view.id, [...unsent], me))) setUnsent(null);
  };

  // The prompt closes only on success, so a failed write doesn't take the typed text off the
  // screen.
  const addOption = async (text: string) => {
    if (await run("Couldn't add the option", () => addPollOption(view.id, text))) setOpen(null);
  };
  const confirmClose = async () => {
    const isSure = await confirmDestructive(
      'Close poll?',
      view.hide_results
        ? 'No one can vote after this, and everyone sees the results.'
        : 'No one can vote after this.',
      'Close poll',
    );
    if (isSure) run("Couldn't close the poll", () => closePoll(view.id));
  };

  const link = { color: colors.accent, disabled: busy };
  // The submit button belongs to multi-choice polls, since choiceChanged requires allow_multi, and
  // the retract link in the footer to single-choice ones, so the two never show together.
  return (
    <View style={styles.card}>
      <Header
        label={`${view.is_anonymous ? 'ANONYMOUS ' : ''}${view.is_quiz ? 'QUIZ' : 'POLL'}`}
        status={poll.closed ? 'Closed' : closes_at ? pollTimeLeft(closes_at, now) : undefined}
        colors={colors}
      />
      <Text style={[styles.question, { color: colors.text }]}>{view.question}</Text>
      {poll.hint && <Text style={[type.small, styles.hint, { color: colors.muted }]}>{poll.hint}</Text>}
      {byPosition(view.options).map((option) => (
        <PollOption
          key={option.id}
          option={option}
          view={view}
          isChosen={poll.selection.has(option.id)}
          isMyVote={view.my_option_ids.includes(option.id)}
          canVote={poll.canVote}
          busy={busy}
          colors={colors}
          onPress={() => choose(option.id)}
        />
      ))}
      {poll.canVote && poll.choiceChanged && (
        <Pressable
          onPress={submit}
          disabled={busy}
          accessibilityRole="button"
          style={[styles.submit, { borderColor: colors.accent }, busy && styles.dimmed]}
        >
          <Text style={[styles.submitText, { color: colors.accent }]}>
            {!unsent?.size ? 'Retract vote' : poll.voted ? 'Update vote' : 'Vote'}
          </Text>
        </Pressable>
      )}
      {poll.revealed && !!view.explanation && (
        <View style={[styles.explanation, { backgroundColor: colors.fill }]}>
          <Ionicons name="bulb-outline" size={17} color={colors.accent} />
          <Text style={[type.small, styles.fill, { color: colors.text }]}>{view.explanation}</Text>
        </View>
      )}
      <View style={styles.footer}>
        <Text style={[type.small, { color: colors.muted }]}>{votes(view.total_voters)}</Text>
        {poll.canSeeVoters && (
          <FooterLink label="View votes" color={colors.accent} onPress={() => setOpen('voters')} />
        )}
        {!view.allow_multi && poll.voted && poll.canVote && (
          <FooterLink label="Retract vote" {...link} onPress={retract} />
        )}
        {poll.canAdd && view.options.length < MAX_POLL_OPTIONS && (
          <FooterLink label="Add option" {...link} onPress={() => setOpen('option')} />
        )}
        {poll.isCreator && !poll.closed && <FooterLink label="Close poll" {...link} onPress={confirmClose} />}
      </View>
      <VotersSheet visible={open === 'voters'} onClose={() => setOpen(null)} view={view} currentUserId={me} />
      <TextPromptModal
        visible={open === 'option'}
        title="Add an option"
        placeholder="Option"
        maxLength={100}
        submitLabel="Add"
        onSubmit={addOption}
        onClose={() => setOpen(null)}
      />
    </View>
  );
}

/**
 * Without a status, as in the placeholder or an open poll with no closing time, only the label
 * shows.
 */
function Header({ label, status, colors }: { label: string; status?: string; colors: CardColors }) {
  return (
    <View style={styles.header}>
      <Ionicons name="bar-chart" size={14} color={colors.accent} />
      <Text style={[styles.label, { color: colors.accent }]}>{label}</Text>
      {status && <Text style={[type.caption, { color: colors.muted }]}>{status}</Text>}
    </View>
  );
}

function FooterLink(props: { label: string; color: string; onPress: () => void; disabled?: boolean }) {
  const { label, color, onPress, disabled } = props;
  return (
    <Pressable onPress={onPress} disabled={disabled} hitSlop={touch(6)} accessibilityRole="button">
      <Text style={[styles.link, { color }, disabled && styles.dimmed]}>{label}</Text>
    </Pressable>
  );
}

/**
 * The card is 270 wide but gives way to a narrower parent through maxWidth.
 */
const styles = StyleSheet.create({
  card: { width: 270, maxWidth: '100%', paddingHorizontal: space.m, paddingTop: 10, paddingBottom: 2 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  label: { ...type.caption, fontWeight: '700', letterSpacing: 0.5, flex: 1 },
  question: { ...type.row, fontWeight: '700', marginTop: space.xs, marginBottom: space.xs },
  hint: { marginBottom: space.xs },
  placeholder: { flexDirection: 'row', gap: 10, paddingVertical: 7 },
  placeholderText: { ...type.body, flex: 1 },
  submit: { alignItems: 'center', borderWidth: 1, borderRadius: 10, paddingVertical: 8, marginTop: space.xs },
  submitText: { ...type.body, fontWeight: '700' },
  explanation: { flexDirection: 'row', gap: space.s, borderRadius: 10, padding: 10, marginTop: space.s },
  footer: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 14, rowGap: 6, marginTop: space.s },
  link: { ...type.small, fontWeight: '700' },
  dimmed: { opacity: 0.5 },
  fill: { flex: 1 },
});
