export { GroupWiki as default } from '@/components/publishing/wiki/GroupWiki';
