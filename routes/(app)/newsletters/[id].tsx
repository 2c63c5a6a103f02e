export { NewsletterScreen as default } from '@/components/publishing/newsletters/NewsletterScreen';
