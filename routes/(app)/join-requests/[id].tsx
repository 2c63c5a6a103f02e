export { JoinRequestsScreen as default } from '@/components/groups/invites/JoinRequestsScreen';
