export { AddMembersScreen as default } from '@/components/groups/AddMembersScreen';
