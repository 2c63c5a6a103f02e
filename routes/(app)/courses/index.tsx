export { CoursesScreen as default } from '@/components/publishing/courses/CoursesScreen';
