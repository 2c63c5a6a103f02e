export { WikiEditor as default } from '@/components/publishing/wiki/WikiEditor';
