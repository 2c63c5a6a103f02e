export { ProposalScreen as default } from '@/components/groups/proposals/ProposalScreen';
