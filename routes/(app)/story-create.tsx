export { StoryCreateScreen as default } from '@/components/people/stories/creator/StoryCreateScreen';
