export { FormsScreen as default } from '@/components/workspace/forms/FormsScreen';
