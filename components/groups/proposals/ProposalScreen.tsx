/*
 * Loads a proposal with its community and proposer, and shows the question, the voting card and
 * the comments above a composer that doesn't scroll with them. The proposal and its comments are
 * separate loads: posting reloads the comments, while the voting card is given the reload of the
 * proposal. Deleting is offered in the header once the data is in, and leads away from the screen
 * when it succeeds.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet } from 'react-native';
import { Column } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { deleteProposal, getProposal, listComments } from '@/queries/groups/proposals';
import { getUsersByIds } from '@/queries/people/people';
import { readCommunity } from '../communities/community';
import { CommentComposer, Comments } from './Comments';
import { VotingCard } from './VotingCard';
import { isVotingOpen, statusText } from './voting';

/**
 * The proposal has to come first, since its community_id and proposer_id are what the other two
 * reads need; those then run side by side. The result is empty when either the proposal or its
 * community is, and the screen's 'Not available' text speaks for both cases.
 */
async function readProposal(id: string, me: string) {
  const proposal = await getProposal(id);
  if (!proposal) return null;
  const { community_id, proposer_id } = proposal;
  const [community, people] = await Promise.all([
    readCommunity(community_id, me),
    getUsersByIds(proposer_id ? [proposer_id] : []),
  ]);
  // 'A member' stands in when the proposal has no proposer_id or that person wasn't found.
  return community && { proposal, community, proposer: personName(people[proposer_id ?? ''], 'A member') };
}

/** One question of a community: the vote or its results, and what members think of it. */
export function ProposalScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const me = useMyUserId() ?? '';
  // Held back until my id is known, because readProposal passes it on to readCommunity. The
  // comments below need only the proposal's id and don't wait.
  const load = useLoad(['proposal', id], () => readProposal(id, me), { enabled: !!me });
  const comments = useLoad(['proposal', id, 'comments'], () => listComments(id));
  // The key given here is the beginning that both load keys above share.
  const refresh = useRefresh(() => reloadAll(['proposal', id]));
  // Lets a post scroll the page to its end from the composer, which sits outside the ScrollView.
  // The scroll waits for the next animation frame, to give the new comment a chance to be laid
  // out.
  const page = useRef<ScrollViewInstance>(null);
  const { write } = useWrite();

  // Falsy while loading and when nothing was found, so the delete icon appears only with the data,
  // for the proposer and for admins of the community.
  const mayDelete = load.data && (load.data.proposal.proposer_id === me || load.data.community.isAdmin);
  const remove = async () => {
    if (!(await confirmDestructive('Delete this proposal?', 'Its votes and comments are deleted too.')))
      return;
    // A failed delete keeps the reader on the proposal.
    if (await write('Could not delete', () => deleteProposal(id))) leave('/communities');
  };

  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Proposal',
          headerRight: () =>
            mayDelete && <HeaderIcon icon="trash-outline" label="Delete proposal" onPress={remove} />,
        }}
      />
      <Loaded
        load={load}
        failure="Could not load this proposal"
        missing={{
          icon: 'hand-left-outline',
          title: 'Not available',
          body: 'This proposal was removed, or you’re not in its community.',
        }}
      >
        {({ proposal, community, proposer }) => (
          <>
            <ScrollView ref={page} refreshControl={refresh} contentContainerStyle={styles.page}>
              <Column gap="s">
                <SectionLabel style={styles.kicker}>{community.name}</SectionLabel>
                <Words kind="large" accessibilityRole="header">
                  {proposal.title}
                </Words>
                <Words kind="muted">
                  Proposed by {proposer} · {formatInboxTime(proposal.created_at)}
                </Words>
                <Pill
                  label={statusText(proposal)}
                  icon={isVotingOpen(proposal) ? 'time-outline' : 'lock-closed'}
                  tone={isVotingOpen(proposal) ? 'accent' : 'muted'}
                />
              </Column>
              {!!proposal.body && <Words selectable>{proposal.body}</Words>}
              <VotingCard proposal={proposal} community={community} reload={load.reload} />
              <Comments comments={comments} community={community} />
            </ScrollView>
            <CommentComposer
              proposalId={id}
              me={me}
              comments={comments}
              onPosted={() => requestAnimationFrame(() => page.current?.scrollToEnd())}
            />
          </>
        )}
      </Loaded>
    </Screen>
  );
}

const styles = StyleSheet.create({
  page: { padding: space.l, gap: space.l },
  kicker: { marginTop: 0, marginBottom: 0 },
});
