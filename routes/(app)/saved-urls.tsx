export { SavedUrlsScreen as default } from '@/components/workspace/savedUrls/SavedUrlsScreen';
