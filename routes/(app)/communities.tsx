export { CommunitiesScreen as default } from '@/components/groups/communities/CommunitiesScreen';
