/*
 * Lists a community's proposals for its members and lets them start a new one; everyone else gets
 * a note asking them to join. Tapping a row opens its proposal, and so does creating one, after
 * NewProposal has closed the sheet. The state and the number of votes in a row are derived from
 * the proposal by the voting helpers.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { Row } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { listCommunityProposals, type ProposalRow } from '@/queries/groups/proposals';
import { type Community, communityKey } from '../communities/community';
import { PagePart, PartNote } from '../PagePart';
import { NewProposal } from './NewProposal';
import { isVotingOpen, voteCount } from './voting';

const openProposal = (id: string) => router.push({ pathname: '/community/proposal/[id]', params: { id } });

/** What a community votes on, for its members. */
export function ProposalsPart({ community }: { community: Community }) {
  const { id, me, isMember } = community;
  // Membership gates the query as well as the display, so the list isn't requested for someone who
  // would see only the note.
  const proposals = useLoad(communityKey(id, 'proposals'), () => listCommunityProposals(id), {
    enabled: isMember,
  });
  const [proposing, setProposing] = useState(false);
  // Shared by the add action of the heading and the note for an empty list, so both open the same
  // sheet.
  const propose = { label: 'New proposal', onPress: () => setProposing(true) };
  const close = () => setProposing(false);
  return (
    <PagePart title="Proposals" add={isMember && propose}>
      {isMember ? (
        <Loaded load={proposals} failure="Could not load the proposals">
          {(all) =>
            all.length ? (
              all.map((proposal) => <ProposalLine key={proposal.id} proposal={proposal} />)
            ) : (
              <PartNote
                text="No proposals yet. Ask the community to decide something together."
                action={propose}
              />
            )
          }
        </Loaded>
      ) : (
        <PartNote text="Join to see and vote on proposals." />
      )}
      <Sheet visible={proposing} onClose={close}>
        <NewProposal communityId={id} me={me} onClose={close} onCreated={openProposal} />
      </Sheet>
    </PagePart>
  );
}

function ProposalLine({ proposal }: { proposal: ProposalRow }) {
  const colors = useSurfaceColors();
  const open = isVotingOpen(proposal);
  const mine = proposal.myVote !== null ? 'You voted' : open && 'Not voted yet';
  return (
    <Row
      icon={open ? 'hand-left' : 'checkmark-done'}
      iconColor={open ? undefined : colors.faint}
      title={proposal.title}
      titleLines={2}
      subtitle={[open ? 'Voting open' : 'Voting closed', countOf(voteCount(proposal), 'vote'), mine]
        .filter(Boolean)
        .join(' · ')}
      onPress={() => openProposal(proposal.id)}
    />
  );
}
