export { NotificationHistory as default } from '@/components/settings/notifications/NotificationHistory';
