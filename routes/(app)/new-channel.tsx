export { NewChannelScreen as default } from '@/components/inbox/newchat/NewChannelScreen';
