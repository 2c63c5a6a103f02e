export { CallsSettings as default } from '@/components/calls/settings/CallsSettings';
