export { CourseScreen as default } from '@/components/publishing/courses/CourseScreen';
