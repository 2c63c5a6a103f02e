export { SharedMediaScreen as default } from '@/components/chat/sharedmedia/SharedMediaScreen';
