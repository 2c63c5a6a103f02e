export { OrgScreen as default } from '@/components/groups/organizations/OrgScreen';
