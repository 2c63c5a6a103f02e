export { ChannelsScreen as default } from '@/components/groups/ChannelsScreen';
