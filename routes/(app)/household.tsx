export { HouseholdScreen as default } from '@/components/everyday/household/HouseholdScreen';
