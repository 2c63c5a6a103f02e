export { RemindersScreen as default } from '@/components/workspace/reminders/RemindersScreen';
