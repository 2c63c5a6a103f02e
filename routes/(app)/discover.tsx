export { DiscoverScreen as default } from '@/components/people/contacts/DiscoverScreen';
