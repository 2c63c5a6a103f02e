export { ForwardScreen as default } from '@/components/inbox/forward/ForwardScreen';
