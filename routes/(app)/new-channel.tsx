export { NewChannelScreen as default } from '@/components/inbox/newChat/NewChannelScreen';
