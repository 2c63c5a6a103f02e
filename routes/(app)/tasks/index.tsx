export { TasksScreen as default } from '@/components/workspace/tasks/TasksScreen';
