export { DataStorageSettings as default } from '@/components/settings/storage/DataStorageSettings';
