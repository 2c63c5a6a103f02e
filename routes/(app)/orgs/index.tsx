export { OrgsScreen as default } from '@/components/groups/organizations/OrgsScreen';
