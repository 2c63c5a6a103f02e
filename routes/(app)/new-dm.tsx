export { NewDMScreen as default } from '@/components/inbox/newChat/NewDMScreen';
