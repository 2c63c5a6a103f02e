export { CloseFriendsScreen as default } from '@/components/people/closeFriends/CloseFriendsScreen';
