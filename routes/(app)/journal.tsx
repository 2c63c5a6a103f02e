export { JournalScreen as default } from '@/components/everyday/journal/JournalScreen';
