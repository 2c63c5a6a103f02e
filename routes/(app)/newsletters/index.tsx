export { NewslettersScreen as default } from '@/components/publishing/newsletters/NewslettersScreen';
