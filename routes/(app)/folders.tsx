export { FoldersScreen as default } from '@/components/inbox/folders/FoldersScreen';
