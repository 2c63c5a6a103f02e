export { AccountSettings as default } from '@/components/settings/account/AccountSettings';
