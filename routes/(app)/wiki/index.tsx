export { WikiHome as default } from '@/components/publishing/wiki/WikiHome';
