export { DiscoverySettings as default } from '@/components/settings/privacy/DiscoverySettings';
