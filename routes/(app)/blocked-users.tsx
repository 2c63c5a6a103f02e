export { BlockedUsersScreen as default } from '@/components/settings/safety/BlockedUsersScreen';
