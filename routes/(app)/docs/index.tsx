export { DocsScreen as default } from '@/components/workspace/docs/DocsScreen';
