export { ProjectsScreen as default } from '@/components/workspace/projects/ProjectsScreen';
