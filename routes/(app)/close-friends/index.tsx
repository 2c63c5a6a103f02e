export { CloseFriendsScreen as default } from '@/components/people/CloseFriendsScreen';
