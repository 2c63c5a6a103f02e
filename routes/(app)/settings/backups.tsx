export { BackupsSettings as default } from '@/components/settings/backups/BackupsSettings';
