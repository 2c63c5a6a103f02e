export { ExploreScreen as default } from '@/components/people/explore/ExploreScreen';
