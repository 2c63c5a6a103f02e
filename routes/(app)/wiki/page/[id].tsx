export { WikiPageScreen as default } from '@/components/publishing/wiki/WikiPageScreen';
