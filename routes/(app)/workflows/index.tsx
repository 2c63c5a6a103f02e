export { WorkflowsScreen as default } from '@/components/workspace/workflows/WorkflowsScreen';
