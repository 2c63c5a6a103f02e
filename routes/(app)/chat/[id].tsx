export { AddressedChat as default } from '@/components/chat/AddressedChat';
