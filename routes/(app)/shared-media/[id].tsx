export { SharedMediaScreen as default } from '@/components/sharedmedia/SharedMediaScreen';
