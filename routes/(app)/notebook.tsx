export { NotebookScreen as default } from '@/components/everyday/NotebookScreen';
