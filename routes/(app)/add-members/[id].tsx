export { AddMembersScreen as default } from '@/components/groups/members/AddMembersScreen';
