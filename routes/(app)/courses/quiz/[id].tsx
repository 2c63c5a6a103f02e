export { QuizScreen as default } from '@/components/publishing/courses/QuizScreen';
