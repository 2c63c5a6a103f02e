export { NotificationsSettings as default } from '@/components/settings/notifications/NotificationsSettings';
