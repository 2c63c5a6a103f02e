export { AvailabilitySettings as default } from '@/components/settings/availability/AvailabilitySettings';
