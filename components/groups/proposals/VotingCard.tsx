/*
 * Shows a proposal either as buttons to vote with or as bars with the outcome. Which of the two is
 * worked out from the proposal at each render, so casting a vote switches the view only once
 * reload has brought back a proposal with myVote set. Both writes ask for confirmation first and
 * share one busy flag, which holds back the other buttons meanwhile.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { Words } from '@/components/ui/display/Words';
import { useWrite } from '@/components/ui/load/useWrite';
import { confirmAction } from '@/lib/feedback/dialogs';
import { success } from '@/lib/feedback/haptics';
import { useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { castVote, closeProposal, type ProposalRow } from '@/queries/groups/proposals';
import type { Community } from '../communities/community';
import { isVotingOpen, resultsOf, voteCount } from './voting';

/** The options to choose from; the results once I have voted or voting is over. */
export function VotingCard(props: {
  proposal: ProposalRow;
  community: Community;
  reload: () => Promise<unknown>;
}) {
  const { proposal, community, reload } = props;
  const { id, options, myVote } = proposal;
  const { write, busy } = useWrite();
  const asks = myVote === null && isVotingOpen(proposal);
  // Must have an entry for each option, in the same order, as results[index] below relies on it.
  // While voting goes on no entry has won, so someone who has voted sees shares but no trophy or
  // tie until the end.
  const results = resultsOf(proposal);

  // index is the option's place in options, the same number that myVote is matched against when
  // the results are drawn.
  const vote = async (index: number) => {
    const message = 'You get one vote and can’t change it later.';
    if (!(await confirmAction({ title: `Vote “${options[index]}”?`, message, action: 'Vote' }))) return;
    // After a refusal there is news too: my vote from another device, or the end of voting.
    if (await write('Could not vote', () => castVote(id, community.me, index).finally(reload))) success();
  };
  // Here the reload is handed to write as an option, whereas vote chains it to the request itself.
  const close = async () => {
    const message = 'No one will be able to vote after this. The results stay visible.';
    if (await confirmAction({ title: 'Close voting?', message, action: 'Close voting' }))
      write('Could not close', () => closeProposal(id), { reload: { reload } });
  };

  return (
    <Card>
      <Column>
        <Words kind="title" accessibilityRole="header">
          {asks ? 'Cast your vote' : 'Results'}
        </Words>
        {options.map((option, index) =>
          asks ? (
            <Choice key={index} option={option} disabled={busy} onPress={() => vote(index)} />
          ) : (
            <Result key={index} option={option} isMine={index === myVote} {...results[index]!} />
          ),
        )}
        <Words kind="muted">
          {`${voteCount(proposal).toLocaleString()} of ${countOf(community.memberCount, 'member')} voted`}
          {asks && ' · results show after you vote'}
        </Words>
        {results.filter(({ won }) => won).length > 1 && <Words kind="title">It’s a tie.</Words>}
        {proposal.status === 'open' && community.isAdmin && (
          <Button
            small
            kind="cancel"
            icon="lock-closed"
            label="Close voting"
            disabled={busy}
            onPress={close}
          />
        )}
      </Column>
    </Card>
  );
}

/**
 * The card isn't told that it is disabled, so the press is swallowed here: while disabled is true
 * a tap calls nothing, and the card is dimmed to show it.
 */
function Choice({
  option,
  disabled,
  onPress,
}: {
  option: string;
  disabled: boolean;
  onPress: () => unknown;
}) {
  const colors = useSurfaceColors();
  return (
    <Card
      label={`Vote ${option}`}
      onPress={() => disabled || onPress()}
      style={[{ borderColor: colors.accent }, disabled && styles.waiting]}
    >
      <Words kind="title" tone="accent" center>
        {option}
      </Words>
    </Card>
  );
}

/**
 * share is a percentage and is turned into a fraction for the bar: 67 becomes 0.67. A bar that is
 * neither my vote nor a winner gets the accent colour with '66' appended, an alpha of 102 / 255 =
 * 0.4, which requires the accent to be written as #rrggbb.
 */
function Result(props: { option: string; isMine: boolean; count: number; share: number; won: boolean }) {
  const { option, isMine, count, share, won } = props;
  const colors = useSurfaceColors();
  return (
    <Column gap="xs">
      <Line gap="xs">
        <Line gap="xs" grow>
          <Words numberOfLines={2} style={[styles.option, (isMine || won) && styles.strong]}>
            {option}
          </Words>
          {isMine && (
            <Ionicons
              name="checkmark-circle"
              size={17}
              color={colors.accent}
              accessibilityLabel="Your vote"
            />
          )}
          {won && <Ionicons name="trophy" size={16} color={colors.star} accessibilityLabel="Winner" />}
        </Line>
        <Words kind="muted">{`${share}% · ${count.toLocaleString()}`}</Words>
      </Line>
      <ProgressBar
        value={share / 100}
        label={option}
        height={10}
        color={isMine || won ? colors.accent : `${colors.accent}66`}
      />
    </Column>
  );
}

/**
 * React Native doesn't shrink flex children by default; without flexShrink a long option could
 * push the icons beside it out of the row.
 */
const styles = StyleSheet.create({
  waiting: { opacity: 0.5 },
  option: { flexShrink: 1 },
  strong: { fontWeight: '600' },
});
