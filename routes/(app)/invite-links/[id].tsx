export { InviteLinksScreen as default } from '@/components/groups/invites/InviteLinksScreen';
