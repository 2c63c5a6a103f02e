export { CommunityScreen as default } from '@/components/groups/communities/CommunityScreen';
