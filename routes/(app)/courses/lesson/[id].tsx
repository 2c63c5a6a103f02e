export { LessonScreen as default } from '@/components/publishing/courses/LessonScreen';
