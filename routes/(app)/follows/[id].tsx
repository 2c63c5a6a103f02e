export { FollowsScreen as default } from '@/components/people/FollowsScreen';
