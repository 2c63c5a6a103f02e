export { EditCourseScreen as default } from '@/components/publishing/courses/editor/EditCourseScreen';
