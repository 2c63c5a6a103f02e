export { NotebookScreen as default } from '@/components/everyday/notebook/NotebookScreen';
