export { PrioritySendersScreen as default } from '@/components/settings/notifications/PrioritySendersScreen';
