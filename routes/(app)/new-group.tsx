export { NewGroupScreen as default } from '@/components/inbox/newChat/NewGroupScreen';
