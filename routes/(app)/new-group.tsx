export { NewGroupScreen as default } from '@/components/inbox/newchat/NewGroupScreen';
