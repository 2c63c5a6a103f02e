export { StorageScreen as default } from '@/components/settings/storage/StorageScreen';
