export { NewDMScreen as default } from '@/components/inbox/newchat/NewDMScreen';
