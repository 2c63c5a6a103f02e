export { NotFoundScreen as default } from '@/components/shell/frame/NotFoundScreen';
