export { FollowsScreen as default } from '@/components/people/follows/FollowsScreen';
